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
    double sum = 0.0;
    for (const float weight : weights)
        sum += std::abs(weight);
    const double scale = sum < 1e-20 ? 1.0 : 1.0 / sum;
    std::ranges::transform(weights, weights_,
                           [&](float weight) { return static_cast<float>(weight * scale); });
    if (const int length = static_cast<int>(weights.size()); length != length_) {
        length_ = length;
        Clear();
    }
}

void VoConvolver::Clear() {
    std::memset(recent_, 0, sizeof(recent_));
}

void VoConvolver::Process(const VoChannels& input, VoChannels output) {
    for (int channel = 0; channel < input.GetChannelCount(); ++channel) {
        float* recent = recent_[channel];
        for (int done = 0; done < input.GetLength(); done += kChunk) {
            const int count = std::min(input.GetLength() - done, kChunk);
            std::copy_n(input[channel] + done, count, recent + length_ - 1);
            Convolve(recent, output[channel] + done, count);
            std::copy(recent + count, recent + count + length_ - 1, recent);
        }
    }
}

void VoConvolver::Convolve(const float* recent, float* out, int count) const {
    constexpr int kPart = 64; // short sums, added up, round less than a long one
    for (int done = 0; done < count; done += kGroup) {
        Floats sums[kGroup / 4] = {};
        for (int start = 0; start < length_; start += kPart) {
            Floats parts[kGroup / 4] = {};
            for (int i = start; i < std::min(start + kPart, length_); ++i)
                for (int j = 0; j < kGroup / 4; ++j)
                    parts[j] += weights_[i] * Load(recent + done + i + 4 * j);
            for (int j = 0; j < kGroup / 4; ++j)
                sums[j] += parts[j];
        }
        std::memcpy(out + done, sums,
                    sizeof(float) * static_cast<std::size_t>(std::min(count - done, kGroup)));
    }
}
