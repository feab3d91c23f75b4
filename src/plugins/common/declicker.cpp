#include "plugins/common/declicker.h"

#include <algorithm>
#include <utility>

void VoDeclicker::Process(VoChannels block) {
    const int frames = block.GetLength();
    const bool isJump = std::exchange(isJumpExpected_, false);
    if (isJump && frames < 32)
        return;
    for (int channel = 0; channel < block.GetChannelCount(); ++channel) {
        Tail& tail = tails_[channel];
        float* samples = block[channel];
        if (isJump) {
            const int fade = std::clamp(frames / 2, 16, 128);
            const double jump = 2.0 * tail.last - tail.beforeLast - samples[0];
            for (int i = 0; i < fade; ++i)
                samples[i] = static_cast<float>(samples[i] + jump * (1.0 - static_cast<double>(i) / fade));
        }
        tail.beforeLast = frames > 1 ? samples[frames - 2] : tail.last;
        tail.last = samples[frames - 1];
    }
}

void VoDeclicker::StartFromSilence(VoChannels block) {
    VoDeclicker silence;
    silence.ExpectJump();
    silence.Process(block);
}
