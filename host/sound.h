#pragma once

#include "audio/dsp/sample_buffer.h"

#include <algorithm>
#include <vector>

/// A recording with as many channels as it has, where the plug-ins' own buffers end at eight.
struct VoSound {
    VoSound() = default;
    VoSound(const VoChannels& sound, int rate) : sampleRate(rate) {
        for (int i = 0; i < sound.GetChannelCount(); ++i)
            channels.emplace_back(sound[i], sound[i] + sound.GetLength());
    }

    /// The first eight channels, as the plug-ins' own classes take them.
    VoSampleBuffer GetBuffer() const {
        VoSampleBuffer buffer;
        buffer.SetFormat(std::min(GetChannelCount(), kVoMaxChannels), sampleRate, GetLength(), true);
        for (int i = 0; i < buffer.GetChannelCount(); ++i)
            std::ranges::copy(channels[static_cast<std::size_t>(i)], buffer[i]);
        return buffer;
    }

    int GetChannelCount() const { return static_cast<int>(channels.size()); }
    int GetLength() const { return channels.empty() ? 0 : static_cast<int>(channels[0].size()); }
    /// New frames are silent.
    void Resize(int frames) {
        for (auto& channel : channels)
            channel.resize(static_cast<std::size_t>(frames));
    }

    int sampleRate = 44100;                   ///< Hz
    std::vector<std::vector<float>> channels; ///< all of one length
};
