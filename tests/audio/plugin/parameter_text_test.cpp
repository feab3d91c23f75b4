/*
 * Tests the text functions of parameters directly and, for integers, through a formatter. Each
 * function works both ways: given a typed text, it sets the parameter, otherwise it returns the
 * text for the current value. The tests therefore set a value, take its text, feed that back in
 * and compare the results.
 */
#include "audio/plugin/parameter_text.h"

#include "audio/plugin/parameter_formatter.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

// The range starts at 0, which is also the initial value, so a test that needs to notice a reset
// must set another value first.
VoParameterDescriptor MakeParameter(VoParameterTextFunction text, double maximum) {
    return VoParameterDescriptor(VoRealParameter("p", "P", {0.0, maximum, 0.0}, text, ""));
}

} // namespace

TEST(ParameterText, ParsesItsOwnOutput) {
    const struct {
        VoParameterTextFunction text;
        double from, to;
    } functions[] = {
        {VoParameterTextPercent, 0.0, 1.0},
        {VoParameterTextTimeMS, 0.0, 10.0},
        {VoParameterTextTimeUnlimited, 0.0, 20.0},
        {VoParameterTextFrequencyLog, std::log10(20.0), std::log10(20000.0)},
        {VoParameterTextSquaredGain, 0.0, 2.0},
    };
    for (const auto& [text, from, to] : functions) {
        VoParameterDescriptor parameter = MakeParameter(text, to);
        // Takes 20,001 evenly spaced values, including both ends of the range.
        for (int i = 0; i <= 20000; ++i) {
            parameter.SetReal(std::lerp(from, to, i / 20000.0));
            // Replaces the value by what its text expresses, since the text has fewer digits. From
            // here on, showing and parsing must no longer change anything.
            text(parameter, text(parameter, ""));
            const VoString shown = text(parameter, "");
            // Moves the value away, so that a function that ignores the text can't pass by leaving
            // the right value in place.
            parameter.SetReal(to + 1.0);
            text(parameter, shown);
            ASSERT_EQ(text(parameter, "").ToUTF8(), shown.ToUTF8());
        }
    }
}

// An integer counts whole units of the stored quantity: 3 means 300%, 3 s or 10^3 = 1000 Hz. As a
// squared gain it is 3 * 3 = 9, or 19.08 dB.
TEST(ParameterText, SupportsIntegerParameters) {
    const struct {
        VoParameterTextFunction text;
        const char* three; ///< text for the value 3
    } functions[] = {
        {VoParameterTextPercent, "300.00%"},      {VoParameterTextTimeMS, "3000 ms"},
        {VoParameterTextTimeUnlimited, "3000ms"}, {VoParameterTextFrequencyLog, "1000 Hz"},
        {VoParameterTextSquaredGain, "19.08 dB"},
    };
    for (const auto& [text, three] : functions) {
        VoParameterDescriptor parameter(VoIntegerParameter("p", "P", {0, 20, 3}, text, ""));
        const VoParameterFormatter formatter(parameter);
        EXPECT_EQ(formatter.GetText().ToUTF8(), three);
        // Each integer must come back exactly, although its text may be rounded.
        for (int i = 0; i <= 20; ++i)
            EXPECT_EQ(formatter.Parse(formatter.GetText(i)), i) << three;
        // Only the leading digits are kept, so "19.08 dB" becomes 19. That gives 10^(19/40) =
        // 2.985, which must be rounded to 3.
        EXPECT_EQ(formatter.Parse(VoString::FromInt64(std::atoi(three))), 3) << "without the unit";
    }
}

TEST(ParameterText, ParsesUserInput) {
    const struct {
        VoParameterTextFunction text;
        const char* typed;
        double value;
        const char* shown;
    } cases[] = {
        {VoParameterTextPercent, "25.7", 0.257, "25.70%"},
        {VoParameterTextTimeMS, "4007", 4.007, "4007 ms"},
        {VoParameterTextTimeMS, "5 ms", 0.005, "5.0 ms"},
        {VoParameterTextTimeUnlimited, "4007", 4.007, "4007ms"},
        {VoParameterTextTimeUnlimited, "Unlimited", 20.0, "Unlimited"},
        {VoParameterTextFrequencyLog, "15.0 kHz", std::log10(15000.0), "15.0 kHz"},
        {VoParameterTextSquaredGain, "silence", 0.0, "silence"},
        {VoParameterTextSquaredGain, "-20", std::sqrt(0.1), "-20.0 dB"},
    };
    // The maximum of 20 is also the value that "Unlimited" stands for. The decibels refer to the
    // squared value: -20 dB is a gain of 0.1, so the square root of 0.1 is stored.
    for (const auto& [text, typed, value, shown] : cases) {
        VoParameterDescriptor parameter = MakeParameter(text, 20.0);
        EXPECT_EQ(text(parameter, VoString::FromNarrow(typed)), "");
        EXPECT_DOUBLE_EQ(parameter.GetReal(), value) << typed;
        EXPECT_EQ(text(parameter, "").ToUTF8(), shown);
    }
    // An invalid text leaves the value unchanged.
    using Case = std::pair<VoParameterTextFunction, const char*>;
    for (const auto& [text, typed] :
         {Case(VoParameterTextFrequencyLog, "0 Hz"), Case(VoParameterTextPercent, "some")}) {
        VoParameterDescriptor parameter = MakeParameter(text, 20.0);
        // Differs from the initial 0, so that a reset would be noticed as well.
        parameter.SetReal(3.0);
        text(parameter, VoString::FromNarrow(typed));
        EXPECT_EQ(parameter.GetReal(), 3.0);
    }
}
