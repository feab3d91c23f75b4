/*
 * Checks how buttons and check boxes react to mouse, keys, focus changes and passing time, and how
 * they keep their state. Most tests describe a window in XML, let ShowControls give the controls a
 * fixed size, and then find them by name and send input through user or desktop. Handlers and
 * bound variables collect the results, so the order of clicks, saves and loads within a test
 * matters.
 */
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/layout/stack.h"
#include "support/gui_test.h"

namespace {

/// A row of buttons and check boxes from an XML description. Each of them has 30 x 20 pixels.
class Buttons : public GuiTest {
protected:
    // Automatic sizing and stretching are turned off before the size is set, so that the layout
    // keeps the 30 x 20 pixels. Events are processed last because the tests click at positions
    // that the layout must have settled.
    void ShowControls(const char* description) {
        window->LoadXmlAttributes(ParseDescription(description));
        for (const auto& child : window->GetChildren())
            child->GetOptions().isAutoSized = false, child->GetOptions().autoDetectMinimalSize = false,
            child->GetLayoutHints().stretchFactor = {}, child->SetMinimalSize({30, 20}),
            child->SetSize({30, 20});
        window->Show();
        desktop.ProcessEvents();
    }
    VoButton& GetButton(const char* name) {
        return static_cast<VoButton&>(*window->Find(VoString::FromLiteral(name)));
    }
    VoCheckBox& GetCheckBox(const char* name) {
        return static_cast<VoCheckBox&>(*window->Find(VoString::FromLiteral(name)));
    }
    void Click(const VoControl& control) { user.Click(control.GetPositionInWindow() + VoPoint{5, 5}); }

    std::unique_ptr<VoWindow> window = MakeWindow();
};

} // namespace

// At 8 pixels per character, "Off" needs 24 pixels and "Always" 48, so the wider content decides
// even while the other one is shown.
TEST_F(Buttons, AreWideEnoughForBothContents) {
    VoButton& button = window->Add<VoButton>("b", VoContentDataRef({.text = VoString("Off")}));
    button.SetSwitchedContent(VoContentDataRef({.text = VoString("Always")}));
    EXPECT_EQ(button.ComputeMinimalSize().x, 6 * 8);
}

TEST_F(Buttons, AreClickedByMouseByEnterAndAsDefault) {
    ShowControls("<w><left><button id='a'/><button id='b'/><edit id='text'/></left></w>");
    // Button a adds 1 and b adds 10, so the sum tells which one was clicked: 12 is two clicks on a
    // and one on b.
    int clicks = 0;
    GetButton("a").GetClickEvent().Connect(*window, [&] { ++clicks; });
    GetButton("b").GetClickEvent().Connect(*window, [&] { clicks += 10; });
    GetButton("b").SetDefault();
    Click(GetButton("a"));
    EXPECT_EQ(clicks, 1);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(clicks, 2) << "the focused button handles Enter";
    window->Find("text")->SetFocus();
    user.Press(kVoKeyEnter);
    EXPECT_EQ(clicks, 12);
    // The release reaches a button that has not seen the key go down, so it must not count as a
    // click.
    GetButton("a").SetFocus();
    desktop.ReleaseKey(kVoKeyEnter); // it was pressed while "text" had the focus
    desktop.ProcessEvents();
    EXPECT_EQ(clicks, 12);
}

TEST_F(Buttons, StoreTheirSwitchStateInternallyOrInVariables) {
    ShowControls("<w><left><button id='own' switchable='1' switched='1'/><button id='bound' switchable='1'/>"
                 "<button id='one' switchable='1' switchedvalue='1'/><button id='two' switchable='1' "
                 "switchedvalue='2' unswitchable='1'/><button id='lamp' switchedvalue='3'/></left></w>");
    bool variable = false;
    // With 2 as the initial choice, "two" is switched on when the state is saved below, and "one"
    // and "lamp" are not.
    int choice = 2;
    GetButton("bound").BindSwitchState(&variable);
    GetButton("one").BindSwitchValue(&choice);
    GetButton("two").BindSwitchValue(&choice);
    GetButton("lamp").BindSwitchValue(&choice);
    VoXMLItem state("state");
    window->SaveState(state);

    // From the initial states, "own" goes off, variable becomes true, and the first click on "one"
    // changes choice from 2 to 1. The second click leaves 1 because "one" is not unswitchable, and
    // "lamp" doesn't write its 3 because it is not switchable.
    for (const char* name : {"own", "bound", "one", "one", "lamp"})
        Click(GetButton(name));
    EXPECT_FALSE(GetButton("own").IsSwitched());
    EXPECT_TRUE(variable);
    EXPECT_EQ(choice, 1) << "neither a second click nor a button without a switch changes the choice";
    Click(GetButton("two"));
    Click(GetButton("two"));
    EXPECT_EQ(choice, -1) << "a second click clears the choice if the button allows it";

    window->LoadState(state);
    EXPECT_TRUE(GetButton("own").IsSwitched());
    EXPECT_FALSE(variable);
    EXPECT_EQ(choice, 2) << "later buttons must not overwrite the loaded choice";
}

// Each pause is nine tenths of the one before, rounded down: 200, 180, 162, 145, 130 and 117
// milliseconds after the first click at 0. The next click would come at 1039, after the loop has
// ended and the button is released.
TEST_F(Buttons, RepeatClicksFasterAndFaster) {
    ShowControls("<w><left><repeaterbutton id='r'/></left></w>");
    std::string times;
    int now = 0;
    GetButton("r").GetClickEvent().Connect(*window, [&] { times += std::to_string(now) + " "; });
    desktop.MoveMouse({5, 5});
    desktop.PressButton(VoClick::kLeft);
    desktop.ProcessEvents();
    for (now = 1; now <= 1000; ++now)
        desktop.AdvanceTime(1);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.AdvanceTime(500);
    EXPECT_EQ(times, "0 200 380 542 687 817 934 ");
}

TEST_F(Buttons, StopRepeatingWithoutTheFocusOrTheMouse) {
    ShowControls("<w><left><repeaterbutton id='r'/><button id='next'/></left></w>");
    int clicks = 0;
    GetButton("r").GetClickEvent().Connect(*window, [&] { ++clicks; });
    GetButton("next").GetClickEvent().Connect(*window, [&] { clicks += 100; });
    GetButton("r").SetFocus();
    desktop.PressKey(kVoKeyEnter);
    // Tab moves the focus while Enter is still down, so the release goes to "next". A click there
    // would add 100.
    desktop.PressKey(kVoKeyTab);
    desktop.ReleaseKey(kVoKeyEnter);
    desktop.AdvanceTime(1000);
    desktop.ProcessEvents();
    EXPECT_EQ(clicks, 1) << "no repetition after the focus has moved";
    EXPECT_FALSE(GetButton("r").GetDisplayState().isHeldDown);

    const auto message = MakeWindow("message", {50, 50});
    desktop.MoveMouse({5, 5});
    desktop.PressButton(VoClick::kLeft);
    message->Show();
    desktop.AdvanceTime(1000);
    desktop.ProcessEvents();
    EXPECT_EQ(clicks, 2) << "no repetition after another window has opened";

    message->Close();
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PressButton(VoClick::kLeft);
    GetButton("r").SetEnabled(false);
    desktop.AdvanceTime(1000);
    desktop.ProcessEvents();
    EXPECT_EQ(clicks, 3) << "no repetition after the button was disabled";
}

TEST_F(Buttons, CheckBoxesAreToggledByTheirContentTheirLabelAndKeys) {
    ShowControls("<w><left><checkbox id='box' text='On'/><static id='label' text='Sound'/></left></w>");
    VoCheckBox& box = GetCheckBox("box");
    VoControl& label = *window->Find("label");
    // The text "On" covers x = 12 to 27. The extra width leaves room for a click at 28 that is
    // inside the control but beside the text.
    box.SetSize({100, 20});
    box.SetLabel(&label);
    const auto clickAt = [&](VoPoint place) {
        user.Click(place);
        return box.GetState() == VoCheckBoxState::kOn;
    };
    EXPECT_TRUE(clickAt({12 + 13, 5})) << "a click on the text toggles the box";
    EXPECT_TRUE(clickAt({12 + 16, 5})) << "a click beside the text is ignored";
    EXPECT_FALSE(clickAt(label.GetPositionInWindow() + VoPoint{5, 5}));
    box.SetFocus();
    for (const std::uint32_t key : {kVoKeyEnter, kVoKeySpace}) {
        const VoCheckBoxState before = box.GetState();
        // Had the repeated key toggled the box too, two toggles would have led back to the old
        // state.
        for (const bool isRepeat : {false, true})
            desktop.PressKey(key, isRepeat);
        EXPECT_NE(box.GetState(), before) << "each key toggles the box once";
    }
}

TEST_F(Buttons, CheckBoxesBindTheirStateAndFormGroups) {
    ShowControls("<w><left><checkbox id='two' default='1'/><checkbox id='three' threestate='1'/></left></w>");
    std::string states;
    for (int i = 0; i < 3; ++i) {
        Click(GetCheckBox("three"));
        states += std::to_string(static_cast<int>(GetCheckBox("three").GetState()));
    }
    EXPECT_EQ(states, "120");
    int variable = 2;
    GetCheckBox("two").BindState(variable);
    Click(GetCheckBox("two"));
    EXPECT_EQ(variable, 0) << "a box with two states skips the gray one";
    GetCheckBox("two").LoadState(ParseDescription("<s check='7'/>"));
    EXPECT_EQ(variable, 2);
    GetCheckBox("two").LoadState(ParseDescription("<s/>"));
    EXPECT_EQ(variable, 1) << "without a saved state, the default applies";

    VoCheckBoxGroup group;
    group.Add(GetCheckBox("two"));
    group.Add(GetCheckBox("three"));
    Click(GetCheckBox("three"));
    EXPECT_EQ(variable, 0);
    int changes = 0;
    GetCheckBox("three").GetChangeEvent().Connect(*window, [&] { ++changes; });
    Click(GetCheckBox("three"));
    EXPECT_EQ(GetCheckBox("three").GetState(), VoCheckBoxState::kOn)
        << "the selected box of a group stays on";
    EXPECT_EQ(changes, 1);
    VoCheckBoxGroup other;
    // Adding the box to a second group takes it out of the first, so selecting "three" no longer
    // switches it off.
    other.Add(GetCheckBox("two"));
    GetCheckBox("two").SetState(VoCheckBoxState::kOn);
    Click(GetCheckBox("three"));
    EXPECT_EQ(variable, 1) << "the box is no longer in the first group";
    // The group must not keep a pointer to a box that has left its window.
    window->Remove(GetCheckBox("three"));
    EXPECT_EQ(group.GetSelectedCheckBox(), nullptr);
}
