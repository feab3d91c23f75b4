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

/// One control of 101 x 20 pixels, so that each pixel of a tracker is a hundredth.
class ValueControls : public GuiTest {
protected:
    template <class Control, class... Arguments>
    Control& Open(Arguments&&... arguments) {
        Control& control = window->Add<Control>("control", std::forward<Arguments>(arguments)...);
        control.Options().isAutoSized = control.Options().autoDetectMinimalSize = false;
        control.SetSize({101, 20});
        control.GetChangeEvent().Connect(*window, [this] { ++changes; });
        window->Show();
        desktop.Settle();
        return control;
    }
    void Click(int x, VoClick button = VoClick::kLeft) { hands.Click({x, 10}, 0, button); }

    std::unique_ptr<VoWindow> window = MakeWindow();
    int changes = 0;
};

std::shared_ptr<VoValueNumber<int>> Number(int& variable) {
    return std::make_shared<VoValueNumber<int>>(VoValueSource<int>::To(variable), 0, 100);
}

} // namespace

TEST_F(ValueControls, TrackersFollowMouseWheelAndKeys) {
    int number = 10;
    VoTracker& tracker = Open<VoTracker>(Number(number));
    Click(40);
    EXPECT_EQ(number, 40);
    EXPECT_EQ(tracker.GetShownText(), "40");
    EXPECT_EQ(changes, 1);
    Click(80, VoClick::kRight);
    EXPECT_EQ(number, 10) << "back to its default";

    struct Step {
        const char* what;
        std::function<void()> act;
        int result;
    };
    const Step steps[] = {
        {"a notch up", [&] { desktop.TurnWheel(240); }, 12},
        {"less than a notch", [&] { desktop.TurnWheel(-100); }, 12},
        {"keys", [&] { hands.Press(kVoKeyUp), hands.Press(kVoKeyRight), hands.Press(kVoKeyLeft); }, 13},
        {"the end", [&] { hands.Press(kVoKeyEnd); }, 100},
        {"the start", [&] { hands.Press(kVoKeyHome); }, 0},
        {"a fine drag up",
         [&] {
             desktop.PressButton(VoClick::kMiddle);
             desktop.MoveMouse({80, 5});
             desktop.ReleaseButton(VoClick::kMiddle);
         },
         5},
        {"one by Alt and the right button, until that is let go",
         [&] {
             hands.Drag({{80, 10}, {80, 5}}, kVoAltHeld, VoClick::kRight);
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
    desktop.Settle();
    const int before = changes;
    hands.Press(kVoKeyUp);
    EXPECT_EQ(changes, before) << "nothing more to gain";
}

TEST_F(ValueControls, TrackersEditRanges) {
    int low = 20, high = 60;
    VoTracker& tracker = Open<VoTracker>(Number(low), Number(high));
    EXPECT_EQ(tracker.GetShownText(), "20 .. 60");
    Click(70, VoClick::kRight);
    EXPECT_EQ(high, 70);
    hands.Press(kVoKeyUp, kVoControlHeld);
    EXPECT_EQ(high, 71);
    Click(90);
    EXPECT_EQ(low, 71) << "the ends change places";
    EXPECT_EQ(high, 90);
    Click(30);
    const VoControlFace face = tracker.GetFace();
    EXPECT_DOUBLE_EQ(face.first, 0.3);
    EXPECT_DOUBLE_EQ(face.last, 0.9);

    VoXMLItem state("state");
    tracker.SaveState(state);
    low = high = 0;
    tracker.LoadState(state);
    EXPECT_EQ(low, 30);
    EXPECT_EQ(high, 90);
}

TEST_F(ValueControls, TrackersGoOnWithTheEndThatTheyPass) {
    int low = 0, high = 0;
    VoTracker& tracker = Open<VoTracker>(Number(low), Number(high));
    std::string told;
    tracker.GetChangeEvent().Connect(*window, [&] { told += " " + tracker.GetShownText().ToUTF8(); });
    const struct {
        VoClick button;
        std::uint8_t held;
        std::initializer_list<VoPoint> way;
        const char* told; ///< from 20 .. 50
    } cases[] = {
        {VoClick::kLeft, 0, {{20, 9}, {60, 9}, {80, 9}}, " 50 .. 60 50 .. 80"},
        {VoClick::kLeft, 0, {{20, 9}, {80, 9}, {30, 9}}, " 50 .. 80 30 .. 50"},
        {VoClick::kRight, 0, {{50, 9}, {10, 9}, {5, 9}}, " 10 .. 20 5 .. 20"},
        {VoClick::kLeft, kVoShiftHeld, {{60, 9}, {95, 9}, {99, 9}}, " 50 .. 55 50 .. 59"}, // by its number
        {VoClick::kMiddle, 0, {{9, 9}, {9, -31}, {9, 9}}, " 50 .. 60 20 .. 50"},
    };
    for (const auto& [button, held, way, expected] : cases) {
        low = 20, high = 50;
        tracker.Invalidate();
        told.clear();
        hands.Drag(way, held, button);
        EXPECT_EQ(told, expected);
    }
}

TEST_F(ValueControls, TrackersTakeTypedTexts) {
    const DesktopActions typist(
        desktop, {[&] { hands.Press(kVoKeyEnter); }, [&] { hands.Type("-6 dB"), hands.Press(kVoKeyEnter); }});
    double gain = 0.7;
    const auto value = std::make_shared<VoValueVolume>(VoValueSource<double>::To(gain));
    Open<VoTracker>(value);
    hands.Click({50, 10}, kVoShiftHeld);
    EXPECT_EQ(gain, 0.7) << "what is shown is rounded, but accepting it changes nothing";
    changes = 0;
    hands.Click({50, 10}, kVoShiftHeld);
    EXPECT_NEAR(gain, 0.501, 0.001);
    EXPECT_EQ(changes, 1);
}

TEST_F(ValueControls, TrackersArePulledByTheirNumber) {
    int low = 10, high = 60, dialogs = 0;
    const DesktopActions typist(desktop, {[&] { ++dialogs, hands.Press(kVoKeyEscape); }});
    Open<VoTracker>(Number(low), Number(high));
    const struct {
        const char* what;
        VoPoint to; ///< from 80, 10
        VoClick button;
        int low, high, dialogs;
    } cases[] = {
        {"as far as the hand", {85, 10}, VoClick::kLeft, 15, 60, 0},
        {"from where it stands, also outside", {105, 10}, VoClick::kLeft, 40, 60, 0},
        {"the other end", {70, 10}, VoClick::kRight, 40, 50, 0},
        {"away and back is no click", {80, 14}, VoClick::kLeft, 40, 50, 0},
        {"a click", {83, 7}, VoClick::kLeft, 40, 50, 1},
    };
    for (const auto& [what, to, button, lowest, highest, opened] : cases) {
        hands.Drag({{80, 10}, to, to}, kVoShiftHeld, button);
        EXPECT_EQ(low, lowest) << what;
        EXPECT_EQ(high, highest) << what;
        EXPECT_EQ(dialogs, opened) << what;
    }
}

TEST_F(ValueControls, SwitchersStepAndListTheirValues) {
    const DesktopActions chooser(desktop, {[&] { hands.Press(kVoKeyEnd), hands.Press(kVoKeyEnter); },
                                           [&] { hands.Press(kVoKeyEscape); }});
    VoSwitcher& switcher = Open<VoSwitcher>(std::make_shared<VoValueEnum<VoModalValue>>());
    EXPECT_EQ(switcher.GetShownText(), "none");
    hands.Press(kVoKeyUp);
    desktop.TurnWheel(120);
    EXPECT_EQ(switcher.GetShownText(), "cancel");
    hands.Press(kVoKeyDown);
    const VoControl& up = *switcher.Find("Up");
    EXPECT_EQ(up.GetRect().right, 100) << "at the outer end";
    Click(up.GetPositionInWindow().x + 2);
    EXPECT_EQ(switcher.GetShownText(), "cancel");
    changes = 0;
    Click(5);
    EXPECT_EQ(switcher.GetShownText(), "no");
    EXPECT_EQ(changes, 1);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(switcher.GetShownText(), "no");
    EXPECT_EQ(changes, 1);
}

TEST_F(ValueControls, SwitchersLookHoveredWhicheverWayTheMouseCame) {
    VoSwitcher& switcher = Open<VoSwitcher>(std::make_shared<VoValueEnum<VoModalValue>>());
    desktop.MoveMouse({200, 200});
    desktop.TakeChanges(*window);
    for (const VoPoint place : {switcher.Find("Up")->GetPositionInWindow() + VoPoint{2, 2}, {200, 200}}) {
        desktop.MoveMouse(place);
        desktop.Settle();
        const std::vector<VoRect> painted = desktop.TakeChanges(*window);
        EXPECT_TRUE(std::ranges::count(painted, switcher.GetRect())) << place;
    }
}

TEST_F(ValueControls, SwitchersOfferTheirValueFirst) {
    const auto value = std::make_shared<VoValueEnum<VoModalValue>>();
    VoSwitcher& switcher = Open<VoSwitcher>(value);
    const VoPoint narrow = switcher.ComputeMinimalSize();
    value->SetByIndex(2);
    const DesktopActions person(desktop, {[&] { hands.Press(kVoKeyEnter); }});
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(switcher.GetShownText(), "cancel");
    EXPECT_EQ(switcher.ComputeMinimalSize(), narrow) << "whatever it shows";
    EXPECT_EQ(narrow.x, 6 * 8);
}

TEST_F(ValueControls, WithoutAValueNothingHappens) {
    window->LoadXmlAttributes(
        Described("<w><tracker id='t'/><switcher id='s'><value type='nothing'/></switcher></w>"));
    window->Show();
    for (const char* name : {"t", "s"}) {
        window->Find(VoString::FromLiteral(name))->SetFocus();
        for (const std::uint32_t key : {kVoKeyUp, kVoKeyHome, kVoKeyEnter})
            hands.Press(key);
    }
}

TEST_F(ValueControls, MetersLightSegmentsBetweenTheirLevels) {
    double level = 0.5;
    VoBarMeter& meter = Open<VoBarMeter>();
    meter.AddRange({.last = [&] { return level; }, .color = VoColor(0xffff0000)});
    const auto countLit = [&](double now) {
        level = now;
        meter.Repaint();
        const VoBitmap picture = desktop.TakePicture({0, 10, 100, 10});
        int lit = 0;
        for (int x = 0; x <= 100; ++x)
            lit += picture.GetPixel(x, 0).green < 100;
        return lit;
    };
    EXPECT_EQ(countLit(0.5), 26) << "every second pixel, both ends included";
    EXPECT_EQ(countLit(0), 0);
    EXPECT_EQ(countLit(7), 51);
    EXPECT_EQ(countLit(std::nan("")), 0);
    EXPECT_EQ(countLit(-std::numeric_limits<double>::infinity()), 0);
    meter.SetScale(0.5, 0.5);
    EXPECT_EQ(countLit(1), 0) << "a scale without an extent";
}

TEST_F(ValueControls, ProgressIsCountedInWholePercents) {
    VoProgressBar& bar = Open<VoProgressBar>();
    const std::pair<double, const char*> cases[] = {{49.5, "50%"}, {49.4, "49%"}, {150, "150%"}};
    for (const auto& [value, text] : cases) {
        bar.SetValue(value);
        EXPECT_EQ(bar.GetShownText().ToUTF8(), text);
    }
    EXPECT_EQ(VoProgressBar(window.get(), "", 3, 3).GetFraction(), 1);
}
