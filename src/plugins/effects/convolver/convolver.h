#pragma once

#include "audio/dsp/channels.h"
#include "audio/dsp/crossfade.h"

#include <span>

/// An FIR filter. Each output sample is a weighted sum of the current and the previous input samples.
class VoConvolver {
public:
    static constexpr int kMaxLength = 512;

    /// Sets up to `kMaxLength` coefficients. The first coefficient is for the oldest sample, and the last one
    /// for the current sample. The coefficients are scaled so that their absolute values add up to 1. So the
    /// output never has higher peaks than the input. If sound is playing, crossfades to the new coefficients.
    void SetCoefficients(std::span<const float> coefficients);
    void Process(const VoChannels& input, VoChannels output);
    /// Clears the previous samples. `sampleRate` is in Hz.
    void Clear(int sampleRate);
    /// Returns whether all previous samples that affect the output are 0.
    bool IsSilent() const;

private:
    static constexpr int kMaxBlockFrames = 512;
    static constexpr int kGroupSize = 16; ///< output samples that are computed together
    static_assert(kMaxBlockFrames % kGroupSize == 0);

    struct Coefficients {
        bool operator==(const Coefficients&) const = default;

        int length = 1;
        float values[kMaxLength] = {1.0f};
    };
    struct Filter {
        void Process(const VoChannels& input, VoChannels output);
        void Convolve(const float* sound, float* out, int count) const;

        Coefficients coefficients;
        /// The last `length - 1` samples of each channel, followed by the current block.
        alignas(16) float history[kVoMaxChannels][kMaxLength + kMaxBlockFrames] = {};
    };

    void ApplyNextCoefficients();

    Coefficients nextCoefficients_;
    bool hasNextCoefficients_ = false; ///< whether `nextCoefficients_` still has to be applied
    Filter current_, previous_;
    VoCrossfade crossfade_;
};
