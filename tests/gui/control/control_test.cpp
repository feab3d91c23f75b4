/*
 * Drives controls and windows through a simulated desktop and checks layout, clicks, focus, mouse
 * capture, shortcuts, repainting, modal windows and saved window state. Tests send input in
 * desktop coordinates, let ProcessEvents handle what is pending, and then inspect the controls or
 * a log. In the Controls fixture the logging controls append to one shared string, which therefore
 * shows the order of events across controls. ShowModal blocks until its window ends, so modal
 * tests hand their next steps to a DesktopActions object first, and these run while the call is
 * waiting.
 */
#include "gui/control/control.h"
#include "gui/controls/menu.h"
#include "gui/layout/stack.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/environment.h"
#include "support/gui_test.h"
#include "support/temporary_folder.h"

namespace {

/// A control that logs its events and its destruction.
class LoggingControl : public VoControl {
public:
    // Keeps a reference to the log, so the string must outlive the control.
    LoggingControl(VoControl* parent, const VoString& name, std::string& log)
        : VoControl(parent, name), log_(log) {}
    ~LoggingControl() override { log_ += "~" + GetName().ToUTF8() + " "; }

    // Mouse moves only update the stored position, which keeps the logs short enough to compare. A
    // press with a pending action counts as handled and doesn't reach the base class, so it starts
    // no click there.
    bool OnInputEvent(const VoInputEvent& event) override {
        mouse = event.point;
        if (event.kind != VoInputKind::kMouseMove)
            log_ += GetName().ToUTF8() + std::to_string(static_cast<int>(event.kind)) + " ";
        if (event.kind != VoInputKind::kLeftPress || !pressAction_)
            return VoControl::OnInputEvent(event);
        // Moves the action into a local variable before running it, because the action may destroy
        // this control and with it the member. For the same reason nothing after the call touches
        // the object.
        const auto action = std::exchange(pressAction_, nullptr);
        action();
        return true;
    }
    void RunOnNextPress(std::function<void()> action) { pressAction_ = std::move(action); }

    VoPoint mouse; ///< mouse position in the last event

private:
    std::string& log_;
    std::function<void()> pressAction_;
};

/// A window with four controls of 50 x 20 pixels side by side. The third one is disabled and the fourth one
/// hidden.
class Controls : public GuiTest {
protected:
    // Without a stretch factor and automatic minimal sizes, each control keeps exactly 50 x 20
    // pixels, so the tests can use fixed coordinates: "a" covers x = 0 to 49, "b" 50 to 99 and "c"
    // 100 to 149.
    Controls() {
        auto& row = window->AddLayout<VoLayoutSide>(VoSide::kTop);
        for (const char* name : {"a", "b", "c", "d"}) {
            LoggingControl& control = window->Add<LoggingControl>(VoString::FromLiteral(name), log);
            control.GetLayoutHints().stretchFactor = {};
            control.GetOptions().autoDetectMinimalSize = false;
            control.SetMinimalSize({50, 20});
            row.Place(control);
        }
        Get("c").SetEnabled(false);
        Get("d").SetVisible(false);
        // Sets the sizes explicitly, because the default size of the test style is 0 x 0.
        for (const auto& child : window->GetChildren())
            child->GetOptions().isAutoSized = false, child->SetSize({50, 20});
        window->Show();
        desktop.ProcessEvents();
        // Drops what showing the window has logged, so that each test starts with an empty log.
        log.clear();
    }

    // The name must belong to an existing LoggingControl, since neither the search result nor the
    // cast is checked. After removing a control, tests call Find on the window instead, which
    // returns null.
    LoggingControl& Get(const char* name) {
        return static_cast<LoggingControl&>(*window->Find(VoString::FromLiteral(name)));
    }

    // Must be declared before the window. Members are destroyed in reverse order, and the controls
    // of the window still write to the log in their destructors.
    std::string log;
    std::unique_ptr<VoWindow> window = MakeWindow();
};

} // namespace

TEST_F(Controls, ArePlacedByTheirLayout) {
    // Right and bottom edges are inclusive: three controls of 50 pixels end at x = 149. The hidden
    // "d" takes up no room.
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{0, 0, 149, 19}))
        << "the window is exactly as large as its content";
    EXPECT_EQ(Get("b").GetRect(), (VoRect{50, 0, 99, 19}));
    // The visible rectangle is relative to the control itself, while GetRect above is relative to
    // its parent.
    EXPECT_EQ(Get("b").GetVisibleRect(), (VoRect{0, 0, 49, 19}));
    EXPECT_FALSE(Get("d").IsShowing());
}

TEST_F(Controls, AreClickedIfPressAndReleaseHitTheSameControl) {
    int clicks = 0;
    Get("a").GetClickEvent(VoClick::kLeft).Connect(*window, [&] { ++clicks; });
    // Counts 10 rather than 1, so that the total tells which of the two controls was clicked.
    Get("b").GetClickEvent(VoClick::kLeft).Connect(*window, [&] { clicks += 10; });
    user.Drag({{10, 10}, {20, 10}});
    EXPECT_EQ(clicks, 1);
    // Starts in "a" and ends at x = 60, which belongs to "b".
    user.Drag({{10, 10}, {60, 10}});
    EXPECT_EQ(clicks, 1) << "a drag to another control clicks neither of them";
    EXPECT_FALSE(Get("a").IsPressed(VoClick::kLeft));
    EXPECT_TRUE(Get("b").IsHovered());
    user.Click({110, 10});
    EXPECT_EQ(log.find('c'), std::string::npos) << "a disabled control receives no events";
}

TEST_F(Controls, ReceiveLocalCoordinatesAndReportWindowCoordinates) {
    LoggingControl& inner = Get("b").Add<LoggingControl>("inner", log);
    inner.SetManualPosition({10, 5});
    inner.SetSize({20, 10});
    window->UpdateLayout();
    window->SetWindowPosition({300, 200});
    desktop.ProcessEvents();
    std::vector<VoPoint> reportedPoints;
    inner.GetClickEvent(VoClick::kLeft).AddHandler({window.get(), [&](const VoOnClickParams& params) {
                                                        reportedPoints.push_back({params.x, params.y});
                                                    }});
    inner.GetShortcuts().AddHandler(
        {'S', 0, false, false, {}, window.get(), [&](const VoOnKeyboardShortcutParams& params) {
             reportedPoints.push_back({params.x, params.y});
         }});

    // The sum of the window position (300, 200), the position of "b" (50, 0) and that of the inner
    // control (10, 5).
    const VoPoint corner = {360, 205}; // position of the inner control on the desktop
    desktop.MoveMouse(corner + VoPoint{2, 3});
    EXPECT_EQ(inner.mouse, (VoPoint{2, 3}));
    EXPECT_EQ(inner.GetCursorPosition(), (VoPoint{2, 3}));
    desktop.PressButton(VoClick::kLeft);
    // This point is outside the window. The control gets the move only because of the pressed
    // button, and its local coordinates become negative.
    desktop.MoveMouse(corner - VoPoint{50, 100});
    EXPECT_EQ(inner.mouse, (VoPoint{-50, -100})) << "the control has captured the mouse";
    desktop.MoveMouse(corner + VoPoint{4, 5});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PressKey('S');
    desktop.ProcessEvents();
    EXPECT_EQ(inner.mouse, (VoPoint{4, 5}));
    // The button was released at (4, 5) in the inner control. In the window that is 50 + 10 + 4 =
    // 64 and 0 + 5 + 5 = 10. The shortcut reports the cursor position, which hasn't changed since.
    EXPECT_EQ(reportedPoints, (std::vector<VoPoint>{{64, 10}, {64, 10}}));
}

TEST_F(Controls, PassTheFocusInTreeOrder) {
    EXPECT_TRUE(Get("a").HasFocus()) << "the first focusable control has the focus";
    user.Press(kVoKeyTab);
    EXPECT_TRUE(Get("b").HasFocus());
    user.Press(kVoKeyRight);
    EXPECT_TRUE(Get("a").HasFocus()) << "skips the disabled and the hidden control and starts again";
    // Hiding the focused control passes the focus on at once. Only "b" is both enabled and visible
    // now.
    Get("a").SetVisible(false);
    EXPECT_TRUE(Get("b").HasFocus());
    Get("b").SetEnabled(false);
    user.Press(kVoKeyTab); // must not search forever, although no control can take the focus
    user.Press(kVoKeyTab, kVoShiftHeld);
}

TEST_F(Controls, ReceiveFocusEventsOnlyIfTheyKeepTheFocus) {
    // Runs a callback while it is losing the focus, so a test can interfere in the middle of a
    // focus change.
    struct FocusLossHandler : VoControl {
        using VoControl::VoControl;
        bool OnInputEvent(const VoInputEvent& event) override {
            if (event.kind == VoInputKind::kFocusLost)
                onFocusLost();
            return VoControl::OnInputEvent(event);
        }
        std::function<void()> onFocusLost;
    };
    FocusLossHandler& focusLossHandler = window->Add<FocusLossHandler>("asking");
    focusLossHandler.SetSize({10, 10});
    // Runs inside the SetFocus call of another control and redirects the focus before that call
    // has returned.
    focusLossHandler.onFocusLost = [&] { Get("b").SetFocus(); };
    focusLossHandler.SetFocus();
    log.clear();
    Get("a").SetFocus();
    // "a" was asked to take the focus, but the callback gave it to "b". Each of them logs one
    // event, and that of "b" comes last.
    EXPECT_EQ(log, "a17 b16 ");
    // Now the callback destroys the very control that is about to receive the focus. The window
    // must end up without a focused control rather than with a dangling one.
    focusLossHandler.onFocusLost = [&] { window->Remove(Get("a")); };
    focusLossHandler.SetFocus();
    Get("a").SetFocus();
    EXPECT_EQ(window->GetFocusedControl(), nullptr);
}

TEST_F(GuiTest, OnlyVisibleAndEnabledControlsReceiveKeys) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    const auto window = MakeWindow();
    // The edit "behind" is not hidden itself, but its panel is, so it must not take the focus
    // although it comes first.
    window->LoadXmlAttributes(
        ParseDescription("<w><vertical><panel visible='0'><edit id='behind'/></panel><edit id='first'/>"
                         "<edit id='seen'/></vertical></w>"));
    VoControl &first = *window->Find("first"), &seen = *window->Find("seen");
    first.SetFocus();
    // Takes the focus away before the window has been shown. It must move on to "seen", which then
    // gets the typed "a".
    first.SetVisible(false);
    window->Show();
    user.Type("a");
    EXPECT_EQ(seen.GetDisplayText(), "a");
    // A disabled or hidden control keeps the focus if no other control can take it. It gets no keys until it
    // is enabled and visible again.
    const auto other = MakeWindow("other");
    other->Show();
    // Disabling the active window hands activation to the other one. Once the window is enabled
    // again and the other one closed, typed keys must reach "seen" as before.
    window->SetEnabled(false);
    EXPECT_TRUE(other->IsActive());
    window->SetEnabled(true);
    other->Close();
    // Types "b" while the control is switched off by the given setter, then switches it on again.
    // The setter is a member function pointer, so one helper covers both enabling and visibility.
    const auto typeWhileOff = [&](VoControl& control, auto set) {
        (control.*set)(false);
        user.Type("b");
        (control.*set)(true);
    };
    typeWhileOff(*window, &VoControl::SetEnabled);
    typeWhileOff(seen, &VoControl::SetEnabled);
    typeWhileOff(seen, &VoControl::SetVisible);
    user.Type("c");
    // None of the three "b" keys has arrived, whether the window or the edit was off, but the
    // later "c" has.
    EXPECT_EQ(seen.GetDisplayText(), "ac");
    const auto later = MakeWindow("later");
    later->LoadXmlAttributes(ParseDescription("<w><vertical><edit id='late' visible='0'/></vertical></w>"));
    VoControl& late = *later->Find("late");
    later->Show();
    // This edit is already hidden when its window opens, so nothing could take the focus then. It
    // must get the focus when it first becomes visible, or the "c" would be lost.
    typeWhileOff(late, &VoControl::SetVisible);
    user.Type("c");
    EXPECT_EQ(late.GetDisplayText(), "c");
}

TEST_F(GuiTest, CollapsedPanelsLoseTheFocus) {
    const auto window = MakeWindow();
    window->LoadXmlAttributes(ParseDescription(
        "<w><top><panel id='panel' collapsable='1' collapsed='1'><edit id='in' sizex='20' sizey='20'/>"
        "</panel><edit id='out'/></top></w>"));
    window->Show();
    VoControl &panel = *window->Find("panel"), &in = *window->Find("in"), &out = *window->Find("out");
    // The edit "in" comes first, but its panel is collapsed, so "out" gets the focus.
    EXPECT_TRUE(out.HasFocus());
    // Skips the collapsed panel and wraps around to "out", the only candidate.
    window->FocusNext();
    EXPECT_TRUE(out.HasFocus());
    panel.SetCollapsed(false);
    in.SetFocus();
    EXPECT_TRUE(in.HasFocus());
    panel.SetCollapsed(true);
    EXPECT_TRUE(out.HasFocus());
    // A collapsed window swallows the keys but keeps its focused control, so typing works again
    // right after it is expanded.
    window->SetCollapsed(true);
    user.Type("unseen");
    window->SetCollapsed(false);
    user.Type("seen");
    EXPECT_EQ(out.GetDisplayText(), "seen");
}

TEST_F(GuiTest, WindowsGrowWhenACollapsedPanelOpens) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    const auto window = MakeWindow();
    window->LoadXmlAttributes(ParseDescription(
        "<w><vertical><panel id='panel' caption='More' collapsable='1' collapsed='1'><vertical>"
        "<edit/><edit id='edit'/></vertical></panel><button id='last' text='Last'/></vertical></w>"));
    window->Show();
    VoControl &panel = *window->Find("panel"), &last = *window->Find("last"), &edit = *window->Find("edit");
    // Taken while the panel is collapsed and the button has its full height. It is the reference
    // for both checks below.
    const int height = last.GetCurrentSize().y;
    // The first pass collapses the panel again, which must change nothing. The second one opens
    // it, and the window has to grow instead of cutting off the button below the panel.
    for (const bool isCollapsed : {true, false}) {
        panel.SetCollapsed(isCollapsed);
        desktop.ProcessEvents();
        EXPECT_GE(last.GetVisibleRect().GetHeight(), height) << isCollapsed;
    }
    EXPECT_GE(edit.GetVisibleRect().GetHeight(), height);
}

TEST_F(GuiTest, ControlsCanLoseTheFocusDuringConstruction) {
    // Sets and loses the focus while its own constructor is still running, so the window has to
    // deal with a panel that is only partly built.
    struct Form : VoPanel {
        explicit Form(VoControl* parent) : VoPanel(parent) {
            VoControl& entry = Add<VoControl>();
            entry.SetFocus();
            entry.SetEnabled(false); // no other control can take the focus
        }
    };
    const auto window = MakeWindow();
    window->Add<Form>();
    // Searches for a control to focus although the only candidate is disabled. The call must
    // simply return.
    window->FocusPrevious();
}

TEST_F(Controls, AreStillPlacedAfterAnotherControlHasThrown) {
    // Resize reaches this override, so the exception interrupts it halfway.
    struct Failing : VoControl {
        using VoControl::VoControl;
        void Invalidate() override { VoThrow("No."); }
    };
    VoControl& failing = window->Add<Failing>("failing");
    EXPECT_THROW(failing.Resize({10, 10}), VoException);
    Get("b").SetVisible(false);
    Get("d").SetVisible(true);
    // With "b" hidden and "d" visible, the row holds "a", "c" and "d". The third place starts at 2
    // * 50 = 100.
    EXPECT_EQ(Get("d").GetRect(), (VoRect{100, 0, 149, 19})) << "the layout must still work";
}

TEST_F(Controls, CanBeDestroyedAtAnyTime) {
    // Removes a control that is hovered, pressed, focused, used as a label and waiting for a timer.
    VoControl& a = Get("a");
    // The label refers to "a" without owning it, so removing "a" must reset it to null, as checked
    // below.
    Get("b").SetLabel(&a);
    a.StartTimer(10);
    int changes = 0;
    a.GetChangeEvent().Connect(*window, [&] { ++changes; });
    // The handler runs only when events are processed. Since "a" is removed before that, the
    // notification is still pending at that moment.
    a.NotifyChange();
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    window->Remove(a);
    desktop.ProcessEvents();
    EXPECT_EQ(changes, 0) << "the events of a removed control are dropped";
    // The following input would reach "a" if the window still held it as hovered, pressed or
    // focused. Advancing the time by 50 also passes the 10 of its timer.
    desktop.MoveMouse({11, 10});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PressKey(kVoKeyTab);
    desktop.AdvanceTime(50);
    EXPECT_EQ(Get("b").GetLabel(), nullptr);

    // Removes a control in its own event handler, as a menu command that closes a panel does.
    LoggingControl& b = Get("b");
    // Destroys the control while its own OnInputEvent is still on the stack.
    b.RunOnNextPress([&] { window->Remove(b); });
    user.Click({60, 10});
    EXPECT_EQ(window->Find("b"), nullptr);
}

TEST_F(Controls, HandleShortcutsBeforeAndAfterTheFocusedControl) {
    std::string keys;
    // Returns a handler that appends the name to the shared string, so the result shows which
    // handlers ran and in what order.
    const auto appendName = [&](const char* name) {
        return [&keys, name](VoOnKeyboardShortcutParams&) { keys += name; };
    };
    window->GetShortcuts().AddHandler(
        {'S', kVoControlHeld, false, false, {}, window.get(), appendName("save ")});
    // The true flag makes this a preview handler, which runs before the focused control sees the
    // key. The handler above lacks it.
    window->GetShortcuts().AddHandler({kVoKeyTab, 0, false, true, {}, window.get(), appendName("tab ")});
    // Without Ctrl the key doesn't match the shortcut, so this press adds nothing.
    desktop.PressKey('S');
    desktop.SetModifierKeys(kVoControlHeld);
    desktop.PressButton(VoClick::kRight); // a held mouse button doesn't affect shortcuts
    desktop.PressKey('S');
    desktop.SetModifierKeys(0);
    user.Press(kVoKeyTab);
    EXPECT_EQ(keys, "save tab ");
    EXPECT_TRUE(Get("a").HasFocus()) << "the preview handler consumed the key";
}

TEST_F(Controls, RepaintOnlyChangedAreas) {
    // Taking the rectangles also discards them, so the final check sees only what the calls below
    // cause.
    desktop.TakePaintedRects(*window);
    Get("b").Repaint();
    // Reaches beyond the upper left corner of the control. The part outside must be cut off, and
    // the rest lies within the full repaint, so a single rectangle remains. The hidden "d" adds
    // none.
    Get("b").RepaintRect({-5, -5, 3, 3});
    Get("d").Repaint();
    desktop.ProcessEvents();
    EXPECT_EQ(desktop.TakePaintedRects(*window), (std::vector<VoRect>{{50, 0, 99, 19}}));
}

TEST_F(Controls, CanHaveAManualPosition) {
    const auto other = MakeWindow("other", {100, 100});
    other->GetOptions().autoDetectMinimalSize = false;
    // Is not part of a layout. It is given its place while hidden and must be found there by the
    // mouse once it is shown.
    LoggingControl& free = other->Add<LoggingControl>("free", log);
    free.SetVisible(false);
    free.SetSize({30, 10});
    free.SetManualPosition({50, 5});
    other->Show();
    free.SetVisible(true);
    log.clear();
    user.Click({60, 10});
    // A complete click logs 0 and then 3. Only the end is compared, because other events may come
    // before the press.
    EXPECT_TRUE(log.ends_with("free0 free3 ")) << log;
    desktop.TakePaintedRects(*other);
    other->Remove(free);
    desktop.ProcessEvents();
    // Removing the control must repaint the area it covered: 50 + 30 - 1 = 79 and 5 + 10 - 1 = 14.
    EXPECT_EQ(desktop.TakePaintedRects(*other), (std::vector<VoRect>{{50, 5, 79, 14}}));
}

TEST_F(Controls, ReleaseTheMouseIfADialogReceivesTheButtonRelease) {
    const auto dialog = MakeWindow("dialog", {30, 30});
    // Both steps run while the dialog is open: the button is released first, then the dialog ends.
    const DesktopActions actions(
        desktop, {[&] { desktop.ReleaseButton(VoClick::kLeft); }, [&] { dialog->EndModal(1); }});
    // Opens the dialog from within the press event, so "a" never sees the release. It must be
    // treated as released all the same.
    Get("a").RunOnNextPress([&] {
        // Moves the dialog away from the controls, so that it doesn't cover the points used here.
        dialog->SetWindowPosition({200, 200});
        dialog->ShowModal(window.get());
    });
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_FALSE(Get("a").IsPressed(VoClick::kLeft));
    log.clear();
    user.Click({60, 10});
    EXPECT_EQ(log, "a12 b11 a17 b16 b0 b3 ") << "the control under the mouse must receive the next click";
}

// The control is usable again before the button is released. Still, there must be no click,
// because switching it off has to cancel the press.
TEST_F(Controls, ReleaseTheMouseWhenTheyAreDisabledOrHidden) {
    VoControl& a = Get("a");
    int clicks = 0;
    a.GetClickEvent(VoClick::kLeft).Connect(*window, [&] { ++clicks; });
    for (const auto set : {&VoControl::SetEnabled, &VoControl::SetVisible}) {
        desktop.MoveMouse({10, 10});
        desktop.PressButton(VoClick::kLeft);
        (a.*set)(false);
        (a.*set)(true);
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.ProcessEvents();
        EXPECT_EQ(clicks, 0);
    }
}

TEST_F(Controls, CaptureTheMouseUntilTheLastButtonIsReleased) {
    VoControl& a = Get("a");
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    // Pressing and releasing the right button in between must not end the capture, since the left
    // one is still held.
    user.Click({10, 10}, 0, VoClick::kRight);
    EXPECT_TRUE(a.HasMouseCapture());
    desktop.MoveMouse({500, 500});
    desktop.ReleaseButton(VoClick::kLeft);
    EXPECT_FALSE(a.IsPressed(VoClick::kLeft));
    EXPECT_FALSE(a.HasMouseCapture());

    // While the user moves a window, it captures the mouse until all buttons have been released.
    window->GetOptions().movesByCaptionOnly = false;
    // This press starts moving the window, as dragging is no longer limited to the caption. The
    // right click in between must not stop the move.
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    user.Click({10, 10}, 0, VoClick::kRight);
    desktop.MoveMouse({500, 500});
    desktop.ReleaseButton(VoClick::kLeft);
    // No button is held anymore, so the window must not follow the mouse.
    desktop.MoveMouse({500, 20});
    // The window has moved by the distance of the drag: 500 - 10 = 490 in both directions.
    EXPECT_EQ(desktop.GetWindowRect(*window), VoMakeRectAt({490, 490}, window->GetSize()));
    user.Click({500, 500}, 0, VoClick::kRight);
    EXPECT_FALSE(a.HasMouseCapture());
}

TEST_F(Controls, ReleaseTheMouseAfterMovingTheirWindow) {
    window->GetOptions().movesByCaptionOnly = false;
    // Two children side by side in "a": the first covers x = 0 to 19, the second 20 to 39. The
    // drag starts on the first one, the later click hits the second.
    LoggingControl &grip = Get("a").Add<LoggingControl>("grip", log),
                   &other = Get("a").Add<LoggingControl>("other", log);
    grip.SetSize({20, 20});
    other.SetManualPosition({20, 0});
    other.SetSize({20, 20});
    window->UpdateLayout();
    user.Drag({{10, 10}, {110, 110}});
    EXPECT_EQ(window->GetPosition(), (VoPoint{100, 100}));
    user.Click({110, 110}, 0, VoClick::kRight);
    log.clear();
    // The window is at (100, 100) now, so this is (30, 10) inside it and belongs to "other". If
    // "grip" still held the mouse, it would get the click instead.
    user.Click({130, 110});
    EXPECT_NE(log.find("other0"), std::string::npos) << log;
}

TEST_F(Controls, AreNotHoveredBelowAnotherWindow) {
    const auto dialog = MakeWindow("dialog", {70, 20});
    dialog->SetOwner(window.get());
    dialog->GetOptions().autoDetectMinimalSize = false;
    desktop.MoveMouse({60, 10});
    EXPECT_TRUE(Get("b").IsHovered());
    dialog->Show();
    // x = 65 still lies within "b", but the dialog is 70 pixels wide and now covers that point.
    desktop.MoveMouse({65, 10});
    EXPECT_FALSE(Get("b").IsHovered());
    EXPECT_FALSE(window->IsHovered());
    dialog->Close();
    desktop.MoveMouse({10, 10});
    EXPECT_TRUE(Get("a").IsHovered());
    EXPECT_FALSE(Get("b").IsHovered());
}

TEST_F(Controls, AreNotifiedWhenTheMouseLeavesTheirWindow) {
    LoggingControl& inner = Get("b").Add<LoggingControl>("inner", log);
    inner.SetSize({20, 20});
    window->UpdateLayout();
    // Built from the enumeration, so the test doesn't depend on the number of this event.
    const std::string leave = std::to_string(static_cast<int>(VoInputKind::kMouseLeave)) + " ";
    // The inner control and its parent are hovered together, so both must be told that the mouse
    // has left.
    const auto expectLeft = [&] {
        for (const char* const name : {"b", "inner"}) {
            EXPECT_NE(log.find(name + leave), std::string::npos) << name << " in " << log;
            EXPECT_FALSE(window->Find(VoString::FromLiteral(name))->IsHovered());
        }
    };
    desktop.MoveMouse({60, 10});
    EXPECT_TRUE(inner.IsHovered());
    log.clear();
    desktop.MoveMouseOutsideWindows();
    expectLeft();

    desktop.MoveMouse({60, 10});
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse({500, 500});
    // Cleared after the mouse has moved away, so the leave events found below must stem from
    // Escape. Until then the pressed button keeps the mouse captured.
    log.clear();
    desktop.PressKey(kVoKeyEscape);
    expectLeft();
    EXPECT_FALSE(inner.IsPressed(VoClick::kLeft)) << "Escape ends a drag";
}

TEST_F(GuiTest, ModalWindowsReturnTheirResultAndBlockTheirOwners) {
    const auto owner = MakeWindow("owner", {100, 100});
    owner->GetOptions().autoDetectMinimalSize = false;
    owner->Show();
    const auto dialog = MakeWindow("dialog", {30, 30}), question = MakeWindow("question", {10, 10});
    // No dialog returns -1 here, so the value shows whether the nested dialog has finished at all.
    int questionResult = -1;
    int clicks = 0;
    owner->GetClickEvent(VoClick::kLeft).Connect(*owner, [&] { ++clicks; });
    // The steps run one by one inside the modal loops. The click at (50, 50) misses the dialog and
    // hits its blocked owner. The next step opens a nested dialog, and the one after that ends the
    // outer dialog with 3. Its ShowModal can return only after the last step has closed the inner
    // one.
    const DesktopActions actions(desktop, {
                                              [&] {
                                                  user.Click({50, 50});
                                              },
                                              [&] { questionResult = question->ShowModal(dialog.get()); },
                                              [&] { dialog->EndModal(3); }, // while `question` is still open
                                              [&] { question->Close(); },
                                          });
    EXPECT_EQ(dialog->ShowModal(owner.get()), 3) << "the result must not be overwritten by the nested dialog";
    // Close counts as canceling, which gives 2.
    EXPECT_EQ(questionResult, 2);
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(owner->IsActive());
    EXPECT_FALSE(dialog->IsWindowVisible());
    // The steps are used up by now, so nothing answers the dialog.
    EXPECT_EQ(dialog->ShowModal(owner.get()), 2) << "without input, the dialog is canceled";
}

TEST_F(GuiTest, ModalWindowsEndWhenHiddenDestroyedOrAfterAnException) {
    const auto owner = MakeWindow("owner", {100, 100});
    owner->Show();
    // Not const, because the last ending destroys the dialog.
    auto dialog = MakeWindow("dialog", {30, 30});
    // Different ways to end a running dialog from within its own loop. The one that destroys it
    // must stay last, since the others need the dialog.
    const std::function<void()> endings[] = {
        [&] { dialog->Hide(); },
        [&] { owner->Hide(); }, // the owner stays hidden while the next dialog opens
        [&] {
            // Hides the dialog and tries to open it again while the first ShowModal call is still
            // on the stack, which gives 0.
            dialog->Hide();
            EXPECT_EQ(dialog->ShowModal(owner.get()), 0);
        },
        [] { VoThrow("No."); },
        [&] { dialog.reset(); },
    };
    for (const auto& ending : endings) {
        // The first step tests opening the dialog twice, the second ends it. The third is reached
        // only if the loop goes on after that, and reports a failure.
        const DesktopActions actions(
            desktop,
            {[&] { EXPECT_EQ(dialog->ShowModal(owner.get()), 0) << "a dialog can't be opened twice"; },
             ending, [] { ADD_FAILURE() << "the dialog is still open"; }});
        // The fallback value is 2, the same as for a canceled dialog, so one check fits the
        // endings with and without an exception.
        EXPECT_EQ(VoCatchAll("way", 2, [&] { return dialog->ShowModal(owner.get()); }), 2);
        EXPECT_TRUE(!dialog || (!dialog->IsModal() && !dialog->IsWindowVisible()));
        EXPECT_EQ(owner->GetActiveModalWindow(), nullptr);
    }
    // Held by a raw pointer because the step below deletes the menu while its ShowModal is
    // running. A smart pointer would delete it a second time.
    VoMenu* const menu = new VoMenu;
    const DesktopActions ending(desktop, {[&] { delete menu; }});
    EXPECT_EQ(menu->ShowModal(owner.get()), 2);
}

TEST_F(GuiTest, TheLastModalWindowReceivesInputWhoeverOwnsIt) {
    const auto owner = MakeWindow("owner", {100, 100}), dialog = MakeWindow("dialog", {30, 30});
    owner->Show();
    // Makes the windows own each other: the dialog is modal for the owner, which is then opened as
    // a modal window of the dialog. Input must go to the one opened last.
    const DesktopActions actions(desktop, {[&] { owner->ShowModal(dialog.get()); },
                                           [&] {
                                               user.Click({50, 5});
                                               user.Press(kVoKeyEscape);
                                               EXPECT_EQ(owner->GetModalResult(), 2);
                                           }});
    EXPECT_EQ(dialog->ShowModal(owner.get()), 2);
}

TEST_F(GuiTest, WindowsAreMovedAndResizedByTheirBorders) {
    const auto window = MakeWindow("w", {200, 100});
    window->GetOptions().autoDetectMinimalSize = false;
    window->GetOptions().movesByCaptionOnly = false;
    window->SetMinimalSize({50, 50});
    window->Show();
    desktop.ProcessEvents();
    // Handles the events before releasing the button, so that the move or resize takes effect
    // during the drag, and returns the final rectangle.
    const auto drag = [&](VoPoint from, VoPoint to) {
        desktop.MoveMouse(from);
        desktop.PressButton(VoClick::kLeft);
        desktop.MoveMouse(to);
        desktop.ProcessEvents();
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.ProcessEvents();
        return desktop.GetWindowRect(*window);
    };
    // Near a corner both edges are reported, combined as bits. In the middle the result is 0.
    EXPECT_EQ(window->HitTestBorder({5, 5}), kVoLeftEdge | kVoTopEdge);
    EXPECT_EQ(window->HitTestBorder({5, 50}), kVoLeftEdge);
    EXPECT_EQ(window->HitTestBorder({100, 50}), 0);
    EXPECT_EQ(drag({100, 50}, {130, 60}), (VoRect{30, 10, 229, 109})) << "a drag inside moves the window";
    // The right edge is at 229, so x = 228 grabs the border. Without movement the size must stay
    // the same.
    EXPECT_EQ(drag({228, 60}, {228, 60}).right, 229) << "a click doesn't resize the window";
    EXPECT_EQ(drag({228, 60}, {248, 60}).right, 249) << "a drag of the right edge resizes the window";
    // Moving the bottom edge from 109 to 20 would leave 11 pixels. The minimal height of 50 stops
    // it at y = 59.
    EXPECT_EQ(drag({100, 109}, {100, 20}).GetHeight(), 50) << "the window keeps its minimal height";
    // The left edge is at 30 and would be dragged past the right one at 249. The width stops at
    // its minimum of 50, so the left edge ends at 249 - 49 = 200.
    EXPECT_EQ(drag({32, 35}, {300, 35}), (VoRect{200, 10, 249, 59})) << "the right edge stays where it is";
    window->Add<VoControl>().Maximize();
    EXPECT_EQ(window->HitTestBorder({5, 5}), 0)
        << "a maximized window has no borders to drag, and a child maximizes its window";
}

TEST_F(GuiTest, CaptionButtonsSaveTheirStateUnderAnyName) {
    const auto window = MakeWindow();
    // The name contains a space, which an XML attribute name can't. The state therefore makes a
    // round trip through text below.
    VoCaptionButton& button =
        window->AddCaptionButton(std::make_unique<VoCaptionButton>("Solo left", VoContentDataRef(), true));
    button.Click(*window);
    VoXMLItem state("s");
    window->SaveState(state);
    // Switches the button off again, so only loading the state can turn it back on.
    button.Click(*window);
    window->LoadState(ParseXML(FormatXML(state)));
    EXPECT_TRUE(button.IsSwitched());
}

TEST_F(GuiTest, WindowsScaleTheirSavedSize) {
    const auto window = MakeWindow("w", {300, 200});
    window->GetOptions().autoDetectMinimalSize = false;
    VoXMLItem state("s");
    window->SaveState(state);
    // Each pass loads what the previous one saved under another scale. The size must follow
    // without drifting: 300 x 200 becomes 750 x 500, then 300 x 200 and 750 x 500 again.
    for (const double scale : {2.5, 1.0, 2.5}) {
        windows.SetDefaultStyle(std::make_unique<VoHostStyle>(scale));
        window->LoadState(state);
        EXPECT_EQ(window->GetSize(), (VoPoint{static_cast<int>(300 * scale), static_cast<int>(200 * scale)}));
        window->SaveState(state);
    }
    state.RemoveAttribute("windowscale"); // older versions didn't save the scale
    // With no saved scale the size is taken as it is: 800 stays 800 although the style now scales
    // by 2.5.
    state.SetInteger("windowsizex", 800);
    window->LoadState(state);
    EXPECT_EQ(window->GetSize().x, 800);
}

TEST_F(GuiTest, WindowsRememberTheirState) {
    const VoTemporaryFolder folder;
    // Redirects the configuration folder, so the saved states end up in the temporary folder. It
    // must be set before the first window opens.
    const VoEnvironmentVariable variable("XDG_CONFIG_HOME", folder.GetPath());
    // Builds the same window on each call, so a second one with the same name can pick up the
    // state of the first.
    const auto open = [&](const char* name) {
        auto window = std::make_unique<VoWindow>(nullptr, VoString::FromLiteral(name), "", VoPoint{80, 60});
        window->GetOptions().autoDetectMinimalSize = false;
        for (const char* part : {"part", "<a part> of/it"})
            window->Add<VoControl>(VoString::FromLiteral(part)).GetOptions().isCollapsible = true;
        window->Add<VoControl>().LoadXmlAttributes(
            ParseDescription("<c id='closed' collapsable='1' collapsed='1'/>"));
        // Has no name to save its state under, so saving and loading also meet this case.
        VoControl& nameless = window->Add<VoControl>();
        nameless.LoadXmlAttributes(ParseDescription("<c id='' collapsable='1' collapsed='1'/>"));
        window->Show();
        desktop.ProcessEvents();
        return window;
    };
    {
        const auto window = open("memory");
        EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{919, 509, 998, 568})) << "a new window is centered";
        // Each control is changed to the opposite of how it starts, so the checks on the second
        // window can't pass without a restored state.
        window->Find("closed")->SetCollapsed(false);
        window->Find("part")->SetCollapsed(true);
        window->Find("<a part> of/it")->SetCollapsed(true);
        // The window is 100 pixels wide and reaches past the right edge of the screen. When
        // restored, it keeps its size and is shifted left to end at 1919.
        window->SetWindowRect({1900, 20, 1999, 69});
        desktop.ProcessEvents();
        window->Close();
    }
    const auto window = open("memory");
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{1820, 20, 1919, 69}))
        << "the window is moved onto the screen";
    EXPECT_FALSE(window->Find("closed")->IsCollapsed());
    EXPECT_TRUE(window->Find("part")->IsCollapsed());
    EXPECT_TRUE(window->Find("<a part> of/it")->IsCollapsed()) << "any name must be saved";
    open("../outside")->Close(); // saves no state, because the name contains a path
    // Going up one level from a subfolder of the configuration folder would lead here.
    EXPECT_FALSE(std::filesystem::exists(folder / "outside.winstate"));

    // A window whose screen no longer exists is moved onto the nearest one. Positions much farther away are
    // ignored.
    constexpr int kStays = -1;
    // The screen is 1920 pixels wide and the window 100, so valid left edges run from 0 to 1820.
    // Up to 1920 pixels beyond them the window is moved back: -1920 gives 0 and 3740 gives 1820.
    // One pixel more is ignored. The cases alternate between the sides, so that a position that
    // stays differs from one that is moved to the nearest edge: 3741 must leave the window at 0,
    // not at 1820.
    for (const auto& [x, left] : {std::pair{-1920, 0}, {3741, kStays}, {3740, 1820}, {-1921, kStays}}) {
        const VoRect before = desktop.GetWindowRect(*window);
        window->LoadState(ParseDescription("<s windowposx='" + std::to_string(x) +
                                           "' windowposy='20' windowsizex='100' windowsizey='50'/>"));
        EXPECT_EQ(desktop.GetWindowRect(*window).left, left == kStays ? before.left : left) << x;
    }

    // A damaged state must not keep a window from opening.
    window->LoadState(ParseDescription("<s windowposx='2000000000' windowposy='-5' windowsizex='2147483647' "
                                       "windowsizey='-9' maximized='x'/>"));
}
