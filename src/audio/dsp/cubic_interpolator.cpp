#include "audio/dsp/cubic_interpolator.h"

#include "core/simd.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr int kLanes = 4;
using Floats = float __attribute__((vector_size(kLanes * sizeof(float))));

Floats Load(const float* source) {
    Floats floats;
    std::memcpy(&floats, source, sizeof floats);
    return floats;
}

/// Interpolates a channel at four positions at once.
Floats InterpolateFour(const float* channel, const int* samples, Floats fraction) {
    // Loads the four samples around each position: two before it and two after it. Then transposes them, so
    // that `before`, `first`, `second` and `after` each have one sample for every position.
    const auto loadAround = [&](int index) { return Load(channel + samples[index] - 1); };
    const Floats a = loadAround(0), b = loadAround(1), c = loadAround(2), d = loadAround(3);
    const Floats abLow = __builtin_shufflevector(a, b, 0, 4, 1, 5);
    const Floats cdLow = __builtin_shufflevector(c, d, 0, 4, 1, 5);
    const Floats abHigh = __builtin_shufflevector(a, b, 2, 6, 3, 7);
    const Floats cdHigh = __builtin_shufflevector(c, d, 2, 6, 3, 7);
    const Floats before = __builtin_shufflevector(abLow, cdLow, 0, 1, 4, 5);
    const Floats first = __builtin_shufflevector(abLow, cdLow, 2, 3, 6, 7);
    const Floats second = __builtin_shufflevector(abHigh, cdHigh, 0, 1, 4, 5);
    const Floats after = __builtin_shufflevector(abHigh, cdHigh, 2, 3, 6, 7);

    // Computes the Catmull-Rom curve: a straight line from `first` to `second`, plus a correction for the
    // curvature at both samples.
    const Floats inverseFraction = 1 - fraction;
    const Floats firstCurvature = (before - first) + (second - first);
    const Floats secondCurvature = (first - second) + (after - second);
    return (inverseFraction * first + fraction * second) -
           0.5F * fraction * inverseFraction *
               (inverseFraction * firstCurvature + fraction * secondCurvature);
}

} // namespace

VO_VECTORIZED void VoCubicInterpolator::Interpolate(const float* channel, float* out, int count) const {
    int i = 0;
    for (; i + kLanes <= count; i += kLanes) {
        const Floats samples = InterpolateFour(channel, samples_ + i, Load(fractions_ + i));
        std::memcpy(out + i, &samples, sizeof samples);
    }
    if (i == count)
        return;
    int lastSamples[kLanes];
    Floats lastFractions = {};
    for (int lane = 0; lane < kLanes; ++lane) {
        const int index = std::min(i + lane, count - 1);
        lastSamples[lane] = samples_[index];
        lastFractions[lane] = fractions_[index];
    }
    const Floats samples = InterpolateFour(channel, lastSamples, lastFractions);
    std::memcpy(out + i, &samples, static_cast<std::size_t>(count - i) * sizeof(float));
}
