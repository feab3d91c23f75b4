#pragma once

#include "audio/plugin/parameter.h"

// Text functions that plug-ins give to their parameters. Each reads back what it shows, and what people write
// instead (`VoReadTyped`); a text that means nothing changes nothing.

/// A fraction: "25.70%".
VoString VoParameterTextPercent(VoParameterDescriptor& parameter, const VoString& input);
/// A share of a wave's period, also read from degrees: "25.00%" for "90°".
VoString VoParameterTextPhase(VoParameterDescriptor& parameter, const VoString& input);
/// Seconds: "5.0 ms", "12 ms".
VoString VoParameterTextTimeMS(VoParameterDescriptor& parameter, const VoString& input);
/// Seconds, where 20 and more count as without an end: "500ms", "Unlimited".
VoString VoParameterTextTimeUnlimited(VoParameterDescriptor& parameter, const VoString& input);
/// The decimal logarithm of a frequency: "441 Hz".
VoString VoParameterTextFrequencyLog(VoParameterDescriptor& parameter, const VoString& input);
/// The square root of a gain: "-6.02 dB", "silence".
VoString VoParameterTextSquaredGain(VoParameterDescriptor& parameter, const VoString& input);
