#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/layout/stack.h"
#include "support/gui_test.h"

namespace {

/// A row of 30 x 20 buttons and boxes, named as the description says.
class Buttons : public GuiTest {
protected:
    void Open(const char* description) {
        window->LoadXmlAttributes(Described(description));
        for (const auto& child : window->GetChildren())
            child->Options().isAutoSized = false, child->Options().autoDetectMinimalSize = false,
            child->Hints().ratio = {}, child->SetMinimalSize({30, 20}), child->SetSize({30, 20});
        window->Show();
        desktop.Settle();
    }
    VoButton& Button(const char* name) {
        return static_cast<VoButton&>(*window->Find(VoString::FromLiteral(name)));
    }
    VoCheckBox& Box(const char* name) {
        return static_cast<VoCheckBox&>(*window->Find(VoString::FromLiteral(name)));
    }
    void Click(const VoControl& control) { hands.Click(control.GetPositionInWindow() + VoPoint{5, 5}); }

    std::unique_ptr<VoWindow> window = MakeWindow();
};

} // namespace

TEST_F(Buttons, HaveRoomForWhateverTheyShow) {
    VoButton& button = window->Add<VoButton>("b", VoContentDataRef({.text = VoString("Off")}));
    button.SetSwitchedContent(VoContentDataRef({.text = VoString("Always")}));
    EXPECT_EQ(button.ComputeMinimalSize().x, 6 * 8);
}

TEST_F(Buttons, ClickByMouseByEnterAndAsDefault) {
    Open("<w><left><button id='a'/><button id='b'/><edit id='text'/></left></w>");
    int clicks = 0;
    Button("a").GetClickEvent().Connect(*window, [&] { ++clicks; });
    Button("b").GetClickEvent().Connect(*window, [&] { clicks += 10; });
    Button("b").SetDefault();
    Click(Button("a"));
    EXPECT_EQ(clicks, 1);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(clicks, 2) << "the focused button takes the key";
    window->Find("text")->SetFocus();
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(clicks, 12);
    Button("a").SetFocus();
    desktop.ReleaseKey(kVoKeyEnter); // it went down elsewhere
    desktop.Settle();
    EXPECT_EQ(clicks, 12);
}

TEST_F(Buttons, SwitchInsideInVariablesAndAsChoices) {
    Open("<w><left><button id='own' switchable='1' switched='1'/><button id='bound' switchable='1'/>"
         "<button id='one' switchable='1' switchedvalue='1'/><button id='two' switchable='1' "
         "switchedvalue='2' unswitchable='1'/><button id='lamp' switchedvalue='3'/></left></w>");
    bool variable = false;
    int choice = 2;
    Button("bound").BindSwitchState(&variable);
    Button("one").BindSwitchValue(&choice);
    Button("two").BindSwitchValue(&choice);
    Button("lamp").BindSwitchValue(&choice);
    VoXMLItem state("state");
    window->SaveState(state);

    for (const char* name : {"own", "bound", "one", "one", "lamp"})
        Click(Button(name));
    EXPECT_FALSE(Button("own").IsSwitched());
    EXPECT_TRUE(variable);
    EXPECT_EQ(choice, 1) << "a second click leaves a choice on, and what is no switch only shows it";
    Click(Button("two"));
    Click(Button("two"));
    EXPECT_EQ(choice, -1) << "unless it may be taken back";

    window->LoadState(state);
    EXPECT_TRUE(Button("own").IsSwitched());
    EXPECT_FALSE(variable);
    EXPECT_EQ(choice, 2) << "the one that was on, whatever comes after it";
}

TEST_F(Buttons, RepeatFasterAndFaster) {
    Open("<w><left><repeaterbutton id='r'/></left></w>");
    std::string times;
    int now = 0;
    Button("r").GetClickEvent().Connect(*window, [&] { times += std::to_string(now) + " "; });
    desktop.MoveMouse({5, 5});
    desktop.PressButton(VoClick::kLeft);
    desktop.Settle();
    for (now = 1; now <= 1000; ++now)
        desktop.PassTime(1);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PassTime(500);
    EXPECT_EQ(times, "0 200 380 542 687 817 934 ");
}

TEST_F(Buttons, EndWithTheReleaseThatGoesElsewhere) {
    Open("<w><left><repeaterbutton id='r'/><button id='next'/></left></w>");
    int clicks = 0;
    Button("r").GetClickEvent().Connect(*window, [&] { ++clicks; });
    Button("next").GetClickEvent().Connect(*window, [&] { clicks += 100; });
    Button("r").SetFocus();
    desktop.PressKey(kVoKeyEnter);
    desktop.PressKey(kVoKeyTab);
    desktop.ReleaseKey(kVoKeyEnter);
    desktop.PassTime(1000);
    desktop.Settle();
    EXPECT_EQ(clicks, 1) << "the focus went on while Enter was held";
    EXPECT_FALSE(Button("r").GetFace().isHeld);

    const auto message = MakeWindow("message", {50, 50});
    desktop.MoveMouse({5, 5});
    desktop.PressButton(VoClick::kLeft);
    message->Show();
    desktop.PassTime(1000);
    desktop.Settle();
    EXPECT_EQ(clicks, 2) << "another window was opened by the click";

    message->Close();
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.PressButton(VoClick::kLeft);
    Button("r").SetEnabled(false);
    desktop.PassTime(1000);
    desktop.Settle();
    EXPECT_EQ(clicks, 3) << "there was nothing more to click for";
}

TEST_F(Buttons, BoxesAnswerOnThemselvesAndTheirLabelOnly) {
    Open("<w><left><checkbox id='box' text='On'/><static id='label' text='Sound'/></left></w>");
    VoCheckBox& box = Box("box");
    VoControl& label = *window->Find("label");
    box.SetSize({100, 20});
    box.SetLabel(&label);
    const auto clickAt = [&](VoPoint place) {
        hands.Click(place);
        return box.GetState() == VoCheckBoxState::kOn;
    };
    EXPECT_TRUE(clickAt({12 + 13, 5})) << "on its text";
    EXPECT_TRUE(clickAt({12 + 16, 5})) << "beside it";
    EXPECT_FALSE(clickAt(label.GetPositionInWindow() + VoPoint{5, 5}));
    box.SetFocus();
    for (const std::uint32_t key : {kVoKeyEnter, kVoKeySpace})
        for (const bool isRepeat : {false, true, true, true})
            desktop.PressKey(key, isRepeat);
    EXPECT_EQ(box.GetState(), VoCheckBoxState::kOff) << "once by either";
}

TEST_F(Buttons, BoxesKeepTheirStateAndGroupsOneOfThem) {
    Open("<w><left><checkbox id='two' default='1'/><checkbox id='three' threestate='1'/></left></w>");
    std::string states;
    for (int i = 0; i < 3; ++i) {
        Click(Box("three"));
        states += std::to_string(static_cast<int>(Box("three").GetState()));
    }
    EXPECT_EQ(states, "120");
    int variable = 2;
    Box("two").BindState(variable);
    Click(Box("two"));
    EXPECT_EQ(variable, 0) << "two states know no gray";
    Box("two").LoadState(Described("<s check='7'/>"));
    EXPECT_EQ(variable, 2);
    Box("two").LoadState(Described("<s/>"));
    EXPECT_EQ(variable, 1) << "the default";

    VoCheckBoxGroup group;
    group.Add(Box("two"));
    group.Add(Box("three"));
    Click(Box("three"));
    EXPECT_EQ(variable, 0);
    int changes = 0;
    Box("three").GetChangeEvent().Connect(*window, [&] { ++changes; });
    Click(Box("three"));
    EXPECT_EQ(Box("three").GetState(), VoCheckBoxState::kOn) << "one is always on";
    EXPECT_EQ(changes, 1);
    VoCheckBoxGroup other;
    other.Add(Box("two"));
    Box("two").SetState(VoCheckBoxState::kOn);
    Click(Box("three"));
    EXPECT_EQ(variable, 1) << "it has left the first group";
    window->Remove(Box("three"));
    EXPECT_EQ(group.GetSelected(), nullptr);
}
