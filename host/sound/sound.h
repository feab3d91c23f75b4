#pragma once

#include "audio/dsp/sample_buffer.h"

#include <algorithm>
#include <cstdint>
#include <vector>

/// A sound with any number of channels. `VoSampleBuffer`, which plug-ins use, has at most eight.
struct VoSound {
    VoSound() = default;
    VoSound(const VoChannels& source, int rate) : sampleRate(rate) {
        for (int i = 0; i < source.GetChannelCount(); ++i)
            channels.emplace_back(source[i], source[i] + source.GetLength());
    }

    /// Returns a copy of the first eight channels.
    VoSampleBuffer ToSampleBuffer() const {
        VoSampleBuffer buffer;
        buffer.SetFormat(std::min(GetChannelCount(), kVoMaxChannels), sampleRate, GetLength(), true);
        for (int i = 0; i < buffer.GetChannelCount(); ++i)
            std::ranges::copy(channels[i], buffer[i]);
        return buffer;
    }

    int GetChannelCount() const { return static_cast<int>(channels.size()); }
    int GetLength() const { return channels.empty() ? 0 : static_cast<int>(channels[0].size()); }
    /// Returns a pointer to `firstFrame` for each channel. Plug-ins process sound through such pointers.
    std::vector<float*> GetChannelPointers(int firstFrame) {
        std::vector<float*> pointers;
        for (auto& channel : channels)
            pointers.push_back(channel.data() + firstFrame);
        return pointers;
    }
    /// Changes the number of frames. New frames are silent.
    void Resize(int frames) {
        for (auto& channel : channels)
            channel.resize(static_cast<std::size_t>(frames));
    }
    void RemoveFirstFrames(int frames) {
        for (auto& channel : channels)
            channel.erase(channel.begin(), channel.begin() + frames);
    }
    void Append(const VoSound& other) {
        for (std::size_t i = 0; i < channels.size(); ++i)
            channels[i].insert(channels[i].end(), other.channels[i].begin(), other.channels[i].end());
    }

    /// Copies interleaved samples into the channels. `interleaved` must contain as many frames as this sound.
    void CopyFromInterleaved(const float* interleaved) {
        CopyEachSample(*this, interleaved,
                       [](float& sample, const float& interleavedSample) { sample = interleavedSample; });
    }
    void CopyToInterleaved(float* interleaved) const {
        CopyEachSample(*this, interleaved,
                       [](const float& sample, float& interleavedSample) { interleavedSample = sample; });
    }

    int sampleRate = 44100;                   ///< Hz
    std::vector<std::vector<float>> channels; ///< all have the same length

private:
    template <class Sound, class Sample, class CopySample>
    static void CopyEachSample(Sound& sound, Sample* interleaved, CopySample copySample) {
        const std::size_t channelCount = sound.channels.size(),
                          frames = static_cast<std::size_t>(sound.GetLength());
        // Stereo is the most frequent case. The compiler can vectorize this loop, but not the general one.
        if (channelCount == 2) {
            auto *const left = sound.channels[0].data(), *const right = sound.channels[1].data();
            for (std::size_t frame = 0; frame < frames; ++frame) {
                copySample(left[frame], interleaved[2 * frame]);
                copySample(right[frame], interleaved[2 * frame + 1]);
            }
            return;
        }
        for (std::size_t channel = 0; channel < channelCount; ++channel)
            for (std::size_t frame = 0; frame < frames; ++frame)
                copySample(sound.channels[channel][frame], interleaved[frame * channelCount + channel]);
    }
};
