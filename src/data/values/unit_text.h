#pragma once

#include "core/text/string.h"

#include <optional>

// Conversions between quantities and texts, for values, plug-in parameters and graph labels. The parsing
// functions accept the texts that the formatting functions return, and most other texts that users type (see
// `VoParseTypedNumber`). They return nothing if they can't parse the text.

/// Formats a linear gain in decibels: with two decimals above -10 dB ("-6.02 dB"), otherwise with one. A gain
/// of 0 becomes "silence". The sign of the gain is ignored.
VoString VoVolumeText(double gain);
std::optional<double> VoParseVolume(const VoString& text);

/// Formats a stereo position from -1 (left) to 1 (right): "50% left", "center" or "7% right".
VoString VoPanText(double position);
/// Parses a stereo position. Also accepts "-50", "50L", and "left" alone, which means -1.
std::optional<double> VoParsePan(const VoString& text);

/// Formats a fraction in percent without decimals, truncated: "25%".
VoString VoFormatWholePercents(double fraction);
/// Formats a fraction in percent with two decimals: "25.70%".
VoString VoFormatPercents(double fraction);
std::optional<double> VoParsePercents(const VoString& text);

/// Formats seconds as whole milliseconds, rounded: "13 ms".
VoString VoFormatWholeMilliseconds(double seconds);
/// Formats seconds as milliseconds: below 10 ms with one decimal ("5.0 ms"), otherwise truncated ("12 ms").
VoString VoFormatMilliseconds(double seconds);
std::optional<double> VoParseMilliseconds(const VoString& text);

/// Formats a frequency. The number of decimals depends on its size: "0.5000Hz", "441Hz", "15.0kHz".
VoString VoFrequencyText(double hertz);
/// Formats a frequency with a separator before the unit, such as the space in "441 Hz".
VoString VoFrequencyText(double hertz, const VoString& separator);
std::optional<double> VoParseFrequency(const VoString& text);

/// Formats a frequency that is given by its decimal logarithm.
VoString VoFrequencyLogText(double logarithm);
VoString VoFrequencyLogText(double logarithm, const VoString& separator);
/// Returns the decimal logarithm of a frequency, or nothing if the frequency isn't positive. So it refuses
/// "0.0000Hz", the text of frequencies below 0.00005 Hz.
std::optional<double> VoParseFrequencyLog(const VoString& text);

// Labels of graphs. For gains and logarithms of frequencies, use `VoVolumeText` and `VoFrequencyLogText`.

/// Formats a fraction in percent without decimals, rounded. Graphs use this function by default.
VoString VoDefaultGraphValueText(double fraction);
VoString VoGraphTextMilliseconds(double seconds);
VoString VoGraphTextDecibels(double decibels);
/// Formats a gain in decibels. `value` is the square root of the gain.
VoString VoGraphTextPowerVolume(double value);

// Variants with additional decimals, for labels whose values are close together.
VoString VoVolumeText(double gain, int extraDecimals);
VoString VoFrequencyLogText(double logarithm, int extraDecimals);
VoString VoDefaultGraphValueText(double fraction, int extraDecimals);
VoString VoGraphTextMilliseconds(double seconds, int extraDecimals);
VoString VoGraphTextDecibels(double decibels, int extraDecimals);
VoString VoGraphTextPowerVolume(double value, int extraDecimals);
