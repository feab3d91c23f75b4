/*
 * Converts gains, stereo positions, fractions, times and frequencies to short texts with a unit,
 * and parses such texts. The formatting functions scale a value to the displayed unit and often
 * choose the decimals by its size. The parsing functions go through `ParseInUnit`, whose factor
 * undoes that scaling. The variants with `extraDecimals` repeat the limits and decimals of the
 * plain ones, so both must change together.
 */
#include "data/values/unit_text.h"

#include "core/rounding.h"
#include "core/text/formatter.h"
#include "data/values/typed_number.h"

#include <algorithm>
#include <cfloat>

namespace {

/// Returns 10 to the power of `exponent`, but never infinity.
double PowerOf10(double exponent) {
    return std::pow(10.0, std::min<double>(exponent, DBL_MAX_10_EXP));
}

/// Parses a typed number in the unit of `pattern` and multiplies it by `factor`.
std::optional<double> ParseInUnit(const VoString& text, const VoString& pattern, double factor) {
    // The number is already converted to the pattern's unit: for "{0} ms", "1.5 s" gives 1500, and
    // a factor of 0.001 makes that 1.5 seconds.
    const auto number = VoParseTypedNumber<double>(text, pattern);
    return number ? std::optional(*number * factor) : std::nullopt;
}

/// Formats a number with `count` decimals, but never as "-0.00".
VoString FormatDecimals(double value, int count) {
    // Half a unit of the last decimal is the limit: with two decimals, -0.004 becomes 0.0, but
    // -0.006 keeps its sign.
    return VoString::FromDouble(std::abs(value) < 0.5 * std::pow(0.1, count) ? 0.0 : value, count);
}

} // namespace

VoString VoVolumeText(double gain) {
    gain = std::abs(gain);
    // Must come before the logarithm, which is minus infinity for 0.
    if (gain < kVoNegligible)
        return "silence";
    const double decibels = 20.0 * std::log10(gain);
    return VoFormat(decibels <= -10.0 ? VoString("{0;.1} dB") : VoString("{0;.2} dB"), decibels);
}

std::optional<double> VoParseVolume(const VoString& text) {
    // This text has no number, so `ParseInUnit` would reject it.
    if (text.FindCaseless(VoVolumeText(0.0)) >= 0)
        return 0.0;
    // 0.05 is 1/20, the inverse of the factor in `VoVolumeText`: -6.02 dB gives the exponent
    // -0.301 and a gain of about 0.5.
    const auto exponent = ParseInUnit(text, "{0} dB", 0.05);
    return exponent ? std::optional(PowerOf10(*exponent)) : std::nullopt;
}

VoString VoPanText(double position) {
    if (std::abs(position) < kVoNegligible)
        return "center";
    // The word carries the sign, so the number is formatted without it. Plain truncation would
    // turn 0.29 * 100.0, which is slightly below 29, into 28.
    return VoFormat(position < 0.0 ? VoString("{0}% left") : VoString("{0}% right"),
                    VoTruncateWithTolerance(std::abs(position) * 100.0));
}

std::optional<double> VoParsePan(const VoString& text) {
    VoString side = text.ToLower();
    side.Trim();
    if (side == "c" || side.StartsWithName("cent"))
        return 0.0;
    const bool isLeft = side.Find(u'l') >= 0; // "left" is the only expected word with an "l"
    // A side without a number means the full distance. "50L" isn't equal to any of these words and
    // goes on to the number below.
    if (side == "l" || side == "r" || side == "left" || side == "right")
        return isLeft ? -1.0 : 1.0;
    // "50L" gives 50 * -0.01 = -0.5. The result isn't clamped: "150" gives 1.5.
    return ParseInUnit(text, "{0}%", isLeft ? -0.01 : 0.01);
}

VoString VoFormatWholePercents(double fraction) {
    return VoFormat("{0}%", VoTruncateWithTolerance(fraction * 100.0));
}

VoString VoFormatPercents(double fraction) {
    return VoFormat("{0.02}%", fraction * 100.0);
}

std::optional<double> VoParsePercents(const VoString& text) {
    return ParseInUnit(text, "{0}%", 0.01);
}

VoString VoFormatWholeMilliseconds(double seconds) {
    return VoFormat("{0} ms", VoRound<std::int64_t>(seconds * 1000.0));
}

VoString VoFormatMilliseconds(double seconds) {
    const double milliseconds = seconds * 1000.0;
    return seconds < 0.01 ? VoFormat("{0;.1} ms", milliseconds)
                          : VoFormat("{0} ms", VoTruncateWithTolerance(milliseconds));
}

std::optional<double> VoParseMilliseconds(const VoString& text) {
    return ParseInUnit(text, "{0} ms", 0.001);
}

VoString VoFrequencyText(double hertz) {
    return VoFrequencyText(hertz, {});
}

// The limits apply before rounding: 9999.7 becomes "10000Hz", but 10000 becomes "10.0kHz".
VoString VoFrequencyText(double hertz, const VoString& separator) {
    if (hertz < 1.0)
        return VoFormat("{0;.4}{1}Hz", hertz, separator);
    if (hertz < 10.0)
        return VoFormat("{0;.2}{1}Hz", hertz, separator);
    if (hertz < 100.0)
        return VoFormat("{0;.1}{1}Hz", hertz, separator);
    if (hertz < 10000.0)
        return VoFormat("{0}{1}Hz", VoRound<std::int64_t>(hertz), separator);
    return VoFormat("{0;.1}{1}kHz", hertz * 0.001, separator);
}

std::optional<double> VoParseFrequency(const VoString& text) {
    return ParseInUnit(text, "{0} Hz", 1.0);
}

VoString VoFrequencyLogText(double logarithm) {
    return VoFrequencyText(PowerOf10(logarithm));
}

VoString VoFrequencyLogText(double logarithm, const VoString& separator) {
    return VoFrequencyText(PowerOf10(logarithm), separator);
}

std::optional<double> VoParseFrequencyLog(const VoString& text) {
    const auto hertz = VoParseFrequency(text);
    // Zero and negative numbers have no finite real logarithm.
    return hertz && *hertz > 0.0 ? std::optional(std::log10(*hertz)) : std::nullopt;
}

// Rounds where `VoFormatWholePercents` truncates: 0.257 gives "26%" here and "25%" there.
VoString VoDefaultGraphValueText(double fraction) {
    return VoFormat("{0}%", VoRound<std::int64_t>(fraction * 100.0));
}

VoString VoGraphTextMilliseconds(double seconds) {
    return VoFormat("{0}ms", VoRound<std::int64_t>(seconds * 1000.0));
}

VoString VoGraphTextDecibels(double decibels) {
    return VoFormat("{0;.2}dB", decibels);
}

// Squaring restores the gain: 0.5 means a gain of 0.25, or "-12.0 dB".
VoString VoGraphTextPowerVolume(double value) {
    return VoVolumeText(value * value);
}

VoString VoVolumeText(double gain, int extraDecimals) {
    gain = std::abs(gain);
    // Negligible gains stay "silence" at any precision.
    if (extraDecimals == 0 || gain < kVoNegligible)
        return VoVolumeText(gain);
    const double decibels = 20.0 * std::log10(gain);
    return FormatDecimals(decibels, (decibels <= -10.0 ? 1 : 2) + extraDecimals) + " dB";
}

VoString VoFrequencyLogText(double logarithm, int extraDecimals) {
    const double hertz = PowerOf10(logarithm);
    if (extraDecimals == 0)
        return VoFrequencyText(hertz);
    if (hertz >= 10000.0)
        return FormatDecimals(hertz * 0.001, 1 + extraDecimals) + "kHz";
    // Uses the same limits as `VoFrequencyText`, so 441 Hz with two extra decimals becomes
    // "441.00Hz".
    const int defaultDecimals = hertz < 1.0 ? 4 : hertz < 10.0 ? 2 : hertz < 100.0 ? 1 : 0;
    return FormatDecimals(hertz, defaultDecimals + extraDecimals) + "Hz";
}

VoString VoDefaultGraphValueText(double fraction, int extraDecimals) {
    return extraDecimals == 0 ? VoDefaultGraphValueText(fraction)
                              : FormatDecimals(fraction * 100.0, extraDecimals) + "%";
}

VoString VoGraphTextMilliseconds(double seconds, int extraDecimals) {
    return extraDecimals == 0 ? VoGraphTextMilliseconds(seconds)
                              : FormatDecimals(seconds * 1000.0, extraDecimals) + "ms";
}

// Needs no special case for 0 extra decimals, because two decimals are already the plain label's
// precision.
VoString VoGraphTextDecibels(double decibels, int extraDecimals) {
    return FormatDecimals(decibels, 2 + extraDecimals) + "dB";
}

VoString VoGraphTextPowerVolume(double value, int extraDecimals) {
    return VoVolumeText(value * value, extraDecimals);
}
