#include "plugins/effects/tremolo/tremolo.h"

void VoTremolo::SetRate(double step, double phaseDifference) {
    step_ = step;
    for (std::size_t channel = 1; channel < phases_.size(); ++channel)
        phases_[channel].Set(phases_[channel - 1].Get() + phaseDifference + 1.0);
}

void VoTremolo::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                        double depth) {
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        VoPhase& phase = phases_[static_cast<std::size_t>(channel)];
        const float* in = input[channel];
        float* out = output[channel];
        for (int i = 0; i < input.GetLength(); ++i)
            out[i] = static_cast<float>(in[i] * (1.0 - shape.ValueAtPhase(phase.Get() + i * step_) * depth));
        phase.Advance(input.GetLength() * step_);
    }
}

void VoTremolo::Skip(int frames) {
    for (VoPhase& phase : phases_)
        phase.Advance(frames * step_);
}
