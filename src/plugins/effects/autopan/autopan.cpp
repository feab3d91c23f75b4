#include "plugins/effects/autopan/autopan.h"

#include "audio/dsp/two_pole.h"

#include <algorithm>

void VoAutopan::Process(const VoChannels& input, VoChannels output, const VoSignalGenerator& shape,
                        double depth) {
    const int frames = input.GetLength();
    const bool isMono = input.GetChannelCount() < 2;
    for (int channel = isMono ? 0 : 2; channel < input.GetChannelCount(); ++channel)
        if (input[channel] != output[channel])
            std::copy_n(input[channel], frames, output[channel]);
    if (isMono)
        return;
    for (int i = 0; i < frames; ++i) {
        const auto position = static_cast<float>(shape.ValueAtPhase(phase_.Get() + i * step_) * depth);
        const float toRight = std::max(position, 0.0f);
        const float toLeft = std::max(-position, 0.0f);
        const float left = input[0][i] + kVoInaudible;
        const float right = input[1][i] + kVoInaudible;
        output[0][i] = (1.0f - toRight) * left + toLeft * right;
        output[1][i] = toRight * left + (1.0f - toLeft) * right;
    }
    phase_.Advance(frames * step_);
}
