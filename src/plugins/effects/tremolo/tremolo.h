#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

/// Makes every channel louder and softer, each at its own time.
class VoTremolo {
public:
    VoPhase phase;                ///< of the first channel
    double phaseDifference = 0.0; ///< periods between neighbouring channels

    void Process(const VoChannels& input, VoChannels output, const VoWave& wave, double depth);
};
