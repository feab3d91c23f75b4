#pragma once

#include "audio/dsp/channels.h"

#include <span>

/// Turns every sample into a weighted sum of itself and those before it.
class VoConvolver {
public:
    static constexpr int kMaxLength = 512;

    /// From the weight of the oldest sample to that of the current one, at most `kMaxLength`. They count in
    /// proportion: their magnitudes together make 1, so that nothing gets louder. Another number of weights
    /// forgets what has sounded.
    void SetWeights(std::span<const float> weights);
    void Process(const VoChannels& input, VoChannels output);
    /// Goes on from silence.
    void Clear();

private:
    static constexpr int kChunk = 512;
    static constexpr int kGroup = 16; ///< output samples that are worked on together
    static_assert(kChunk % kGroup == 0);

    void Convolve(const float* recent, float* out, int count) const;

    int length_ = 1;
    float weights_[kMaxLength] = {1.0f};
    /// The `length_ - 1` last samples of each channel, then those of the chunk that is worked on.
    float recent_[kVoMaxChannels][kMaxLength - 1 + kChunk] = {};
};
