#include "plugins/effects/analyzer/spectrum_view.h"

#include "audio/dsp/vector_ops.h"
#include "core/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

/// A spectrum spans 1000 times its lowest frequency.
constexpr double kOctaves = 9.9658;

VoDisplaySpectrum Smooth(const VoDisplaySpectrum& spectrum, int reach) {
    // At the ends, those points count that there are.
    std::array<double, kVoDisplayPoints> sums = {}, weights = {};
    for (int offset = -reach; offset <= reach; ++offset) {
        const double distance = 2.0 * offset / reach;
        const double weight = std::exp(-distance * distance);
        const int end = std::min(kVoDisplayPoints, kVoDisplayPoints - offset);
        for (int point = std::max(0, -offset); point < end; ++point) {
            sums[point] += weight * spectrum[point + offset];
            weights[point] += weight;
        }
    }
    VoDisplaySpectrum smooth;
    for (int point = 0; point < kVoDisplayPoints; ++point)
        smooth[point] = static_cast<float>(sums[point] / weights[point]);
    return smooth;
}

} // namespace

VoDisplaySpectrum VoShapeSpectrum(const VoDisplaySpectrum& spectrum, double smoothing, double slope) {
    const int reach = VoRound<int>(smoothing * kVoDisplayPoints);
    VoDisplaySpectrum shaped = reach > 2 ? Smooth(spectrum, reach) : spectrum;
    if (slope >= 0.01) {
        const double step = std::pow(10.0, 0.05 * slope * kOctaves / kVoDisplayPoints);
        double gain = 1.0;
        for (float& level : shaped) {
            level = static_cast<float>(level * gain);
            gain *= step;
        }
    }
    return shaped;
}

void VoGroupIntoBars(VoDisplaySpectrum& spectrum, int barWidth) {
    for (int start = 0; start + barWidth <= kVoDisplayPoints; start += barWidth) {
        float* const bar = spectrum.data() + start;
        std::fill_n(bar, barWidth, VoVectorSum(bar, barWidth) / static_cast<float>(barWidth));
    }
}

void VoScaleToHeights(VoDisplaySpectrum& spectrum, double gain) {
    for (float& level : spectrum) {
        const double amplitude = level * gain;
        level = amplitude >= 0.001 ? static_cast<float>(std::log10(amplitude) / 3.0 + 1.0) : 0.0f;
    }
}
