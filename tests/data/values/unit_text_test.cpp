#include "data/values/unit_text.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

using Text = VoString (*)(double);
using Parse = double (*)(const VoString&);

double ParseFrequencyLog(const VoString& text) {
    return VoParseFrequencyLog(text).value();
}

} // namespace

TEST(UnitText, ShowsEachUnitAsPeopleReadIt) {
    const struct {
        Text text;
        double value;
        const char* expected;
    } cases[] = {
        {VoVolumeText, 0.0, "silence"},
        {VoVolumeText, 1.0, "0.00 dB"},
        {VoVolumeText, -0.5, "-6.02 dB"},
        {VoVolumeText, 0.1, "-20.0 dB"},
        {VoPanText, 0.0, "center"},
        {VoPanText, -0.5, "50% left"},
        {VoPanText, 0.004, "0% right"},
        {VoPercentsText, 0.257, "25%"},
        {VoPercentsText, 0.29, "29%"},
        {VoPercentsText, 0.01F * 5.0, "5%"}, // five steps of a percents value
        {VoPercentsText, -0.001, "0%"},
        {VoPrecisePercentsText, 0.257, "25.70%"},
        {VoMillisecondsText, 0.0125, "13 ms"},
        {VoPreciseMillisecondsText, 0.005, "5.0 ms"},
        {VoPreciseMillisecondsText, 0.01, "10 ms"},
        {VoPreciseMillisecondsText, 0.0129, "12 ms"},
        {VoFrequencyText, 0.5, "0.5000Hz"},
        {VoFrequencyText, 1.0, "1.00Hz"},
        {VoFrequencyText, 10.0, "10.0Hz"},
        {VoFrequencyText, 100.0, "100Hz"},
        {VoFrequencyText, 440.5, "441Hz"},
        {VoFrequencyText, 9999.6, "10000Hz"},
        {VoFrequencyText, 10000.0, "10.0kHz"},
        {VoFrequencyLogText, 2.0, "100Hz"},
        {VoDefaultGraphValueText, 0.257, "26%"},
        {VoDefaultGraphValueText, -0.005, "0%"}, // halves go up
        {VoGraphTextMilliseconds, 0.0125, "13ms"},
        {VoGraphTextDecibels, -3.0, "-3.00dB"},
        {VoGraphTextPowerVolume, 0.5, "-12.0 dB"},
    };
    for (const auto& [text, value, expected] : cases)
        EXPECT_EQ(text(value).ToUTF8(), expected);
    EXPECT_EQ(VoFrequencyText(15000.0, " ").ToUTF8(), "15.0 kHz");
}

TEST(UnitText, ReadsWhatPeopleType) {
    EXPECT_DOUBLE_EQ(VoParseFrequency("15.0 kHz"), 15000.0);
    EXPECT_DOUBLE_EQ(VoParseFrequency("440 Hz"), 440.0);
    EXPECT_FALSE(VoParseFrequencyLog("0"));
    EXPECT_FALSE(VoParseFrequencyLog("-5 Hz"));
    EXPECT_EQ(VoParseVolume("silence"), 1.0);
    EXPECT_EQ(VoParseVolumeOrSilence("Silence"), 0.0);
    EXPECT_DOUBLE_EQ(VoParseVolumeOrSilence("-20 dB"), 0.1);
    EXPECT_EQ(VoParseMilliseconds("soon"), 0.0);
    // Nothing that can be typed is infinite.
    EXPECT_TRUE(std::isfinite(VoParseVolume("99999")));
    EXPECT_TRUE(std::isfinite(VoParseFrequency("1e308 kHz")));
}

TEST(UnitText, AValueThatWasReadBackShowsItselfAgain) {
    const struct {
        Text text;
        Parse parse;
        double from, to;
    } units[] = {
        {VoVolumeText, VoParseVolumeOrSilence, 0.0, 4.0},
        {VoPercentsText, VoParsePercents, 0.0, 1.0},
        {VoPrecisePercentsText, VoParsePercents, -1.0, 2.0},
        {VoMillisecondsText, VoParseMilliseconds, 0.0, 20.0},
        {VoPreciseMillisecondsText, VoParseMilliseconds, 0.0, 20.0},
        {VoFrequencyText, VoParseFrequency, 0.0, 22050.0},
        {VoFrequencyLogText, ParseFrequencyLog, -1.0, 4.4},
    };
    for (const auto& [text, parse, from, to] : units)
        for (int i = 0; i <= 20000; ++i) {
            const double shown = parse(text(from + (to - from) * i / 20000));
            ASSERT_NEAR(parse(text(shown)), shown, 1e-12 * std::abs(shown)) << text(shown).ToUTF8();
        }
}
