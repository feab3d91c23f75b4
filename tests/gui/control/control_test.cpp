#include "gui/control/control.h"
#include "gui/controls/menu.h"
#include "gui/layout/stack.h"
#include "host/look/host_style.h"
#include "support/desktop_actions.h"
#include "support/environment.h"
#include "support/gui_test.h"
#include "support/temporary_folder.h"

namespace {

/// Writes down what happens to it.
class Witness : public VoControl {
public:
    Witness(VoControl* parent, const VoString& name, std::string& log) : VoControl(parent, name), log_(log) {}
    ~Witness() override { log_ += "~" + GetName().ToUTF8() + " "; }

    bool OnInputEvent(const VoInputEvent& event) override {
        mouse = event.point;
        if (event.kind != VoInputKind::kMove)
            log_ += GetName().ToUTF8() + std::to_string(static_cast<int>(event.kind)) + " ";
        if (event.kind != VoInputKind::kPress || !react_)
            return VoControl::OnInputEvent(event);
        const auto react = std::exchange(react_, nullptr);
        react();
        return true;
    }
    void ReactOnce(std::function<void()> react) { react_ = std::move(react); }

    VoPoint mouse; ///< of the last event

private:
    std::string& log_;
    std::function<void()> react_;
};

/// A window with two controls side by side, 50 x 20 each, then a disabled and a hidden one.
class Controls : public GuiTest {
protected:
    Controls() {
        auto& row = window->AddLayout<VoLayoutSide>(VoSide::kTop);
        for (const char* name : {"a", "b", "c", "d"}) {
            Witness& control = window->Add<Witness>(VoString::FromLiteral(name), log);
            control.Hints().ratio = {};
            control.Options().autoDetectMinimalSize = false;
            control.SetMinimalSize({50, 20});
            row.Place(control);
        }
        Get("c").SetEnabled(false);
        Get("d").SetVisible(false);
        // Sizes of the style are 0 x 0 here.
        for (const auto& child : window->GetChildren())
            child->Options().isAutoSized = false, child->SetSize({50, 20});
        window->Show();
        desktop.Settle();
        log.clear();
    }

    Witness& Get(const char* name) {
        return static_cast<Witness&>(*window->Find(VoString::FromLiteral(name)));
    }

    std::string log;
    std::unique_ptr<VoWindow> window = MakeWindow();
};

} // namespace

TEST_F(Controls, LieWhereTheirLayoutPutsThem) {
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{0, 0, 149, 19})) << "exactly what its content needs";
    EXPECT_EQ(Get("b").GetRect(), (VoRect{50, 0, 99, 19}));
    EXPECT_EQ(Get("b").GetVisibleRect(), (VoRect{0, 0, 49, 19}));
    EXPECT_FALSE(Get("d").IsShowing());
}

TEST_F(Controls, ClickWhenReleasedOverThePressedControl) {
    int clicks = 0;
    Get("a").GetClickEvent(VoClick::kLeft).Connect(*window, [&] { ++clicks; });
    Get("b").GetClickEvent(VoClick::kLeft).Connect(*window, [&] { clicks += 10; });
    hands.Drag({{10, 10}, {20, 10}});
    EXPECT_EQ(clicks, 1);
    hands.Drag({{10, 10}, {60, 10}});
    EXPECT_EQ(clicks, 1) << "neither the control below nor the one that was left";
    EXPECT_FALSE(Get("a").IsPressed(VoClick::kLeft));
    EXPECT_TRUE(Get("b").IsHovered());
    hands.Click({110, 10});
    EXPECT_EQ(log.find('c'), std::string::npos) << "a disabled control hears nothing";
}

TEST_F(Controls, HaveTheMouseInTheirOwnCoordinatesAndTellItInThoseOfTheWindow) {
    Witness& inner = Get("b").Add<Witness>("inner", log);
    inner.SetFreePosition({10, 5});
    inner.SetSize({20, 10});
    window->UpdateLayout();
    window->SetWindowPosition({300, 200});
    desktop.Settle();
    std::vector<VoPoint> told;
    inner.GetClickEvent(VoClick::kLeft).AddHandler({window.get(), [&](const VoOnClickParams& params) {
                                                        told.push_back({params.x, params.y});
                                                    }});
    inner.GetShortcuts().AddHandler(
        {'S', 0, false, false, {}, window.get(), [&](const VoOnKeyboardShortcutParams& params) {
             told.push_back({params.x, params.y});
         }});

    const VoPoint corner = {360, 205}; // the inner control's
    desktop.MoveMouse(corner + VoPoint{2, 3});
    EXPECT_EQ(inner.mouse, (VoPoint{2, 3}));
    EXPECT_EQ(inner.GetCursorPosition(), (VoPoint{2, 3}));
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse(corner - VoPoint{50, 100});
    EXPECT_EQ(inner.mouse, (VoPoint{-50, -100})) << "it holds the mouse";
    desktop.MoveMouse(corner + VoPoint{4, 5});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PressKey('S');
    desktop.Settle();
    EXPECT_EQ(inner.mouse, (VoPoint{4, 5}));
    EXPECT_EQ(told, (std::vector<VoPoint>{{64, 10}, {64, 10}}));
}

TEST_F(Controls, PassTheFocusOnInTheOrderOfTheTree) {
    EXPECT_TRUE(Get("a").HasFocus()) << "the first one that can take it";
    hands.Press(kVoKeyTab);
    EXPECT_TRUE(Get("b").HasFocus());
    hands.Press(kVoKeyRight);
    EXPECT_TRUE(Get("a").HasFocus()) << "past the disabled and the hidden one, and round";
    Get("a").SetVisible(false);
    EXPECT_TRUE(Get("b").HasFocus());
    Get("b").SetEnabled(false);
    hands.Press(kVoKeyTab); // nobody is left, and nothing hangs
    hands.Press(kVoKeyTab, kVoShiftHeld);
}

TEST_F(Controls, HearOfTheFocusOnlyIfTheyHaveIt) {
    struct Asking : VoControl {
        using VoControl::VoControl;
        bool OnInputEvent(const VoInputEvent& event) override {
            if (event.kind == VoInputKind::kFocusLost)
                answer();
            return VoControl::OnInputEvent(event);
        }
        std::function<void()> answer;
    };
    Asking& asking = window->Add<Asking>("asking");
    asking.SetSize({10, 10});
    asking.answer = [&] { Get("b").SetFocus(); };
    asking.SetFocus();
    log.clear();
    Get("a").SetFocus();
    EXPECT_EQ(log, "a17 b16 ");
    asking.answer = [&] { window->Remove(Get("a")); };
    asking.SetFocus();
    Get("a").SetFocus();
    EXPECT_EQ(window->GetFocusedControl(), nullptr);
}

TEST_F(GuiTest, KeysAreForWhatCanBeSeenAndUsed) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    const auto window = MakeWindow();
    window->LoadXmlAttributes(
        Described("<w><vertical><panel visible='0'><edit id='behind'/></panel><edit id='first'/>"
                  "<edit id='seen'/></vertical></w>"));
    VoControl &first = *window->Find("first"), &seen = *window->Find("seen");
    first.SetFocus();
    first.SetVisible(false);
    window->Show();
    hands.Type("a");
    EXPECT_EQ(seen.GetShownText(), "a");
    // Nobody else can take them, and nobody forgets whose they were.
    const auto other = MakeWindow("other");
    other->Show();
    window->SetEnabled(false);
    EXPECT_TRUE(other->IsActive());
    window->SetEnabled(true);
    other->Close();
    const auto types = [&](VoControl& control, auto set) {
        (control.*set)(false);
        hands.Type("b");
        (control.*set)(true);
    };
    types(*window, &VoControl::SetEnabled);
    types(seen, &VoControl::SetEnabled);
    types(seen, &VoControl::SetVisible);
    hands.Type("c");
    EXPECT_EQ(seen.GetShownText(), "ac");
    const auto later = MakeWindow("later");
    later->LoadXmlAttributes(Described("<w><vertical><edit id='late' visible='0'/></vertical></w>"));
    VoControl& late = *later->Find("late");
    later->Show();
    types(late, &VoControl::SetVisible);
    hands.Type("c");
    EXPECT_EQ(late.GetShownText(), "c");
}

TEST_F(GuiTest, NothingInACollapsedPanelHasTheFocus) {
    const auto window = MakeWindow();
    window->LoadXmlAttributes(Described(
        "<w><top><panel id='panel' collapsable='1' collapsed='1'><edit id='in' sizex='20' sizey='20'/>"
        "</panel><edit id='out'/></top></w>"));
    window->Show();
    VoControl &panel = *window->Find("panel"), &in = *window->Find("in"), &out = *window->Find("out");
    EXPECT_TRUE(out.HasFocus());
    window->FocusNext();
    EXPECT_TRUE(out.HasFocus());
    panel.SetCollapsed(false);
    in.SetFocus();
    EXPECT_TRUE(in.HasFocus());
    panel.SetCollapsed(true);
    EXPECT_TRUE(out.HasFocus());
    window->SetCollapsed(true);
    hands.Type("unseen");
    window->SetCollapsed(false);
    hands.Type("seen");
    EXPECT_EQ(out.GetShownText(), "seen");
}

TEST_F(GuiTest, PanelsThatStartCollapsedHaveRoomWhenTheyOpen) {
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    const auto window = MakeWindow();
    window->LoadXmlAttributes(Described(
        "<w><vertical><panel id='panel' caption='More' collapsable='1' collapsed='1'><vertical>"
        "<edit/><edit id='edit'/></vertical></panel><button id='last' text='Last'/></vertical></w>"));
    window->Show();
    VoControl &panel = *window->Find("panel"), &last = *window->Find("last"), &edit = *window->Find("edit");
    const int height = last.GetShownSize().y;
    for (const bool isCollapsed : {true, false}) {
        panel.SetCollapsed(isCollapsed);
        desktop.Settle();
        EXPECT_GE(last.GetVisibleRect().GetHeight(), height) << isCollapsed;
    }
    EXPECT_GE(edit.GetVisibleRect().GetHeight(), height);
}

TEST_F(GuiTest, ControlsCanPassTheFocusOnWhileTheyAreMade) {
    struct Form : VoPanel {
        explicit Form(VoControl* parent) : VoPanel(parent) {
            VoControl& entry = Add<VoControl>();
            entry.SetFocus();
            entry.SetEnabled(false); // and nobody else is there
        }
    };
    const auto window = MakeWindow();
    window->Add<Form>();
    window->FocusPrevious();
}

TEST_F(Controls, GoOnAfterOneThatFailed) {
    struct Failing : VoControl {
        using VoControl::VoControl;
        void Invalidate() override { VoThrow("No."); }
    };
    VoControl& failing = window->Add<Failing>("failing");
    EXPECT_THROW(failing.Resize({10, 10}), VoException);
    Get("b").SetVisible(false);
    Get("d").SetVisible(true);
    EXPECT_EQ(Get("d").GetRect(), (VoRect{100, 0, 149, 19})) << "the window still lays out";
}

TEST_F(Controls, EndAnywhereWithoutATrace) {
    // While the mouse is on it, pressed, focused, labelled and waiting for a tick.
    VoControl& a = Get("a");
    Get("b").SetLabel(&a);
    a.StartTimer(10);
    int changes = 0;
    a.GetChangeEvent().Connect(*window, [&] { ++changes; });
    a.NotifyChange();
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    window->Remove(a);
    desktop.Settle();
    EXPECT_EQ(changes, 0) << "what it had to say went with it";
    desktop.MoveMouse({11, 10});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PressKey(kVoKeyTab);
    desktop.PassTime(50);
    EXPECT_EQ(Get("b").GetLabel(), nullptr);

    // Within its own input, as when a menu's command closes the panel.
    Witness& b = Get("b");
    b.ReactOnce([&] { window->Remove(b); });
    hands.Click({60, 10});
    EXPECT_EQ(window->Find("b"), nullptr);
}

TEST_F(Controls, AnswerToShortcutsBeforeAndAfterTheFocusedOne) {
    std::string keys;
    const auto note = [&](const char* name) {
        return [&keys, name](VoOnKeyboardShortcutParams&) { keys += name; };
    };
    window->GetShortcuts().AddHandler({'S', kVoControlHeld, false, false, {}, window.get(), note("save ")});
    window->GetShortcuts().AddHandler({kVoKeyTab, 0, false, true, {}, window.get(), note("tab ")});
    desktop.PressKey('S');
    desktop.HoldKeys(kVoControlHeld);
    desktop.PressButton(VoClick::kRight); // a held button doesn't matter
    desktop.PressKey('S');
    desktop.HoldKeys(0);
    hands.Press(kVoKeyTab);
    EXPECT_EQ(keys, "save tab ");
    EXPECT_TRUE(Get("a").HasFocus()) << "the preview took the key";
}

TEST_F(Controls, RepaintOnlyWhatChanged) {
    desktop.TakeChanges(*window);
    Get("b").Repaint();
    Get("b").RepaintRect({-5, -5, 3, 3});
    Get("d").Repaint();
    desktop.Settle();
    EXPECT_EQ(desktop.TakeChanges(*window), (std::vector<VoRect>{{50, 0, 99, 19}}));
}

TEST_F(Controls, ComeAndGoWhereNoLayoutPlacesThem) {
    const auto other = MakeWindow("other", {100, 100});
    other->Options().autoDetectMinimalSize = false;
    Witness& free = other->Add<Witness>("free", log);
    free.SetVisible(false);
    free.SetSize({30, 10});
    free.SetFreePosition({50, 5});
    other->Show();
    free.SetVisible(true);
    log.clear();
    hands.Click({60, 10});
    EXPECT_TRUE(log.ends_with("free0 free3 ")) << log;
    desktop.TakeChanges(*other);
    other->Remove(free);
    desktop.Settle();
    EXPECT_EQ(desktop.TakeChanges(*other), (std::vector<VoRect>{{50, 5, 79, 14}}));
}

TEST_F(Controls, GiveTheMouseUpWhenADialogTakesTheRelease) {
    const auto dialog = MakeWindow("dialog", {30, 30});
    const DesktopActions actions(
        desktop, {[&] { desktop.ReleaseButton(VoClick::kLeft); }, [&] { dialog->EndModal(1); }});
    Get("a").ReactOnce([&] {
        dialog->SetWindowPosition({200, 200});
        dialog->ShowModal(window.get());
    });
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_FALSE(Get("a").IsPressed(VoClick::kLeft));
    log.clear();
    hands.Click({60, 10});
    EXPECT_EQ(log, "a12 b11 a17 b16 b0 b3 ") << "the next click is for the control under the mouse";
}

TEST_F(Controls, GiveTheMouseUpWhenTheyCannotBeUsed) {
    VoControl& a = Get("a");
    int clicks = 0;
    a.GetClickEvent(VoClick::kLeft).Connect(*window, [&] { ++clicks; });
    for (const auto set : {&VoControl::SetEnabled, &VoControl::SetVisible}) {
        desktop.MoveMouse({10, 10});
        desktop.PressButton(VoClick::kLeft);
        (a.*set)(false);
        (a.*set)(true);
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.Settle();
        EXPECT_EQ(clicks, 0);
    }
}

TEST_F(Controls, KeepTheMouseUntilTheLastButtonIsReleased) {
    VoControl& a = Get("a");
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    hands.Click({10, 10}, 0, VoClick::kRight);
    EXPECT_TRUE(a.HasMouseCapture());
    desktop.MoveMouse({500, 500});
    desktop.ReleaseButton(VoClick::kLeft);
    EXPECT_FALSE(a.IsPressed(VoClick::kLeft));
    EXPECT_FALSE(a.HasMouseCapture());

    // So does a window that is moved, from whatever the press was on.
    window->Options().movesByCaptionOnly = false;
    desktop.MoveMouse({10, 10});
    desktop.PressButton(VoClick::kLeft);
    hands.Click({10, 10}, 0, VoClick::kRight);
    desktop.MoveMouse({500, 500});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.MoveMouse({500, 20});
    EXPECT_EQ(desktop.GetWindowRect(*window), VoRectAt({490, 490}, window->GetSize()));
    hands.Click({500, 500}, 0, VoClick::kRight);
    EXPECT_FALSE(a.HasMouseCapture());
}

TEST_F(Controls, LeaveTheMouseToTheWindowThatMovesWithThem) {
    window->Options().movesByCaptionOnly = false;
    Witness &grip = Get("a").Add<Witness>("grip", log), &other = Get("a").Add<Witness>("other", log);
    grip.SetSize({20, 20});
    other.SetFreePosition({20, 0});
    other.SetSize({20, 20});
    window->UpdateLayout();
    hands.Drag({{10, 10}, {110, 110}});
    EXPECT_EQ(window->GetPosition(), (VoPoint{100, 100}));
    hands.Click({110, 110}, 0, VoClick::kRight);
    log.clear();
    hands.Click({130, 110});
    EXPECT_NE(log.find("other0"), std::string::npos) << log;
}

TEST_F(Controls, AreNotHoveredBelowAnotherWindow) {
    const auto dialog = MakeWindow("dialog", {70, 20});
    dialog->SetOwner(window.get());
    dialog->Options().autoDetectMinimalSize = false;
    desktop.MoveMouse({60, 10});
    EXPECT_TRUE(Get("b").IsHovered());
    dialog->Show();
    desktop.MoveMouse({65, 10});
    EXPECT_FALSE(Get("b").IsHovered());
    EXPECT_FALSE(window->IsHovered());
    dialog->Close();
    desktop.MoveMouse({10, 10});
    EXPECT_TRUE(Get("a").IsHovered());
    EXPECT_FALSE(Get("b").IsHovered());
}

TEST_F(Controls, AreNotifiedWhenTheMouseLeavesTheirWindow) {
    Witness& inner = Get("b").Add<Witness>("inner", log);
    inner.SetSize({20, 20});
    window->UpdateLayout();
    const std::string leave = std::to_string(static_cast<int>(VoInputKind::kLeave)) + " ";
    const auto expectLeft = [&] {
        for (const char* const name : {"b", "inner"}) {
            EXPECT_NE(log.find(name + leave), std::string::npos) << name << " in " << log;
            EXPECT_FALSE(window->Find(VoString::FromLiteral(name))->IsHovered());
        }
    };
    desktop.MoveMouse({60, 10});
    EXPECT_TRUE(inner.IsHovered());
    log.clear();
    desktop.LeaveMouse();
    expectLeft();

    desktop.MoveMouse({60, 10});
    desktop.PressButton(VoClick::kLeft);
    desktop.MoveMouse({500, 500});
    log.clear();
    desktop.PressKey(kVoKeyEscape);
    expectLeft();
    EXPECT_FALSE(inner.IsPressed(VoClick::kLeft)) << "Escape ends a drag";
}

TEST_F(GuiTest, ModalWindowsAnswerAndKeepInputFromTheirOwners) {
    const auto owner = MakeWindow("owner", {100, 100});
    owner->Options().autoDetectMinimalSize = false;
    owner->Show();
    const auto dialog = MakeWindow("dialog", {30, 30}), question = MakeWindow("question", {10, 10});
    int inner = -1;
    int clicks = 0;
    owner->GetClickEvent(VoClick::kLeft).Connect(*owner, [&] { ++clicks; });
    const DesktopActions actions(desktop, {
                                              [&] {
                                                  hands.Click({90, 90});
                                              },
                                              [&] { inner = question->ShowModal(dialog.get()); },
                                              [&] { dialog->EndModal(3); }, // while its question is open
                                              [&] { question->Close(); },
                                          });
    EXPECT_EQ(dialog->ShowModal(owner.get()), 3) << "the dialog's own answer survives its question";
    EXPECT_EQ(inner, 2);
    EXPECT_EQ(clicks, 0);
    EXPECT_TRUE(owner->IsActive());
    EXPECT_FALSE(dialog->IsWindowVisible());
    EXPECT_EQ(dialog->ShowModal(owner.get()), 2) << "nobody is there to answer";
}

TEST_F(GuiTest, ModalWindowsEndHoweverTheyGo) {
    const auto owner = MakeWindow("owner", {100, 100});
    owner->Show();
    auto dialog = MakeWindow("dialog", {30, 30});
    const std::function<void()> ways[] = {
        [&] { dialog->Hide(); },
        [&] { owner->Hide(); }, // and the next one opens over it as it is
        [&] {
            dialog->Hide();
            EXPECT_EQ(dialog->ShowModal(owner.get()), 0);
        },
        [] { VoThrow("No."); },
        [&] { dialog.reset(); },
    };
    for (const auto& way : ways) {
        const DesktopActions actions(
            desktop,
            {[&] { EXPECT_EQ(dialog->ShowModal(owner.get()), 0) << "it has been asked already"; }, way});
        EXPECT_EQ(VoGuarded("way", 2, [&] { return dialog->ShowModal(owner.get()); }), 2);
        EXPECT_TRUE(!dialog || (!dialog->IsModal() && !dialog->IsWindowVisible()));
        EXPECT_EQ(owner->GetActiveModalWindow(), nullptr);
    }
    VoMenu* const menu = new VoMenu;
    const DesktopActions ending(desktop, {[&] { delete menu; }});
    EXPECT_EQ(menu->ShowModal(owner.get()), 2);
}

TEST_F(GuiTest, TheLastModalWindowCanBeAnsweredWhoeverOwnsIt) {
    const auto owner = MakeWindow("owner", {100, 100}), dialog = MakeWindow("dialog", {30, 30});
    owner->Show();
    const DesktopActions actions(desktop, {[&] { owner->ShowModal(dialog.get()); },
                                           [&] {
                                               hands.Click({50, 5});
                                               hands.Press(kVoKeyEscape);
                                               EXPECT_EQ(owner->GetModalResult(), 2);
                                           }});
    EXPECT_EQ(dialog->ShowModal(owner.get()), 2);
}

TEST_F(GuiTest, WindowsAreMovedAndResizedByTheirBorders) {
    const auto window = MakeWindow("w", {200, 100});
    window->Options().autoDetectMinimalSize = false;
    window->Options().movesByCaptionOnly = false;
    window->SetMinimalSize({50, 50});
    window->Show();
    desktop.Settle();
    const auto drag = [&](VoPoint from, VoPoint to) {
        desktop.MoveMouse(from);
        desktop.PressButton(VoClick::kLeft);
        desktop.MoveMouse(to);
        desktop.Settle();
        desktop.ReleaseButton(VoClick::kLeft);
        desktop.Settle();
        return desktop.GetWindowRect(*window);
    };
    EXPECT_EQ(window->HitTestBorder({5, 5}), kVoLeftEdge | kVoTopEdge);
    EXPECT_EQ(window->HitTestBorder({5, 50}), kVoLeftEdge);
    EXPECT_EQ(window->HitTestBorder({100, 50}), 0);
    EXPECT_EQ(drag({100, 50}, {130, 60}), (VoRect{30, 10, 229, 109})) << "moved";
    EXPECT_EQ(drag({228, 60}, {228, 60}).right, 229) << "a click";
    EXPECT_EQ(drag({228, 60}, {248, 60}).right, 249) << "wider";
    EXPECT_EQ(drag({100, 109}, {100, 20}).GetHeight(), 50) << "never below its minimal size";
    EXPECT_EQ(drag({32, 35}, {300, 35}), (VoRect{200, 10, 249, 59})) << "the other edge stays";
    window->Add<VoControl>().Maximize();
    EXPECT_EQ(window->HitTestBorder({5, 5}), 0) << "a control asks for the window that it lies in";
}

TEST_F(GuiTest, SwitchesInCaptionsHaveAnyName) {
    const auto window = MakeWindow();
    VoCaptionButton& button =
        window->AddCaptionButton(std::make_unique<VoCaptionButton>("Solo left", VoContentDataRef(), true));
    button.Click(*window);
    VoXMLItem state("s");
    window->SaveState(state);
    button.Click(*window);
    window->LoadState(ItemOf(ContentOf(state)));
    EXPECT_TRUE(button.IsSwitched());
}

TEST_F(GuiTest, WindowsAreAsLargeOnAFinerScreen) {
    const auto window = MakeWindow("w", {300, 200});
    window->Options().autoDetectMinimalSize = false;
    VoXMLItem state("s");
    window->SaveState(state);
    for (const double scale : {2.5, 1.0}) {
        windows.SetDefaultStyle(std::make_unique<VoHostStyle>(scale));
        window->LoadState(state);
        EXPECT_EQ(window->GetSize(), (VoPoint{static_cast<int>(300 * scale), static_cast<int>(200 * scale)}));
        window->SaveState(state);
    }
    state.RemoveAttribute("windowscale"); // as it was kept before
    state.SetInteger("windowsizex", 750);
    window->LoadState(state);
    EXPECT_EQ(window->GetSize().x, 750);
}

TEST_F(GuiTest, WindowsRememberTheirState) {
    const VoTemporaryFolder folder;
    const VoEnvironmentVariable variable("XDG_CONFIG_HOME", folder.GetPath());
    const auto open = [&](const char* name) {
        auto window = std::make_unique<VoWindow>(nullptr, VoString::FromLiteral(name), "", VoPoint{80, 60});
        window->Options().autoDetectMinimalSize = false;
        for (const char* part : {"part", "<a part> of/it"})
            window->Add<VoControl>(VoString::FromLiteral(part)).Options().isCollapsable = true;
        window->Add<VoControl>().LoadXmlAttributes(
            Described("<c id='closed' collapsable='1' collapsed='1'/>"));
        VoControl& nameless = window->Add<VoControl>();
        nameless.LoadXmlAttributes(Described("<c id='' collapsable='1' collapsed='1'/>"));
        window->Show();
        desktop.Settle();
        return window;
    };
    {
        const auto window = open("memory");
        EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{919, 509, 998, 568})) << "in the middle at first";
        window->Find("closed")->SetCollapsed(false);
        window->Find("part")->SetCollapsed(true);
        window->Find("<a part> of/it")->SetCollapsed(true);
        window->SetWindowRect({1900, 20, 1999, 69});
        desktop.Settle();
        window->Close();
    }
    const auto window = open("memory");
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{1820, 20, 1919, 69})) << "moved onto the screen";
    EXPECT_FALSE(window->Find("closed")->IsCollapsed());
    EXPECT_TRUE(window->Find("part")->IsCollapsed());
    EXPECT_TRUE(window->Find("<a part> of/it")->IsCollapsed()) << "whatever it is called";
    open("../outside")->Close(); // such a name keeps no state, and hurts nobody
    EXPECT_FALSE(std::filesystem::exists(folder / "outside.winstate"));

    // From a screen that is gone, a window comes back; from nowhere it doesn't.
    constexpr int kStays = -1;
    for (const auto& [x, left] : {std::pair{-1920, 0}, {3741, kStays}, {3740, 1820}, {-1921, kStays}}) {
        const VoRect before = desktop.GetWindowRect(*window);
        window->LoadState(Described("<s windowposx='" + std::to_string(x) +
                                    "' windowposy='20' windowsizex='100' windowsizey='50'/>"));
        EXPECT_EQ(desktop.GetWindowRect(*window).left, left == kStays ? before.left : left) << x;
    }

    // A damaged state is no reason not to open.
    window->LoadState(Described("<s windowposx='2000000000' windowposy='-5' windowsizex='2147483647' "
                                "windowsizey='-9' maximized='x'/>"));
}
