#pragma once

#include "audio/plugin/parameter_text.h"

#include <cmath>

// Parameters that several plug-ins have.

constexpr VoParameterSpec
VoDepthParameter(const char* identifier, double initial,
                 const char* help = "<name>Depth</name> defines how powerful the effect is, thus this is the "
                                    "ratio between dry and wet signal.") {
    return VoRealParameter(identifier, "Depth", {0.0, 1.0, initial}, VoParameterTextPercent, help);
}

/// Creates a parameter for a low frequency. Its value is the decimal logarithm of the frequency in Hz.
inline VoParameterSpec VoRateParameter(const char* help) {
    return VoRealParameter("rate", "Rate", {std::log10(0.01), std::log10(20.0), std::log10(4.0)},
                           VoParameterTextFrequencyLog, help);
}

/// Creates a parameter for the phase difference between two neighboring channels, in periods.
constexpr VoParameterSpec VoPhaseDifferenceParameter(double initial) {
    return VoRealParameter(
        "phasediff", "Phase difference", {-1.0, 1.0, initial}, VoParameterTextPhase,
        "<name>Phase difference</name> defines phase difference between the channels. This is a very simple "
        "and often practical way to accomplish some kind of stereo expansion.");
}

/// Creates a parameter for the delay of a sample, in seconds. A negative delay skips the start of the sample.
constexpr VoParameterSpec VoSampleDelayParameter() {
    return VoRealParameter("delay", "Delay", {-0.2, 0.2, 0.0}, VoParameterTextTimeMS,
                           "<name>Delay</name> defines delay of the sample. A negative value cuts off the "
                           "beginning of the sample, for example to compensate for a late start.");
}
