/*
 * Filters each channel with an FIR filter, and crossfades when the coefficients change during
 * sound. `SetCoefficients` only stores the scaled coefficients. `Process` passes a function to the
 * crossfade that applies them, which moves the old filter to `previous_` if its history isn't
 * silent. Each filter keeps its own history, so both can process the same input during a
 * crossfade.
 */
#include "plugins/effects/convolver/convolver.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

using FloatVector = float __attribute__((vector_size(16)));

// Copying the bytes allows any address. This is needed because the position in the sound advances
// by one sample per coefficient.
FloatVector LoadVector(const float* samples) {
    FloatVector result;
    std::memcpy(&result, samples, sizeof(result));
    return result;
}

} // namespace

void VoConvolver::SetCoefficients(std::span<const float> coefficients) {
    double magnitude = 0.0;
    for (const float coefficient : coefficients)
        magnitude += std::abs(coefficient);
    // For example, {1, -3} becomes {0.25, -0.75}. Coefficients that are all 0 stay 0, without a
    // division by 0.
    const double scale = magnitude < 1e-20 ? 1.0 : 1.0 / magnitude;
    // The unused values are reset to 0, because the comparison below covers the whole array.
    nextCoefficients_ = {.length = static_cast<int>(coefficients.size()), .values = {}};
    std::ranges::transform(coefficients, nextCoefficients_.values,
                           [&](float coefficient) { return static_cast<float>(coefficient * scale); });
    hasNextCoefficients_ = nextCoefficients_ != current_.coefficients;
}

void VoConvolver::ApplyNextCoefficients() {
    hasNextCoefficients_ = false;
    if (!IsSilent()) {
        previous_ = current_;
        // Fade in the new filter only after its history has been filled with samples.
        crossfade_.Start(nextCoefficients_.length);
    }
    // Move the latest samples to the end of the new history. If the new history is longer than the old one,
    // fill its start with silence.
    const int previousHistoryLength = current_.coefficients.length - 1,
              historyLength = nextCoefficients_.length - 1;
    // From length 16 to 4, the samples at 12 to 14 move to 0 to 2. From 4 to 16, those at 0 to 2
    // move to 12 to 14, and 0 to 11 become silent. The ranges can overlap, hence `memmove`.
    const int commonLength = std::min(previousHistoryLength, historyLength);
    for (auto& history : current_.history) {
        std::memmove(history + historyLength - commonLength, history + previousHistoryLength - commonLength,
                     sizeof(float) * static_cast<std::size_t>(commonLength));
        std::fill_n(history, historyLength - commonLength, 0.0f);
    }
    // The old length is needed until here, to find the samples in the history.
    current_.coefficients = nextCoefficients_;
}

void VoConvolver::Clear(int sampleRate) {
    std::memset(current_.history, 0, sizeof(current_.history));
    crossfade_ = VoCrossfade(sampleRate);
}

bool VoConvolver::IsSilent() const {
    return std::ranges::all_of(current_.history, [&](const auto& channel) {
        return std::all_of(channel, channel + current_.coefficients.length - 1,
                           [](float sample) { return sample == 0.0f; });
    });
}

void VoConvolver::Process(const VoChannels& input, VoChannels output) {
    const auto applyChanges = [&] {
        if (hasNextCoefficients_)
            ApplyNextCoefficients();
    };
    const auto processOld = [&](const VoChannels& in, VoChannels out) { previous_.Process(in, out); };
    const auto processNew = [&](const VoChannels& in, VoChannels out) { current_.Process(in, out); };
    crossfade_.Process(input, output, applyChanges, processOld, processNew);
}

void VoConvolver::Filter::Process(const VoChannels& input, VoChannels output) {
    const int historyLength = coefficients.length - 1;
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        float* sound = history[channel];
        for (int begin = 0; begin < input.GetLength(); begin += kMaxBlockFrames) {
            const int count = std::min(input.GetLength() - begin, kMaxBlockFrames);
            std::copy_n(input[channel] + begin, count, sound + historyLength);
            Convolve(sound, output[channel] + begin, count);
            // The end of this block becomes the history of the next one.
            std::copy(sound + count, sound + count + historyLength, sound);
        }
    }
}

void VoConvolver::Filter::Convolve(const float* sound, float* out, int count) const {
    const auto& [length, values] = coefficients;
    constexpr int kPartialSumLength = 64; // partial sums reduce rounding errors
    // The last group is also computed in full, but only the requested samples are written. For a
    // `count` of 20, the second group yields 16 samples and stores 4. The extra input samples that
    // it reads still lie within the history array.
    for (int begin = 0; begin < count; begin += kGroupSize) {
        FloatVector sums[kGroupSize / 4] = {};
        for (int start = 0; start < length; start += kPartialSumLength) {
            FloatVector partialSums[kGroupSize / 4] = {};
            for (int i = start; i < std::min(start + kPartialSumLength, length); ++i)
                for (int j = 0; j < kGroupSize / 4; ++j)
                    partialSums[j] += values[i] * LoadVector(sound + begin + i + 4 * j);
            for (int j = 0; j < kGroupSize / 4; ++j)
                sums[j] += partialSums[j];
        }
        std::memcpy(out + begin, sums,
                    sizeof(float) * static_cast<std::size_t>(std::min(count - begin, kGroupSize)));
    }
}
