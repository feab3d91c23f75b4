#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/oscillator_phase.h"

/// Pans stereo sound from side to side. The pan position follows a wave.
class VoAutopan {
public:
    VoOscillatorPhase phase;

    /// Processes a block. Mono sound passes unchanged and doesn't advance the phase.
    void Process(const VoChannels& input, VoChannels output, const VoWavetable& wave, double depth);
};
