/*
 * Checks the functions that turn numbers into texts with units and read typed texts back. Two
 * tables call them through function pointers, one for each direction. The last test joins both
 * directions and requires that a value that was shown once doesn't change when it is shown and
 * read again.
 */
#include "data/values/unit_text.h"

#include <gtest/gtest.h>

#include <cmath>
#include <optional>

namespace {

using FormatFunction = VoString (*)(double);
using ParseFunction = std::optional<double> (*)(const VoString&);

} // namespace

TEST(UnitText, FormatsEachUnit) {
    // Decibels are 20 * log10 of the absolute value, so -0.5 gives -6.02, and the power volume
    // doubles them to -12.0. Whole percents are cut off, 25.7 to 25, but 0.29 * 100 is slightly
    // below 29 in floating point and must still show 29. The frequency unit is chosen before
    // rounding: 9999.6 is below 10000 and therefore becomes "10000Hz", not "10.0kHz".
    const struct {
        FormatFunction text;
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
        {VoFormatWholePercents, 0.257, "25%"},
        {VoFormatWholePercents, 0.29, "29%"},
        {VoFormatWholePercents, 0.01F * 5.0, "5%"}, // five steps of a `VoValuePercents`
        {VoFormatWholePercents, -0.001, "0%"},
        {VoFormatPercents, 0.257, "25.70%"},
        {VoFormatWholeMilliseconds, 0.0125, "13 ms"},
        {VoFormatMilliseconds, 0.005, "5.0 ms"},
        {VoFormatMilliseconds, 0.01, "10 ms"},
        {VoFormatMilliseconds, 0.0129, "12 ms"},
        {VoFrequencyText, 0.5, "0.5000Hz"},
        {VoFrequencyText, 1.0, "1.00Hz"},
        {VoFrequencyText, 10.0, "10.0Hz"},
        {VoFrequencyText, 100.0, "100Hz"},
        {VoFrequencyText, 440.5, "441Hz"},
        {VoFrequencyText, 9999.6, "10000Hz"},
        {VoFrequencyText, 10000.0, "10.0kHz"},
        {VoFrequencyLogText, 2.0, "100Hz"},
        {VoDefaultGraphValueText, 0.257, "26%"},
        {VoDefaultGraphValueText, -0.005, "0%"}, // rounds half up
        {VoGraphTextMilliseconds, 0.0125, "13ms"},
        {VoGraphTextDecibels, -3.0, "-3.00dB"},
        {VoGraphTextDecibels, -0.001, "0.00dB"},
        {VoVolumeText, 0.9999, "0.00 dB"},
        {VoGraphTextPowerVolume, 0.5, "-12.0 dB"},
    };
    for (const auto& [text, value, expected] : cases)
        EXPECT_EQ(text(value).ToUTF8(), expected);
    // The second parameter is the separator before the unit. It doesn't fit into FormatFunction,
    // so this call stands outside the table.
    EXPECT_EQ(VoFrequencyText(15000.0, " ").ToUTF8(), "15.0 kHz");
}

TEST(UnitText, ParsesTypedTexts) {
    // Numbers without a unit are taken in the unit that is shown, so "+7" is 7 ms or 0.007
    // seconds. A single comma can be a decimal sign, as in "12,5", but in "1,000.5" it separates
    // thousands. Blanks between digits join them. Logarithmic frequencies are returned as
    // exponents: "0.1k" is 100 Hz and gives 2, while 0 and negative numbers have no logarithm and
    // give no value.
    const struct {
        ParseFunction parse;
        const char* typed;
        std::optional<double> value;
    } cases[] = {
        {VoParseVolume, "silence", 0.0},
        {VoParseVolume, "-inf dB", 0.0},
        {VoParseVolume, "-∞", 0.0},
        {VoParseVolume, "-20,0 db", 0.1},
        {VoParseVolume, "−20", 0.1},              // typographic minus sign
        {VoParseVolume, "ー２０。０　ｄＢ", 0.1}, // as Japanese input methods type it
        {VoParseVolume, "loud", std::nullopt},
        {VoParseVolume, "50%", std::nullopt},
        {VoParsePan, "40% left", -0.4},
        {VoParsePan, "40 % L", -0.4},
        {VoParsePan, "-40", -0.4},
        {VoParsePan, "7% right", 0.07},
        {VoParsePan, "center", 0.0},
        {VoParsePan, "Left", -1.0},
        {VoParsePercents, "12,5 %", 0.125},
        {VoParsePercents, "", std::nullopt},
        {VoParseMilliseconds, "1.5 s", 1.5},
        {VoParseMilliseconds, "1,5 sec", 1.5},
        {VoParseMilliseconds, "2 sek", 2.0},
        {VoParseMilliseconds, "+7", 0.007},
        {VoParseMilliseconds, "12 MS", 0.012},
        {VoParseMilliseconds, "٠٫٣٥ s", 0.35}, // Arabic digits
        {VoParseMilliseconds, "5 us", 5e-6},
        {VoParseMilliseconds, "5 \u00b5s", 5e-6},
        {VoParseMilliseconds, "5 \u03bcs", 5e-6},
        {VoParseMilliseconds, "1 minute", 60.0},
        {VoParseMilliseconds, "5 samples", std::nullopt},
        {VoParseMilliseconds, "5 cents", std::nullopt},
        {VoParseMilliseconds, "20 Hz", std::nullopt},
        {VoParseMilliseconds, "soon", std::nullopt},
        {VoParseFrequency, "1k", 1000.0},
        {VoParseFrequency, "1 kHz", 1000.0},
        {VoParseFrequency, "15.0kHz", 15000.0},
        {VoParseFrequency, "20 000", 20000.0},
        {VoParseFrequency, "۲۰٬۰۰۰", 20000.0}, // Persian digits and thousands separator
        {VoParseFrequency, "1,000.5 Hertz", 1000.5},
        {VoParseFrequency, "440 or so", 440.0},
        {VoParseFrequency, "440 441", 440441.0},
        {VoParseFrequency, "440 Hz 2", std::nullopt},
        {VoParseFrequencyLog, "0", std::nullopt},
        {VoParseFrequencyLog, "-5 Hz", std::nullopt},
        {VoParseFrequencyLog, "0.1k", 2.0},
    };
    for (const auto& [parse, typed, value] : cases) {
        const std::optional<double> read = parse(VoString::FromUTF8(typed));
        // This must come before the comparison below, where a text that can't be read counts as
        // 0.0 and would look the same as "silence".
        ASSERT_EQ(read.has_value(), value.has_value()) << typed;
        EXPECT_NEAR(read.value_or(0.0), value.value_or(0.0), 1e-12) << typed;
    }
    // Even the largest typed numbers stay finite.
    EXPECT_TRUE(std::isfinite(VoParseVolume("99999").value()));
    EXPECT_TRUE(std::isfinite(VoParseFrequency("inf kHz").value()));
    // 1e308 kHz would be 1e311 Hz, which is more than a double can store.
    EXPECT_TRUE(std::isfinite(VoParseFrequency("1e308 kHz").value()));
}

TEST(UnitText, ParsedTextsAreFormattedTheSameAgain) {
    // `from` and `to` are in the unit of the stored value, so the logarithmic frequency runs from
    // 0.1 Hz (-1) to about 25 kHz (4.4).
    const struct {
        FormatFunction text;
        ParseFunction parse;
        double from, to;
    } units[] = {
        {VoVolumeText, VoParseVolume, 0.0, 4.0},
        {VoPanText, VoParsePan, -1.0, 1.0},
        {VoFormatWholePercents, VoParsePercents, 0.0, 1.0},
        {VoFormatPercents, VoParsePercents, -1.0, 2.0},
        {VoFormatWholeMilliseconds, VoParseMilliseconds, 0.0, 20.0},
        {VoFormatMilliseconds, VoParseMilliseconds, 0.0, 20.0},
        {VoFrequencyText, VoParseFrequency, 0.0, 22050.0},
        {VoFrequencyLogText, VoParseFrequencyLog, -1.0, 4.4},
    };
    for (const auto& [text, parse, from, to] : units)
        for (int i = 0; i <= 20000; ++i) {
            // The first text may round the number, so only its result has to be stable. For
            // example, 0.5 is shown as "-6.02 dB" and read as about 0.500035, which must give the
            // same number again.
            const double shown = parse(text(from + (to - from) * i / 20000)).value();
            // The tolerance is relative, so a shown 0 must come back as exactly 0.
            ASSERT_NEAR(parse(text(shown)).value(), shown, 1e-12 * std::abs(shown)) << text(shown).ToUTF8();
        }
}
