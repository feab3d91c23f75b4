/*
 * Checks a control that shows one value or a range of two by reading back its text and marked
 * positions. The window of the fixture holds the control, while the tests keep shared pointers to
 * the values and so see what the control writes into them. Values arrive through the constructor,
 * a saved state or an XML description, and a control without any value must work too.
 */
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

TEST_F(ValueControl, SortsTheEndsOfARange) {
    const auto value = MakeNumber(50), maximum = MakeNumber(20);
    // Passing 50 before 20 makes the control exchange the numbers inside the two shared objects,
    // so value itself reads 20 afterwards.
    const VoControlValue& control = window->Add<VoControlValue>("range", value, maximum);
    EXPECT_EQ(value->GetValue(), 20);
    EXPECT_EQ(maximum->GetValue(), 50);
    EXPECT_EQ(control.GetDisplayText(), "20 .. 50");
    EXPECT_EQ(control.GetDisplayState().markedStart, 0.2);
    EXPECT_EQ(control.GetDisplayState().markedEnd, 0.5);
}

TEST_F(ValueControl, ReportsTheZeroPositionOfBipolarValues) {
    const VoControlValue& pan =
        window->Add<VoControlValue>("pan", std::make_shared<VoValuePan>(0.5, -1.0, 3.0));
    // On the range -1 to 3, the value 0.5 lies at (0.5 + 1) / 4 = 0.375 and zero at (0 + 1) / 4 =
    // 0.25.
    EXPECT_EQ(pan.GetDisplayState().markedStart, 0.0);
    EXPECT_EQ(pan.GetDisplayState().markedEnd, 0.375);
    EXPECT_EQ(pan.GetDisplayState().zeroPosition, 0.25);
    EXPECT_FALSE(window->Add<VoControlValue>("number", MakeNumber(3)).GetDisplayState().zeroPosition);
}

TEST_F(ValueControl, SavesAndLoadsBothEnds) {
    const auto value = MakeNumber(20), maximum = MakeNumber(50);
    VoControlValue& control = window->Add<VoControlValue>("range", value, maximum);
    VoXMLItem state;
    EXPECT_TRUE(control.SaveState(state));
    value->SetValue(1);
    maximum->SetValue(2);

    VoString loadedText;
    // Appending reveals a repeated call, and the text shows whether both ends were loaded before
    // the callback ran.
    control.GetStateLoadedCallback().Connect(*window, [&] { loadedText.Append(control.GetDisplayText()); });
    control.LoadState(state);
    EXPECT_EQ(maximum->GetValue(), 50);
    EXPECT_EQ(loadedText, "20 .. 50");

    // Older versions saved the lower end twice.
    control.LoadState(ParseDescription("<a value='7'><MaxValue value='7'/></a>"));
    EXPECT_EQ(control.GetDisplayText(), "7 .. 7");
}

TEST_F(ValueControl, ReadsItsValuesFromADescription) {
    VoControlValue& control = window->Add<VoControlValue>();
    control.LoadXmlAttributes(ParseDescription("<a/>"));
    EXPECT_EQ(control.GetDisplayText(), "");
    control.LoadXmlAttributes(
        ParseDescription("<a><value type='int' value='30'/><maxvalue type='int' value='90'/></a>"));
    EXPECT_EQ(control.GetDisplayText(), "30 .. 90");
    // An unknown type must also drop the earlier 30 .. 90 instead of leaving it displayed.
    control.LoadXmlAttributes(ParseDescription("<a><value type='unknown'/></a>"));
    EXPECT_EQ(control.GetDisplayText(), "");
    EXPECT_EQ(control.GetDisplayState().markedEnd, 0.0);
    window->Show();
    VoXMLItem state;
    // Saving and loading without a value has to run through, although no result is compared.
    control.SaveState(state);
    control.LoadState(state);
}
