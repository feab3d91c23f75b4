#pragma once

#include "audio/dsp/sample_buffer.h"

#include <algorithm>
#include <cstdint>
#include <vector>

/// A recording, or a part of one, with as many channels as it has, where the plug-ins' own buffers end at eight.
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
            std::ranges::copy(channels[i], buffer[i]);
        return buffer;
    }

    int GetChannelCount() const { return static_cast<int>(channels.size()); }
    int GetLength() const { return channels.empty() ? 0 : static_cast<int>(channels[0].size()); }
    /// The samples from a frame on, as plug-ins take them.
    std::vector<float*> GetChannelsFrom(int frame) {
        std::vector<float*> starts;
        for (auto& channel : channels)
            starts.push_back(channel.data() + frame);
        return starts;
    }
    /// New frames are silent.
    void Resize(int frames) {
        for (auto& channel : channels)
            channel.resize(static_cast<std::size_t>(frames));
    }
    void RemoveStart(int frames) {
        for (auto& channel : channels)
            channel.erase(channel.begin(), channel.begin() + frames);
    }
    void Append(const VoSound& part) {
        for (std::size_t i = 0; i < channels.size(); ++i)
            channels[i].insert(channels[i].end(), part.channels[i].begin(), part.channels[i].end());
    }

    /// Files have their samples frame after frame.
    void ReadFrames(const float* samples) {
        PairSamples(*this, samples, [](float& own, const float& other) { own = other; });
    }
    void WriteFrames(float* samples) const {
        PairSamples(*this, samples, [](const float& own, float& other) { other = own; });
    }

    int sampleRate = 44100;                   ///< Hz
    std::vector<std::vector<float>> channels; ///< all of one length

private:
    template <class Sound, class Sample, class Use>
    static void PairSamples(Sound& sound, Sample* samples, Use use) {
        const std::size_t count = sound.channels.size(), frames = static_cast<std::size_t>(sound.GetLength());
        if (count == 2) { // by far the most; written like this, many frames are copied at once
            auto *const left = sound.channels[0].data(), *const right = sound.channels[1].data();
            for (std::size_t frame = 0; frame < frames; ++frame) {
                use(left[frame], samples[2 * frame]);
                use(right[frame], samples[2 * frame + 1]);
            }
            return;
        }
        for (std::size_t channel = 0; channel < count; ++channel)
            for (std::size_t frame = 0; frame < frames; ++frame)
                use(sound.channels[channel][frame], samples[frame * count + channel]);
    }
};
