#include "plugins/effects/vibrato/vibrato.h"

#include <algorithm>

void VoVibrato::SetSwing(double step, double phaseDifference, int frames) {
    step_ = step;
    phaseDifference_ = phaseDifference;
    swing_ = std::clamp(frames, 1, 200);
}

void VoVibrato::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape) {
    constexpr double kCentre = 204.0; // frames
    // With a negative difference the channels count down to the last there can be, so that no phase is
    // negative.
    const int firstChannel = phaseDifference_ < 0.0 ? -kVoMaxChannels : 0;
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        const double phase = phase_.Get() + (firstChannel + channel) * phaseDifference_;
        delay_.Process(channel, input[channel], output[channel], input.GetLength(),
                       [&](int i) { return kCentre - shape.ValueAtPhase(phase + i * step_) * swing_; });
    }
    phase_.Advance(input.GetLength() * step_);
}
