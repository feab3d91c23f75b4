#pragma once

#include "audio/plugin/parameter.h"

// Text functions for parameters of plug-ins (`VoParameterTextFunction`). Each function can parse the texts
// that it returns, and other usual ways to write the value. An invalid input leaves the value unchanged.

/// Converts a fraction to a percentage and back: "25.70%".
VoString VoParameterTextPercent(VoParameterDescriptor& parameter, const VoString& input);
/// Converts a fraction of a wave's period to a percentage and back: "25.00%". Also reads degrees: "90°".
VoString VoParameterTextPhase(VoParameterDescriptor& parameter, const VoString& input);
/// Converts seconds to milliseconds and back. Only values below 10 ms have a decimal: "5.0 ms", "12 ms".
VoString VoParameterTextTimeMS(VoParameterDescriptor& parameter, const VoString& input);
/// Converts seconds to milliseconds and back: "500ms". Values from 20 seconds on are "Unlimited".
VoString VoParameterTextTimeUnlimited(VoParameterDescriptor& parameter, const VoString& input);
/// Converts the decimal logarithm of a frequency to the frequency and back: "441 Hz".
VoString VoParameterTextFrequencyLog(VoParameterDescriptor& parameter, const VoString& input);
/// Converts the square root of a gain to decibels and back: "-6.02 dB", "silence".
VoString VoParameterTextSquaredGain(VoParameterDescriptor& parameter, const VoString& input);
