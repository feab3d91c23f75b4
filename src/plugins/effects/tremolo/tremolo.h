#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/oscillator_phase.h"

/// Changes the volume periodically. The phase can differ between channels.
class VoTremolo {
public:
    VoOscillatorPhase phase;      ///< phase of the first channel
    double phaseDifference = 0.0; ///< phase difference between neighboring channels, in periods

    void Process(const VoChannels& input, VoChannels output, const VoWavetable& wave, double depth);
};
