#include "gui/control/value_control.h"

#include "data/values/value_kinds.h"
#include "support/gui_test.h"

namespace {

class ValueControl : public GuiTest {
protected:
    std::unique_ptr<VoWindow> window = MakeWindow();
};

std::shared_ptr<VoValueNumber<int>> MakeNumber(int number) {
    return std::make_shared<VoValueNumber<int>>(number);
}

} // namespace

TEST_F(ValueControl, KeepsTheEndsOfARangeInOrder) {
    const auto value = MakeNumber(50), maximum = MakeNumber(20);
    const VoControlValue& control = window->Add<VoControlValue>("range", value, maximum);
    EXPECT_EQ(value->GetValue(), 20);
    EXPECT_EQ(maximum->GetValue(), 50);
    EXPECT_EQ(control.GetShownText(), "20 .. 50");
    EXPECT_EQ(control.GetFace().first, 0.2);
    EXPECT_EQ(control.GetFace().last, 0.5);
}

TEST_F(ValueControl, ShowsItsStyleWhereValuesBecomePositive) {
    const VoControlValue& pan =
        window->Add<VoControlValue>("pan", std::make_shared<VoValuePan>(0.5, -1.0, 3.0));
    EXPECT_EQ(pan.GetFace().first, 0.0);
    EXPECT_EQ(pan.GetFace().last, 0.375);
    EXPECT_EQ(pan.GetFace().zero, 0.25);
    EXPECT_FALSE(window->Add<VoControlValue>("number", MakeNumber(3)).GetFace().zero);
}

TEST_F(ValueControl, SavesAndLoadsBothEnds) {
    const auto value = MakeNumber(20), maximum = MakeNumber(50);
    VoControlValue& control = window->Add<VoControlValue>("range", value, maximum);
    VoXMLItem state;
    EXPECT_TRUE(control.SaveState(state));
    value->SetValue(1);
    maximum->SetValue(2);

    VoString heard;
    control.GetLoadCallback().Connect(*window, [&] { heard.Append(control.GetShownText()); });
    control.LoadState(state);
    EXPECT_EQ(maximum->GetValue(), 50);
    EXPECT_EQ(heard, "20 .. 50");

    // Older states hold the lower end twice.
    control.LoadState(Described("<a value='7'><MaxValue value='7'/></a>"));
    EXPECT_EQ(control.GetShownText(), "7 .. 7");
}

TEST_F(ValueControl, ReadsItsValuesFromADescription) {
    VoControlValue& control = window->Add<VoControlValue>();
    control.LoadXmlAttributes(Described("<a/>"));
    EXPECT_EQ(control.GetShownText(), "");
    control.LoadXmlAttributes(
        Described("<a><value type='int' value='30'/><maxvalue type='int' value='90'/></a>"));
    EXPECT_EQ(control.GetShownText(), "30 .. 90");
    control.LoadXmlAttributes(Described("<a><value type='unknown'/></a>"));
    EXPECT_EQ(control.GetShownText(), "");
    EXPECT_EQ(control.GetFace().last, 0.0);
    window->Show();
    VoXMLItem state;
    control.SaveState(state);
    control.LoadState(state);
}
