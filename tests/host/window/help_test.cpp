/*
 * Opens the help window with F1 and compares its text for controls with their own help, without
 * help and with the help of their panel. The helper moves the mouse over a control, presses F1 and
 * reads the first child of the topmost window. Windows stay open between the steps of a test, so
 * the order of the steps matters.
 */
#include "gui/controls/menu.h"
#include "gui/controls/tracker.h"
#include "gui/layout/stack.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

namespace {

struct HelpTest : GuiTest {
    /// Presses F1 while the mouse is over a control. Returns the text of the help window, or an empty string
    /// if none opens.
    std::string GetHelpFor(VoControl& control) {
        // The window of the control must be visible, because its screen position is added to that
        // of the control. Two pixels further in both directions, the mouse is inside the control
        // and not on its edge.
        const VoRect rectangle = desktop.GetWindowRect(control.GetWindow());
        desktop.MoveMouse(VoPoint{rectangle.left, rectangle.top} + control.GetPositionInWindow() +
                          VoPoint{2, 2});
        user.Press(kVoKeyF1);
        VoControl& top = *desktop.GetVisibleWindows().back();
        // Without a new help window, the last window is another one, for example the owner, whose
        // name differs.
        return top.GetName() == VoString("help") ? top.GetChildren().front()->GetDisplayText().ToUTF8() : "";
    }
};

} // namespace

TEST_F(HelpTest, F1ShowsTheHelpOfTheControlUnderTheMouse) {
    auto window = MakeWindow("window", {200, 100});
    auto& panel = window->Add<VoPanel>("panel");
    window->AddLayout<VoLayoutClient>(VoAxis::kVertical).Place(panel);
    auto& layout = panel.AddLayout<VoLayoutSide>(VoSide::kTop);
    auto& tracker = panel.Add<VoTracker>("tracker");
    auto& controlWithoutHelp = panel.Add<VoPanel>("mute");
    for (VoControl* control :
         {static_cast<VoControl*>(&tracker), static_cast<VoControl*>(&controlWithoutHelp)}) {
        control->SetMinimalClientSize({100, 20});
        layout.Place(*control);
    }
    // The tags disappear from the displayed text. The help of the panel contains a bare "<" and
    // must be displayed unchanged.
    tracker.SetHelp("<name>Length</name> of the sound");
    panel.SetHelp("1 < 2, told as it is");
    window->Show();

    const std::string text = GetHelpFor(tracker);
    EXPECT_TRUE(text.starts_with("Length of the sound\nTracker is ")) << text;
    EXPECT_NE(text.find("\nClick/drag using left mouse button to change the value."), std::string::npos);
    user.Press(kVoKeyEscape);
    EXPECT_EQ(desktop.GetVisibleWindows().back(), window.get());

    EXPECT_NE(text.find("edit the text value"), std::string::npos);
    tracker.SetTextEntryAllowed(false);
    EXPECT_EQ(GetHelpFor(tracker).find("edit the text value"), std::string::npos);
    user.Press(kVoKeyEscape);
    // The help must be equal to `text` again for the comparison below.
    tracker.SetTextEntryAllowed(true);

    // While the mouse is outside the window, F1 shows the help of the focused control.
    desktop.MoveMouse({-1, -1});
    tracker.SetFocus();
    user.Press(kVoKeyF1);
    EXPECT_EQ(desktop.GetVisibleWindows().back()->GetChildren().front()->GetDisplayText().ToUTF8(), text);

    // If a control has no help, F1 shows the help of its panel and of all controls in the panel.
    const std::string panelHelp = "1 < 2, told as it is\nLength of the sound";
    // The link becomes empty when its window is destroyed, so it shows whether the second F1 has
    // replaced the window.
    const VoLink<VoControl> firstHelp(desktop.GetVisibleWindows().back());
    user.Press(kVoKeyF1);
    EXPECT_TRUE(firstHelp) << "while the user holds F1, the window must not open again and again";
    EXPECT_EQ(GetHelpFor(controlWithoutHelp), panelHelp) << "the previous help window is still open";
    desktop.PressKey(kVoKeyEscape);
    tracker.GetOptions().usesParentHelp = true;
    EXPECT_EQ(GetHelpFor(tracker), panelHelp);

    // The help window must close together with its owner.
    window.reset();
    EXPECT_TRUE(desktop.GetVisibleWindows().empty());
}

TEST_F(HelpTest, KeepsTheHelpOfAMenuOpenWhenTheMenuCloses) {
    auto window = MakeWindow("window", {200, 100});
    window->Show();
    VoMenu menu;
    menu.AddItem("Delete", std::nullopt, 1);
    std::string text;
    // ShowModal() returns after the menu has closed, so the step that presses F1 must be
    // registered before and runs inside that call.
    const DesktopActions input(desktop, {[&] { text = GetHelpFor(menu); }});
    EXPECT_EQ(menu.ShowModal(window.get()), static_cast<int>(VoModalValue::kCancel));
    EXPECT_FALSE(text.empty());
    EXPECT_EQ(desktop.GetVisibleWindows().back()->GetName(), VoString("help"));
}

TEST_F(HelpTest, ScrollsATextThatIsHigherThanTheScreen) {
    // The edges are inclusive, so the screen is 400 by 200 pixels and leaves 200 pixels for the
    // height of the help window.
    desktop.SetWorkAreas({{0, 0, 399, 199}});
    auto window = MakeWindow("window", {200, 100});
    std::string text;
    for (int i = 0; i < 1000; ++i)
        text += "word ";
    window->SetHelp(VoString::FromUTF8(text));
    window->Show();
    GetHelpFor(*window);
    const VoControl &help = *desktop.GetVisibleWindows().back(), &content = *help.GetChildren().front();
    EXPECT_EQ(help.GetCurrentSize().y, 200);
    // Scrolling down moves the content up inside the window, so its position must decrease.
    const int top = content.GetPosition().y;
    user.Press(kVoKeyPageDown);
    EXPECT_LT(content.GetPosition().y, top);
}
