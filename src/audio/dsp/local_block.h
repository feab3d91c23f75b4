#pragma once

#include "audio/dsp/channels.h"

/// A temporary block of sound for use as a local variable. It contains its samples, so they are on the stack.
template <int kMaxFrames>
class VoLocalBlock : public VoChannels {
public:
    /// Creates a block with uninitialized samples.
    VoLocalBlock(int channelCount, int frames) {
        channelCount_ = channelCount;
        length_ = frames;
        for (int channel = 0; channel < channelCount; ++channel)
            channels_[channel] = memory_[channel];
    }
    VoLocalBlock(const VoLocalBlock&) = delete;

private:
    float memory_[kVoMaxChannels][kMaxFrames];
};
