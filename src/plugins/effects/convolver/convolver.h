#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/fade.h"

#include <span>

/// Turns every sample into a weighted sum of itself and those before it.
class VoConvolver {
public:
    static constexpr int kMaxLength = 512;

    /// From the weight of the oldest sample to that of the current one, at most `kMaxLength`. They count in
    /// proportion: their magnitudes together make 1, so that nothing gets louder. While sound passes, they
    /// fade in.
    void SetWeights(std::span<const float> weights);
    void Process(const VoChannels& input, VoChannels output);
    /// Goes on from silence, at that rate.
    void Clear(int sampleRate);
    /// Whether there is no sound that still counts.
    bool IsSilent() const;

private:
    static constexpr int kChunk = 512;
    static constexpr int kGroup = 16; ///< output samples that are worked on together
    static_assert(kChunk % kGroup == 0);

    struct Weights {
        bool operator==(const Weights&) const = default;

        int length = 1;
        float values[kMaxLength] = {1.0f};
    };
    struct Sum {
        void Process(const VoChannels& input, VoChannels output);
        void Convolve(const float* sound, float* out, int count) const;

        Weights weights;
        /// The `length - 1` last samples of each channel, then those of the chunk that is worked on. Sums read
        /// four at a time.
        alignas(16) float recent[kVoMaxChannels][kMaxLength + kChunk] = {};
    };

    void Exchange();

    Weights next_;
    bool isChanged_ = false; ///< whether `next_` isn't heard yet
    Sum sum_, before_;
    VoFade fade_; ///< from `before_` to `sum_`
};
