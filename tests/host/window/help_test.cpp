#include "gui/controls/menu.h"
#include "gui/controls/tracker.h"
#include "gui/layout/stack.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

namespace {

struct HelpTest : GuiTest {
    /// What the topmost window says after F1 over a control; empty when no help came.
    std::string AskAbout(VoControl& control) {
        const VoRect rectangle = desktop.GetWindowRect(control.GetWindow());
        desktop.MoveMouse(VoPoint{rectangle.left, rectangle.top} + control.GetPositionInWindow() +
                          VoPoint{2, 2});
        hands.Press(kVoKeyF1);
        VoControl& top = *desktop.GetShownWindows().back();
        return top.GetName() == VoString("help") ? top.GetChildren().front()->GetShownText().ToUTF8() : "";
    }
};

} // namespace

TEST_F(HelpTest, F1TellsWhatTheControlUnderTheMouseIsForAndHowToUseIt) {
    auto window = MakeWindow("window", {200, 100});
    auto& panel = window->Add<VoPanel>("panel");
    window->AddLayout<VoLayoutClient>(VoAxis::kVertical).Place(panel);
    auto& layout = panel.AddLayout<VoLayoutSide>(VoSide::kTop);
    auto& tracker = panel.Add<VoTracker>("tracker");
    auto& mute = panel.Add<VoPanel>("mute");
    for (VoControl* control : {static_cast<VoControl*>(&tracker), static_cast<VoControl*>(&mute)}) {
        control->SetMinimalClientSize({100, 20});
        layout.Place(*control);
    }
    tracker.SetHelp("<name>Length</name> of the sound");
    panel.SetHelp("1 < 2, told as it is");
    window->Show();

    const std::string text = AskAbout(tracker);
    EXPECT_TRUE(text.starts_with("Length of the sound\nTracker is ")) << text;
    EXPECT_NE(text.find("\nClick/drag using left mouse button to change the value."), std::string::npos);
    hands.Press(kVoKeyEscape);
    EXPECT_EQ(desktop.GetShownWindows().back(), window.get());

    // By keys alone it is about the control that has the focus.
    desktop.MoveMouse({-1, -1});
    tracker.SetFocus();
    hands.Press(kVoKeyF1);
    EXPECT_EQ(desktop.GetShownWindows().back()->GetChildren().front()->GetShownText().ToUTF8(), text);
    desktop.PressKey(kVoKeyEscape);

    // What has nothing to say leaves it to the panel around it, which tells of all that it holds.
    const std::string ofPanel = "1 < 2, told as it is\nLength of the sound";
    EXPECT_EQ(AskAbout(mute), ofPanel);
    desktop.PressKey(kVoKeyEscape);
    tracker.Options().useParentHelp = true;
    EXPECT_EQ(AskAbout(tracker), ofPanel);

    // The help closes with the window that it belongs to.
    window.reset();
    EXPECT_TRUE(desktop.GetShownWindows().empty());
}

TEST_F(HelpTest, HelpOfAMenuOutlivesTheMenu) {
    auto window = MakeWindow("window", {200, 100});
    window->Show();
    VoMenu menu;
    menu.AddItem("Delete", std::nullopt, 1);
    std::string text;
    const DesktopActions person(desktop, {[&] { text = AskAbout(menu); }});
    EXPECT_EQ(menu.ShowModal(window.get()), static_cast<int>(VoModalValue::kCancel));
    EXPECT_FALSE(text.empty());
    EXPECT_EQ(desktop.GetShownWindows().back()->GetName(), VoString("help"));
}
