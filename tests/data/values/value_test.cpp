/*
 * Checks values that combine a number or an enumerator with a range, steps, a name and a text
 * form. Elements made by a helper are passed to Configure, which sets up the value, or to Load,
 * which only replaces its content. The tests keep apart the ways to change a value: typed texts,
 * steps and positions stay within the range, while loaded and stored texts may lie outside it.
 * Later tests cover kinds with their own unit, scale or grid, enumerations, and values with a
 * custom text function.
 */
#include "data/values/value_enum.h"
#include "data/values/value_kinds.h"
#include "graphics/icons.h"
#include "gui/control/enumerations.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

/// Creates an element with attributes: `MakeElement({{"vomin", "5"}})`.
VoXMLItem MakeElement(std::initializer_list<std::pair<VoString, VoString>> attributes) {
    VoXMLItem item("value");
    for (const auto& [name, text] : attributes)
        item.SetAttribute(name, text);
    return item;
}

std::string GetContentText(const VoContentDataRef& content) {
    return content->GetText().ToUTF8();
}

std::string GetSavedText(const VoValue& value) {
    // The text is expected in "value", because none of the values passed to this function has been
    // given an "id".
    VoXMLItem item;
    value.Save(item);
    return item.GetAttribute("value").ToUTF8();
}

} // namespace

TEST(Value, ClampsItsBoundVariable) {
    // The constructor writes the clamped number back to the variable and then takes the default
    // from it. A value with its own storage clamps the number too, but keeps 150 as its default.
    double volume = 150.0;
    const VoValueNumber<double> bound(VoValueSource<double>::FromVariable(volume));
    EXPECT_EQ(volume, 100.0);
    EXPECT_EQ(bound.defaultValue, 100.0);
    const VoValueNumber<double> own(150.0);
    EXPECT_EQ(own.GetValue(), 100.0);
    EXPECT_EQ(own.defaultValue, 150.0);
}

TEST(Value, DerivesItsStepsFromTheRange) {
    // The small step is a thousandth of the range, here 1 / 1000, and the large step is ten times
    // as big.
    const VoValueNumber<double> real(0.0, 0.0, 1.0);
    EXPECT_EQ(real.smallStep, 0.001);
    EXPECT_EQ(real.largeStep, 0.01);
    // A thousandth of the range from 0 to 100 would be 0.1, so whole numbers use a step of at
    // least 1.
    const VoValueNumber<int> integer;
    EXPECT_EQ(integer.smallStep, 1);
    EXPECT_EQ(integer.largeStep, 10);
    // An empty range would give a step of 0.
    EXPECT_EQ(VoValueNumber<double>(5.0, 5.0, 5.0).smallStep, 1.0);
}

TEST(Value, ReadsItsDescription) {
    VoValueNumber<double> value;
    // Without a "default" attribute, "value" also sets the default. The second call below gives
    // both, and they stay separate.
    value.Configure(MakeElement(
        {{"id", "gain"}, {"vomin", "-20"}, {"value", "0.5"}, {"inc", "5"}, {"format", "{0;.1} dB"}}));
    EXPECT_EQ(value.GetName(), "gain");
    EXPECT_EQ(value.minimum, -20.0);
    EXPECT_EQ(value.defaultValue, 0.5);
    EXPECT_EQ(value.smallStep, 5.0);
    EXPECT_EQ(value.largeStep, 5.0); // never smaller than the small step
    EXPECT_EQ(value.GetDisplayText(), "0.5 dB");
    value.Configure(MakeElement({{"value", "3"}, {"default", "2"}, {"maxinc", "1"}}));
    EXPECT_EQ(value.GetValue(), 3.0);
    EXPECT_EQ(value.defaultValue, 2.0);
    EXPECT_EQ(value.largeStep, 1.0);
    // The name is later used as an attribute name, where a blank would make the document
    // unreadable.
    value.Configure(MakeElement({{"id", "the gain"}}));
    EXPECT_EQ(value.GetName(), "the_gain") << "documents with other attributes can't be read";
}

TEST(Value, IsSavedAndLoadedUnchanged) {
    VoValueNumber<double> value(0.5, 0.0, 1.0);
    EXPECT_EQ(GetSavedText(value), "0.5000");
    value.Load(MakeElement({{"value", "7.25 extra"}}));
    EXPECT_EQ(value.GetValue(), 7.25); // loading doesn't clamp
    EXPECT_EQ(GetSavedText(value), "7.2500");
    // An empty attribute leaves the value alone, unlike a missing one.
    value.Load(MakeElement({{"value", ""}}));
    EXPECT_EQ(value.GetValue(), 7.25);
    value.Load(MakeElement({}));
    EXPECT_EQ(value.GetValue(), 0.5); // a missing attribute resets the value
    VoValueNumber<std::int64_t> whole;
    // The number doesn't fit into 32 bits, and SetText doesn't limit it to the default range.
    whole.SetText("-9000000000");
    EXPECT_EQ(GetSavedText(whole), "-9000000000");
}

TEST(Value, ParsesTypedTexts) {
    // Each case starts at 7, so an expected 7 means that the text was not accepted. Units are
    // converted to the one in the format ("1.5 s" becomes 1500 ms), fractions are rounded, and
    // blanks between digits are skipped. The text around the placeholder may be missing or differ
    // in case and blanks, as in "q5".
    const struct {
        const char* format;
        const char* typed;
        std::int64_t value;
    } cases[] = {
        {"{0} ms", "44 ms", 44},
        {"{0} ms", "1.5 s", 1500},
        {"{0} ms", "", 7}, // no number: the value stays the same
        {"{0} ms", "soon", 7},
        {"{0}", "+9", 9},
        {"{0}", " 9 ", 9},
        {"{0}", "8.6", 9},
        {"{0}", "9 apples", 9},
        {"Q = {0}", "Q = 5", 5},
        {"Q = {0}", "q5", 5},
        {"Q = {0}", "5", 5},
        {"{0} : 1", "4 : 1", 4},
        {"{0} : 1", "4:1", 4},
        {"{0} ms", "60 100 ms", 60100},
        {"{0x;04}", "00ff", 255},
        {"{0x;04}", "12 34", 0x1234},
        {"{0x;04}", "-x", 7},
        {"{0}", "-3000000000", -3000000000},
        {"{0}", "9007199254740993", 9007199254740993}, // more digits than a double can store
        {"{0}", "1e99", std::numeric_limits<std::int64_t>::max()},
        {"{0}", "-inf", std::numeric_limits<std::int64_t>::min()},
    };
    for (const auto& [format, typed, expected] : cases) {
        // The full range of the type is used, so that only the limits of the type itself can
        // change a number.
        VoValueNumber<std::int64_t> value(7, std::numeric_limits<std::int64_t>::min(),
                                          std::numeric_limits<std::int64_t>::max());
        value.format = VoString::FromLiteral(format);
        // The result tells whether the value has changed.
        EXPECT_EQ(value.SetDisplayText(VoString::FromLiteral(typed)), expected != 7) << typed;
        EXPECT_EQ(value.GetValue(), expected) << typed;
    }
    // Numbers above the range are clamped.
    VoValueNumber<int> integer;
    EXPECT_TRUE(integer.SetDisplayText("3000000000"));
    EXPECT_EQ(integer.GetValue(), 100);
    // Loading ignores the range up to 100, so just the limit of the type applies.
    integer.Load(MakeElement({{"value", "3000000000"}}));
    EXPECT_EQ(integer.GetValue(), std::numeric_limits<int>::max());
}

TEST(Value, StepsWithinItsRange) {
    VoValueNumber<double> value(0.0, 0.0, 1.0);
    value.smallStep = 0.01;
    value.largeStep = 0.05;
    EXPECT_TRUE(value.Step(2));
    EXPECT_DOUBLE_EQ(value.GetValue(), 0.02);
    // One step doubled three times makes 8 steps of 0.01. The limit leaves 0.05, and 0.02 + 0.05
    // is 0.07.
    EXPECT_TRUE(value.StepAccelerated(1, 3)); // 0.08 is limited to the large step
    EXPECT_DOUBLE_EQ(value.GetValue(), 0.07);
    // The step would lead to -0.43 and stops at 0. This still counts as a change, but the next
    // step has nowhere to go and returns false.
    EXPECT_TRUE(value.Step(-50));
    EXPECT_FALSE(value.Step(-1));

    // Steps beyond the largest number of the type don't overflow.
    VoValueNumber<std::int32_t> integer(0, 0, std::numeric_limits<std::int32_t>::max());
    integer.SetValue(std::numeric_limits<std::int32_t>::max());
    EXPECT_FALSE(integer.Step(1));
    VoValueNumber<std::int64_t> large(0, 0, std::numeric_limits<std::int64_t>::max());
    // Only 1 is left up to the limit, so adding 1000 first and clamping afterwards would overflow.
    large.SetValue(std::numeric_limits<std::int64_t>::max() - 1);
    EXPECT_TRUE(large.Step(1000));
    EXPECT_EQ(large.GetValue(), std::numeric_limits<std::int64_t>::max());
    VoValueNumber<std::int16_t> small(0, -32768, 32767);
    // The count itself doesn't fit into the type of the value. Cut to 16 bits, it would be -16960.
    EXPECT_TRUE(small.Step(-1000000));
    EXPECT_EQ(small.GetValue(), -32768);
}

TEST(Value, HasAPositionBetween0And1) {
    VoValueNumber<int> value(0, -10, 10);
    // 0.74 of the range of 20 is 14.8, which gives 4.8 and is rounded to 5. The position is then
    // 15 / 20.
    EXPECT_TRUE(value.SetNormalized(0.74));
    EXPECT_EQ(value.GetValue(), 5);
    EXPECT_EQ(value.GetNormalized(), 0.75);
    EXPECT_EQ(GetContentText(value.GetContentAtPosition(0.25)), "-5");
    // SetText may leave the range, but the position stays between 0 and 1.
    value.SetText("50");
    EXPECT_EQ(value.GetNormalized(), 1.0);
    // An empty range has no width to divide by, so the position is 0.
    EXPECT_EQ(VoValueNumber<int>(3, 3, 3).GetNormalized(), 0.0);
}

TEST(Value, OffersTheWholeNumbersOfItsRange) {
    // The items are 1, 2 and 3, the whole numbers between the limits. Index 1 is therefore 2, and
    // a range from 0.5 to 0.9 has no items.
    VoValueNumber<double> value(1.0, 0.5, 3.7);
    EXPECT_EQ(value.GetCount(), 3);
    EXPECT_EQ(GetContentText(value.GetItemContent(2)), "3.0000");
    EXPECT_TRUE(value.SetByIndex(1));
    EXPECT_EQ(value.GetValue(), 2.0);
    EXPECT_EQ(VoValueNumber<double>(0.5, 0.5, 0.9).GetCount(), 0);
}

TEST(ValueKinds, ShowAndReadTheirUnits) {
    // The value is passed by reference to its base class, so the conversions of the actual kind
    // are used and the changes stay for the next call.
    const auto check = [](VoValueNumber<double>& value, const char* typed, double expected,
                          const char* shown) {
        value.SetDisplayText(VoString::FromNarrow(typed));
        EXPECT_NEAR(value.GetValue(), expected, 1e-12) << typed;
        EXPECT_EQ(value.GetDisplayText().ToUTF8(), shown);
    };
    VoValuePercents percents;
    check(percents, "29", 0.29, "29%");
    VoValueVolume volume;
    check(volume, "-20 dB", 0.1, "-20.0 dB");
    check(volume, "silence", 0.0, "silence");
    // +3 dB is a factor of about 1.41, which is limited to the maximum of 1.
    check(volume, "+3 dB", 1.0, "0.00 dB");
    VoValuePan pan;
    check(pan, "50% left", -0.5, "50% left");
    VoValueTimeMS time;
    check(time, "12.5", 0.0125, "13 ms");
    EXPECT_EQ(GetContentText(time.GetContentAtPosition(0.5)), "500 ms");
    VoValuePitch pitch;
    check(pitch, "+1.50", 1.5, "+1.50");
    // This kind stores the logarithm: 3.0 stands for 1000 Hz, and "15.0 kHz" is stored as about
    // 4.176.
    VoValueFrequencyLog logarithm(3.0, std::log10(20.0), std::log10(20000.0));
    check(logarithm, "15.0 kHz", std::log10(15000.0), "15.0kHz");
    EXPECT_FALSE(logarithm.SetDisplayText("-5"));
    EXPECT_FALSE(logarithm.SetDisplayText("0"));
}

TEST(ValueKinds, PercentsCountUpOneByOne) {
    VoValuePercents value;
    for (int i = 1; i <= 100; ++i) {
        // The value is a sum of many additions, whose rounding errors must not make a text repeat
        // or skip a percent.
        value.Step(1);
        EXPECT_EQ(value.GetDisplayText(), VoString::FromInt64(i) + "%");
    }
}

TEST(ValueKinds, FrequenciesHaveALogarithmicPosition) {
    // The range from 20 to 20000 Hz covers three powers of ten. 200 Hz is one of them above the
    // minimum, and two thirds of the way are 20 * 100 = 2000 Hz.
    VoValueFrequency value(200.0);
    EXPECT_NEAR(value.GetNormalized(), 1.0 / 3.0, 1e-12);
    value.SetNormalized(2.0 / 3.0);
    EXPECT_NEAR(value.GetValue(), 2000.0, 1e-9);
    value.SetText("0"); // outside the range
    EXPECT_EQ(value.GetNormalized(), 0.0);
    // Zero has no logarithm, so the scale must not calculate with this minimum directly.
    value.minimum = 0.0;
    value.SetNormalized(0.0);
    EXPECT_TRUE(std::isfinite(value.GetValue()));
}

TEST(ValueKinds, AreRoundedToTheirGrid) {
    VoValueStepDouble value;
    value.Configure(MakeElement({{"step", "0.25"}}));
    value.SetDisplayText("0.3");
    EXPECT_EQ(value.GetValue(), 0.25);
    // 0.375 is exactly between two grid points and goes to the upper one.
    value.SetDisplayText("0.375");
    EXPECT_EQ(value.GetValue(), 0.5);
    // A step of 0 turns the grid off; dividing by it would not give a number.
    value.Configure(MakeElement({{"step", "0"}}));
    value.SetDisplayText("0.3");
    EXPECT_EQ(value.GetValue(), 0.3);
}

TEST(ValueKinds, SquareScaleGivesSmallValuesMoreSpace) {
    // The value is the square of the position times the maximum: 0.5 * 0.5 * 10 = 2.5. In the
    // other direction, the root of 8.1 / 10 is 0.9. The unit still comes from the wrapped kind.
    VoValueScaleSqr<VoValueTimeMS> value(0.1, 0.0, 10.0);
    value.SetNormalized(0.5);
    EXPECT_EQ(value.GetValue(), 2.5);
    value.SetValue(8.1);
    EXPECT_DOUBLE_EQ(value.GetNormalized(), 0.9);
    EXPECT_EQ(value.GetDisplayText(), "8100 ms");
}

TEST(ValueEnum, IsShownAndStoredByName) {
    VoValueEnum<VoStdFont> value;
    // The name is found whatever its case, and saving writes the spelling of the table.
    value.Configure(MakeElement({{"value", "Bold"}}));
    EXPECT_EQ(value.GetEnumValue(), VoStdFont::kBold);
    EXPECT_EQ(value.defaultValue, 1);
    EXPECT_EQ(GetSavedText(value), "bold");
    EXPECT_EQ(GetContentText(value.GetItemContent(3)), "small");
    EXPECT_EQ(value.GetCount(), 7);
    // An unknown name loads as kNormal, while a missing attribute brings back the default, kBold.
    // A typed unknown name changes nothing.
    value.Load(MakeElement({{"value", "gothic"}}));
    EXPECT_EQ(value.GetEnumValue(), VoStdFont::kNormal);
    value.Load(MakeElement({}));
    EXPECT_EQ(value.GetEnumValue(), VoStdFont::kBold);
    EXPECT_TRUE(value.SetDisplayText("italic"));
    EXPECT_EQ(value.GetDisplayText(), "italic");
    EXPECT_FALSE(value.SetDisplayText("gothic"));
}

TEST(ValueEnum, IsClampedToItsNames) {
    EXPECT_EQ(VoValueEnum<VoStdIcon>(60).GetEnumValue(), VoStdIcon::kPhone);
    // Unlike the default of a number, the default of an enumeration is clamped too.
    EXPECT_EQ(VoValueEnum<VoStdIcon>(-3).defaultValue, 0);
    VoValueEnum<VoCaptionType> caption(2);
    EXPECT_TRUE(caption.StepAccelerated(5, 4));
    EXPECT_EQ(caption.GetEnumValue(), VoCaptionType::kLarge);
    VoValueEnum<VoCheckBoxState> state(1);
    // The indexes run from 0 to 2. A position of 0.74 is 1.48 and rounds to the current 1, so
    // nothing changes; 0.76 is 1.52 and gives 2.
    EXPECT_EQ(state.GetNormalized(), 0.5);
    EXPECT_FALSE(state.SetNormalized(0.74));
    EXPECT_TRUE(state.SetNormalized(0.76));
    EXPECT_EQ(GetContentText(state.GetContentAtPosition(0.0)), "off");
}

TEST(Value, RemembersWhetherItWasSet) {
    EXPECT_TRUE(VoValueNumber<int>(2, 0, 5).HasBeenSet());
    // Neither an empty attribute nor Configure, SetText or an empty typed text counts as setting
    // the value. Loading an attribute with a number does.
    VoValueNumber<int> value;
    value.Load(MakeElement({{"value", ""}}));
    value.Configure(MakeElement({{"value", "3"}}));
    value.SetText("4");
    value.SetDisplayText("");
    EXPECT_EQ(value.GetValue(), 4);
    EXPECT_FALSE(value.HasBeenSet());
    value.Load(MakeElement({{"value", "3"}}));
    EXPECT_TRUE(value.HasBeenSet());
    EXPECT_TRUE(VoValueEnum<VoStdIcon>().HasBeenSet());
}

TEST(Value, UsesItsTextFunction) {
    VoValueNumber<int> value(2, 0, 5);
    // The same function works in both directions. An empty text only asks for the display text;
    // any other text first changes the value. The cast relies on the function being assigned to a
    // VoValueNumber<int>.
    value.textFunction = [](VoValue& self, const VoString& text) {
        auto& number = static_cast<VoValueNumber<int>&>(self);
        if (!text.IsEmpty())
            number.SetValue(text.GetLength());
        return VoString::FromInt64(number.GetValue()) + " letters";
    };
    EXPECT_EQ(value.GetDisplayText().ToUTF8(), "2 letters");
    // Eight letters are clamped to the maximum of 5 by SetValue.
    EXPECT_TRUE(value.SetDisplayText("abcdefgh"));
    EXPECT_EQ(value.GetValue(), 5);
    // Saving writes the plain number and not the result of the text function.
    EXPECT_EQ(GetSavedText(value), "5");
}
