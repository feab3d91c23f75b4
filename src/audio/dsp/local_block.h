#pragma once

#include "audio/dsp/channels.h"

/// Sound that lasts no longer than the function that works on it. Its memory lies on the stack.
template <int kMostFrames>
class VoLocalBlock : public VoChannels {
public:
    /// Nothing is cleared.
    VoLocalBlock(int channelCount, int frames) {
        channelCount_ = channelCount;
        length_ = frames;
        for (int channel = 0; channel < channelCount; ++channel)
            channels_[channel] = memory_[channel];
    }
    VoLocalBlock(const VoLocalBlock&) = delete;

private:
    float memory_[kVoMaxChannels][kMostFrames];
};
