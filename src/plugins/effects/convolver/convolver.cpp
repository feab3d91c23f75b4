#include "plugins/effects/convolver/convolver.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

using Floats = float __attribute__((vector_size(16)));

Floats Load(const float* samples) {
    Floats result;
    std::memcpy(&result, samples, sizeof(result));
    return result;
}

} // namespace

void VoConvolver::SetWeights(std::span<const float> weights) {
    double magnitude = 0.0;
    for (const float weight : weights)
        magnitude += std::abs(weight);
    const double scale = magnitude < 1e-20 ? 1.0 : 1.0 / magnitude;
    next_ = {.length = static_cast<int>(weights.size()), .values = {}};
    std::ranges::transform(weights, next_.values,
                           [&](float weight) { return static_cast<float>(weight * scale); });
    isChanged_ = next_ != sum_.weights;
}

void VoConvolver::Exchange() {
    isChanged_ = false;
    if (!IsSilent()) {
        before_ = sum_;
        fade_.Start(next_.length); // until no sum misses samples
    }
    // The last samples go on to count, as many as both have room for.
    const int oldCount = sum_.weights.length - 1, count = next_.length - 1;
    const int kept = std::min(oldCount, count);
    for (auto& recent : sum_.recent) {
        std::memmove(recent + count - kept, recent + oldCount - kept,
                     sizeof(float) * static_cast<std::size_t>(kept));
        std::fill_n(recent, count - kept, 0.0f);
    }
    sum_.weights = next_;
}

void VoConvolver::Clear(int sampleRate) {
    std::memset(sum_.recent, 0, sizeof(sum_.recent));
    fade_ = VoFade(sampleRate);
}

bool VoConvolver::IsSilent() const {
    return std::ranges::all_of(sum_.recent, [&](const auto& channel) {
        return std::all_of(channel, channel + sum_.weights.length - 1,
                           [](float sample) { return sample == 0.0f; });
    });
}

void VoConvolver::Process(const VoChannels& input, VoChannels output) {
    const auto exchange = [&] {
        if (isChanged_)
            Exchange();
    };
    const auto playOld = [&](const VoChannels& in, VoChannels out) { before_.Process(in, out); };
    const auto play = [&](const VoChannels& in, VoChannels out) { sum_.Process(in, out); };
    fade_.Process(input, output, exchange, playOld, play);
}

void VoConvolver::Sum::Process(const VoChannels& input, VoChannels output) {
    const int kept = weights.length - 1;
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        float* sound = recent[channel];
        for (int done = 0; done < input.GetLength(); done += kChunk) {
            const int count = std::min(input.GetLength() - done, kChunk);
            std::copy_n(input[channel] + done, count, sound + kept);
            Convolve(sound, output[channel] + done, count);
            std::copy(sound + count, sound + count + kept, sound);
        }
    }
}

void VoConvolver::Sum::Convolve(const float* sound, float* out, int count) const {
    const auto& [length, values] = weights;
    constexpr int kPart = 64; // short sums, added up, round less than a long one
    for (int done = 0; done < count; done += kGroup) {
        Floats sums[kGroup / 4] = {};
        for (int start = 0; start < length; start += kPart) {
            Floats parts[kGroup / 4] = {};
            for (int i = start; i < std::min(start + kPart, length); ++i)
                for (int j = 0; j < kGroup / 4; ++j)
                    parts[j] += values[i] * Load(sound + done + i + 4 * j);
            for (int j = 0; j < kGroup / 4; ++j)
                sums[j] += parts[j];
        }
        std::memcpy(out + done, sums,
                    sizeof(float) * static_cast<std::size_t>(std::min(count - done, kGroup)));
    }
}
