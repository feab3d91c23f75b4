#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/signal_generator.h"
#include "plugins/common/phase.h"

/// Lets the sound of one side wander over to the other and back.
class VoAutopan {
public:
    VoPhase phase;

    /// A sound without two sides passes unchanged, and the wave stands still.
    void Process(const VoChannels& input, VoChannels output, const VoWave& wave, double depth);
};
