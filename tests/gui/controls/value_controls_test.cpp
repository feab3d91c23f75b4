#include "data/values/value_enum.h"
#include "data/values/value_kinds.h"
#include "gui/controls/bar_meter.h"
#include "gui/controls/color_box.h"
#include "gui/controls/progress_bar.h"
#include "gui/controls/switcher.h"
#include "gui/controls/tracker.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

namespace {

/// A single control of 101 x 20 pixels. One pixel of a slider is one hundredth of its range.
class ValueControls : public GuiTest {
protected:
    template <class Control, class... Arguments>
    Control& ShowControl(Arguments&&... arguments) {
        Control& control = window->Add<Control>("control", std::forward<Arguments>(arguments)...);
        control.GetOptions().isAutoSized = control.GetOptions().autoDetectMinimalSize = false;
        control.SetSize({101, 20});
        control.GetChangeEvent().Connect(*window, [this] { ++changeCount; });
        window->Show();
        desktop.ProcessEvents();
        return control;
    }
    void Click(int x, VoClick button = VoClick::kLeft) { user.Click({x, 10}, 0, button); }

    std::unique_ptr<VoWindow> window = MakeWindow();
    int changeCount = 0;
};

std::shared_ptr<VoValueNumber<int>> CreateValue(int& variable) {
    return std::make_shared<VoValueNumber<int>>(VoValueSource<int>::FromVariable(variable), 0, 100);
}

} // namespace

TEST_F(ValueControls, SlidersAreUsedByMouseWheelAndKeys) {
    int number = 10;
    VoTracker& tracker = ShowControl<VoTracker>(CreateValue(number));
    Click(40);
    EXPECT_EQ(number, 40);
    EXPECT_EQ(tracker.GetDisplayText(), "40");
    EXPECT_EQ(changeCount, 1);
    Click(80, VoClick::kRight);
    EXPECT_EQ(number, 10) << "the right button restores the default";

    struct Step {
        const char* what;
        std::function<void()> act;
        int result;
    };
    const Step steps[] = {
        {"a notch up", [&] { desktop.TurnWheel(240); }, 12},
        {"less than a notch", [&] { desktop.TurnWheel(-100); }, 12},
        {"keys", [&] { user.Press(kVoKeyUp), user.Press(kVoKeyRight), user.Press(kVoKeyLeft); }, 13},
        {"the end", [&] { user.Press(kVoKeyEnd); }, 100},
        {"the start", [&] { user.Press(kVoKeyHome); }, 0},
        {"a fine drag up",
         [&] {
             desktop.PressButton(VoClick::kMiddle);
             desktop.MoveMouse({80, 5});
             desktop.ReleaseButton(VoClick::kMiddle);
         },
         5},
        {"a fine drag with Alt and the right button, which ends with its release",
         [&] {
             user.Drag({{80, 10}, {80, 5}}, kVoAltHeld, VoClick::kRight);
             desktop.MoveMouse({80, 0});
         },
         10},
        {"a drag beyond the end",
         [&] {
             desktop.PressButton(VoClick::kLeft);
             desktop.MoveMouse({500, 5});
             desktop.ReleaseButton(VoClick::kLeft);
         },
         100},
    };
    for (const Step& step : steps) {
        step.act();
        EXPECT_EQ(number, step.result) << step.what;
    }
    desktop.ProcessEvents();
    const int before = changeCount;
    user.Press(kVoKeyUp);
    EXPECT_EQ(changeCount, before) << "the value was already at its maximum";
}

TEST_F(ValueControls, SlidersEditRanges) {
    int low = 20, high = 60;
    VoTracker& tracker = ShowControl<VoTracker>(CreateValue(low), CreateValue(high));
    EXPECT_EQ(tracker.GetDisplayText(), "20 .. 60");
    Click(70, VoClick::kRight);
    EXPECT_EQ(high, 70);
    user.Press(kVoKeyUp, kVoControlHeld);
    EXPECT_EQ(high, 71);
    Click(90);
    EXPECT_EQ(low, 71) << "the ends are swapped";
    EXPECT_EQ(high, 90);
    Click(30);
    const VoControlDisplayState face = tracker.GetDisplayState();
    EXPECT_DOUBLE_EQ(face.markedStart, 0.3);
    EXPECT_DOUBLE_EQ(face.markedEnd, 0.9);

    VoXMLItem state("state");
    tracker.SaveState(state);
    low = high = 0;
    tracker.LoadState(state);
    EXPECT_EQ(low, 30);
    EXPECT_EQ(high, 90);
}

TEST_F(ValueControls, SlidersContinueWithTheOtherEndWhenADragPassesIt) {
    int low = 0, high = 0;
    VoTracker& tracker = ShowControl<VoTracker>(CreateValue(low), CreateValue(high));
    std::string reportedTexts;
    tracker.GetChangeEvent().Connect(*window,
                                     [&] { reportedTexts += " " + tracker.GetDisplayText().ToUTF8(); });
    const struct {
        VoClick button;
        std::uint8_t modifiers;
        std::initializer_list<VoPoint> points;
        const char* reportedTexts; ///< the texts after each change; the range is 20 .. 50 at first
    } cases[] = {
        {VoClick::kLeft, 0, {{20, 9}, {60, 9}, {80, 9}}, " 50 .. 60 50 .. 80"},
        {VoClick::kLeft, 0, {{20, 9}, {80, 9}, {30, 9}}, " 50 .. 80 30 .. 50"},
        {VoClick::kRight, 0, {{50, 9}, {10, 9}, {5, 9}}, " 10 .. 20 5 .. 20"},
        {VoClick::kLeft, kVoShiftHeld, {{60, 9}, {95, 9}, {99, 9}}, " 50 .. 55 50 .. 59"}, // drags its text
        {VoClick::kMiddle, 0, {{9, 9}, {9, -31}, {9, 9}}, " 50 .. 60 20 .. 50"},
    };
    for (const auto& [button, modifiers, points, expected] : cases) {
        low = 20, high = 50;
        tracker.Invalidate();
        reportedTexts.clear();
        user.Drag(points, modifiers, button);
        EXPECT_EQ(reportedTexts, expected);
    }
}

TEST_F(ValueControls, SlidersAcceptTypedText) {
    const DesktopActions typist(
        desktop, {[&] { user.Press(kVoKeyEnter); }, [&] { user.Type("-6 dB"), user.Press(kVoKeyEnter); }});
    double gain = 0.7;
    const auto value = std::make_shared<VoValueVolume>(VoValueSource<double>::FromVariable(gain));
    ShowControl<VoTracker>(value);
    user.Click({50, 10}, kVoShiftHeld);
    EXPECT_EQ(gain, 0.7) << "accepting the rounded text must not change the value";
    changeCount = 0;
    user.Click({50, 10}, kVoShiftHeld);
    EXPECT_NEAR(gain, 0.501, 0.001);
    EXPECT_EQ(changeCount, 1);
}

TEST_F(ValueControls, SlidersMoveByTheDraggedDistanceWithShift) {
    int low = 10, high = 60, dialogs = 0;
    const DesktopActions typist(desktop, {[&] { ++dialogs, user.Press(kVoKeyEscape); }});
    ShowControl<VoTracker>(CreateValue(low), CreateValue(high));
    const struct {
        const char* what;
        VoPoint to; ///< each drag starts at (80, 10)
        VoClick button;
        int low, high, dialogs;
    } cases[] = {
        {"the lower end moves by the dragged distance", {86, 10}, VoClick::kLeft, 16, 60, 0},
        {"the drag continues outside of the slider", {105, 10}, VoClick::kLeft, 41, 60, 0},
        {"the right button moves the upper end", {70, 10}, VoClick::kRight, 41, 50, 0},
        {"a drag without a distance isn't a click", {80, 16}, VoClick::kLeft, 41, 50, 0},
        {"a tap with a trembling finger opens the dialog", {85, 5}, VoClick::kLeft, 41, 50, 1},
    };
    for (const auto& [what, to, button, lowest, highest, opened] : cases) {
        user.Drag({{80, 10}, to, to}, kVoShiftHeld, button);
        EXPECT_EQ(low, lowest) << what;
        EXPECT_EQ(high, highest) << what;
        EXPECT_EQ(dialogs, opened) << what;
    }
}

TEST_F(ValueControls, SwitchersStepAndListTheirValues) {
    const DesktopActions chooser(desktop, {[&] { user.Press(kVoKeyEnd), user.Press(kVoKeyEnter); },
                                           [&] { user.Press(kVoKeyEscape); }});
    VoSwitcher& switcher = ShowControl<VoSwitcher>(std::make_shared<VoValueEnum<VoModalValue>>());
    EXPECT_EQ(switcher.GetDisplayText(), "none");
    user.Press(kVoKeyUp);
    desktop.TurnWheel(120);
    EXPECT_EQ(switcher.GetDisplayText(), "cancel");
    user.Press(kVoKeyDown);
    const VoControl& up = *switcher.Find("Up");
    EXPECT_EQ(up.GetRect().right, 100) << "the button is at the right edge";
    Click(up.GetPositionInWindow().x + 2);
    EXPECT_EQ(switcher.GetDisplayText(), "cancel");
    changeCount = 0;
    Click(5);
    EXPECT_EQ(switcher.GetDisplayText(), "no");
    EXPECT_EQ(changeCount, 1);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(switcher.GetDisplayText(), "no");
    EXPECT_EQ(changeCount, 1);
}

TEST_F(ValueControls, SwitchersRepaintWhenTheMouseEntersTheirButtons) {
    VoSwitcher& switcher = ShowControl<VoSwitcher>(std::make_shared<VoValueEnum<VoModalValue>>());
    desktop.MoveMouse({200, 200});
    desktop.TakePaintedRects(*window);
    for (const VoPoint place : {switcher.Find("Up")->GetPositionInWindow() + VoPoint{2, 2}, {200, 200}}) {
        desktop.MoveMouse(place);
        desktop.ProcessEvents();
        const std::vector<VoRect> painted = desktop.TakePaintedRects(*window);
        EXPECT_TRUE(std::ranges::count(painted, switcher.GetRect())) << place;
    }
}

TEST_F(ValueControls, SwitcherMenusStartWithTheCurrentValueSelected) {
    const auto value = std::make_shared<VoValueEnum<VoModalValue>>();
    VoSwitcher& switcher = ShowControl<VoSwitcher>(value);
    const VoPoint narrow = switcher.ComputeMinimalSize();
    value->SetByIndex(2);
    const DesktopActions person(desktop, {[&] { user.Press(kVoKeyEnter); }});
    user.Press(kVoKeyEnter);
    EXPECT_EQ(switcher.GetDisplayText(), "cancel");
    EXPECT_EQ(switcher.ComputeMinimalSize(), narrow) << "the size doesn't depend on the value";
    EXPECT_EQ(narrow.x, 6 * 8);
}

TEST_F(ValueControls, ControlsWithoutAValueIgnoreKeys) {
    window->LoadXmlAttributes(ParseDescription(
        "<w><tracker id='t' sizex='9' sizey='9'/><switcher id='s'><value type='nothing'/></switcher></w>"));
    window->Show();
    for (const char* name : {"t", "s"}) {
        window->Find(VoString::FromLiteral(name))->SetFocus();
        for (const std::uint32_t key : {kVoKeyUp, kVoKeyHome, kVoKeyEnter})
            user.Press(key);
    }
}

TEST_F(ValueControls, MetersLightTheSegmentsUpToTheirLevel) {
    double level = 0.5;
    VoBarMeter& meter = ShowControl<VoBarMeter>();
    meter.AddRange({.last = [&] { return level; }, .color = VoColor(0xffff0000)});
    const auto countLit = [&](double now) {
        level = now;
        meter.Repaint();
        const VoBitmap picture = desktop.TakeScreenshot({0, 10, 100, 10});
        int lit = 0;
        for (int x = 0; x <= 100; ++x)
            lit += picture.GetPixel(x, 0).green < 100;
        return lit;
    };
    EXPECT_EQ(countLit(0.5), 26) << "every second pixel, including both ends";
    EXPECT_EQ(countLit(0), 0);
    EXPECT_EQ(countLit(7), 51);
    EXPECT_EQ(countLit(std::nan("")), 0);
    EXPECT_EQ(countLit(-std::numeric_limits<double>::infinity()), 0);
    meter.SetScale(0.5, 0.5);
    EXPECT_EQ(countLit(1), 0) << "the scale is empty";
}

TEST_F(ValueControls, ProgressBarsDisplayWholePercentages) {
    VoProgressBar& bar = ShowControl<VoProgressBar>();
    const std::pair<double, const char*> cases[] = {{49.5, "50%"}, {49.4, "49%"}, {150, "150%"}};
    for (const auto& [value, text] : cases) {
        bar.SetValue(value);
        EXPECT_EQ(bar.GetDisplayText().ToUTF8(), text);
    }
    EXPECT_EQ(VoProgressBar(window.get(), "", 3, 3).GetFraction(), 1);
}
