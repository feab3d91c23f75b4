/*
 * Removes a jump between blocks by adding an offset that fades out linearly, and keeps the last
 * two samples of each channel for the next block.
 */
#include "plugins/common/declicker.h"

#include <algorithm>
#include <utility>

void VoDeclicker::Process(VoChannels block) {
    const int frames = block.GetLength();
    const bool smooths = std::exchange(smoothsNextBlock_, false);
    if (smooths && frames < 32)
        return;
    for (int channel = 0; channel < block.GetChannelCount(); ++channel) {
        LastSamples& lastSamples = lastSamples_[channel];
        float* samples = block[channel];
        if (smooths) {
            const int fade = std::clamp(frames / 2, 16, 128);
            // Extends the line through the last two samples: after 0.2 and 0.3 the block should
            // start at 0.4, so a first sample of 0.1 gives a jump of 0.3.
            const double jump = 2.0 * lastSamples.last - lastSamples.secondLast - samples[0];
            for (int i = 0; i < fade; ++i)
                samples[i] = static_cast<float>(samples[i] + jump * (1.0 - static_cast<double>(i) / fade));
        }
        // Must come before `last` is overwritten, because a block of one frame moves the old value
        // here.
        lastSamples.secondLast = frames > 1 ? samples[frames - 2] : lastSamples.last;
        lastSamples.last = samples[frames - 1];
    }
}

void VoDeclicker::FadeInFromSilence(VoChannels block) {
    VoDeclicker silence;
    silence.SmoothNextBlock();
    silence.Process(block);
}
