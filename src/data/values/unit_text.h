#pragma once

#include "core/text/string.h"

#include <optional>

// How quantities read, and what the texts mean that people type for them: each unit once, for value kinds,
// plug-in parameters and graph labels. Whoever types reads back what is shown, and more (`VoReadTyped`); a text
// that means nothing reads as nothing.

/// Linear gain in decibels: "-6.02 dB", "-20.0 dB", "silence". The sign of the gain doesn't matter.
VoString VoVolumeText(double gain);
std::optional<double> VoParseVolume(const VoString& text);

/// Stereo position from -1 to 1: "50% left", "center", "7% right".
VoString VoPanText(double position);
/// Also "-50", "50L" and "left" alone, which is all the way.
std::optional<double> VoParsePan(const VoString& text);

/// A fraction in whole percents, cut: "25%".
VoString VoPercentsText(double fraction);
/// With two decimals: "25.70%".
VoString VoPrecisePercentsText(double fraction);
std::optional<double> VoParsePercents(const VoString& text);

/// Seconds in whole milliseconds, rounded: "13 ms".
VoString VoMillisecondsText(double seconds);
/// With one decimal below 10 ms, cut from there on: "5.0 ms", "12 ms".
VoString VoPreciseMillisecondsText(double seconds);
std::optional<double> VoParseMilliseconds(const VoString& text);

/// Frequency with fewer decimals the higher it is: "0.5000Hz", "441Hz", "15.0kHz".
VoString VoFrequencyText(double hertz);
/// With a separator before the unit: "441 Hz".
VoString VoFrequencyText(double hertz, const VoString& separator);
std::optional<double> VoParseFrequency(const VoString& text);

/// The text of the frequency whose decimal logarithm is given.
VoString VoFrequencyLogText(double logarithm);
VoString VoFrequencyLogText(double logarithm, const VoString& separator);
/// Nothing when the frequency isn't above 0.
std::optional<double> VoParseFrequencyLog(const VoString& text);

// Labels of graphs. Volumes and logarithms of frequencies use `VoVolumeText` and `VoFrequencyLogText`.

/// What graphs show unless their owner says otherwise: a fraction in whole percents, rounded.
VoString VoDefaultGraphValueText(double fraction);
VoString VoGraphTextMilliseconds(double seconds);
VoString VoGraphTextDecibels(double decibels);
/// The square root of a gain, in decibels.
VoString VoGraphTextPowerVolume(double value);

// The same with more decimals than usual, for numbers that lie near each other.
VoString VoVolumeText(double gain, int moreDecimals);
VoString VoFrequencyLogText(double logarithm, int moreDecimals);
VoString VoDefaultGraphValueText(double fraction, int moreDecimals);
VoString VoGraphTextMilliseconds(double seconds, int moreDecimals);
VoString VoGraphTextDecibels(double decibels, int moreDecimals);
VoString VoGraphTextPowerVolume(double value, int moreDecimals);
