#pragma once

#include "audio/dsp/signal_generator.h"
#include "plugins/common/modulation_plugin.h"

/// Lets the sound of one side wander over to the other and back.
class VoAutopan {
public:
    /// Periods a frame.
    void SetPhaseStep(double step) { step_ = step; }
    /// A sound without two sides passes unchanged, and the wave stands still.
    void Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape, double depth);
    void Skip(int frames) { phase_.Advance(frames * step_); }

private:
    VoPhase phase_;
    double step_ = 0.0;
};
