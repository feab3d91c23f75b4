/*
 * Turns a spectrum into graph points in separate steps that share no state. Smoothing and tilting
 * return a new spectrum, while the other two functions change the caller's array in place. The
 * conversion to heights is logarithmic, so it belongs after the steps that work on linear levels.
 */
#include "plugins/effects/analyzer/spectrum_view.h"

#include "audio/dsp/vector_ops.h"
#include "core/rounding.h"

#include <algorithm>
#include <cmath>

namespace {

/// The number of octaves from 20 Hz to 20 kHz.
constexpr double kOctaveCount = 9.9658;

// The weights follow a Gaussian curve that falls to exp(-4), about 0.018, at `radius`. `radius`
// must not be 0, because the distance is divided by it.
VoDisplaySpectrum Smooth(const VoDisplaySpectrum& spectrum, int radius) {
    // At both ends of the spectrum, fewer points contribute. So divide each sum by the sum of its weights.
    std::array<double, kVoDisplayPointCount> sums = {}, weights = {};
    for (int offset = -radius; offset <= radius; ++offset) {
        const double distance = 2.0 * offset / radius;
        const double weight = std::exp(-distance * distance);
        // Keeps `point + offset` inside the array: offset -3 starts at point 3, and offset 3
        // leaves out the last 3 points.
        const int end = std::min(kVoDisplayPointCount, kVoDisplayPointCount - offset);
        for (int point = std::max(0, -offset); point < end; ++point) {
            sums[point] += weight * spectrum[point + offset];
            weights[point] += weight;
        }
    }
    VoDisplaySpectrum smooth;
    for (int point = 0; point < kVoDisplayPointCount; ++point)
        smooth[point] = static_cast<float>(sums[point] / weights[point]);
    return smooth;
}

} // namespace

VoDisplaySpectrum VoSmoothAndTiltSpectrum(const VoDisplaySpectrum& spectrum, double smoothing,
                                          double decibelsPerOctave) {
    const int radius = VoRound<int>(smoothing * kVoDisplayPointCount);
    VoDisplaySpectrum result = radius > 2 ? Smooth(spectrum, radius) : spectrum;
    if (decibelsPerOctave >= 0.01) {
        // Spreads the tilt evenly over the points: 3 dB per octave adds up to about 29.9 dB over
        // the whole width.
        const double gainPerPoint =
            std::pow(10.0, 0.05 * decibelsPerOctave * kOctaveCount / kVoDisplayPointCount);
        double gain = 1.0;
        for (float& level : result) {
            level = static_cast<float>(level * gain);
            gain *= gainPerPoint;
        }
    }
    return result;
}

// `pointsPerBar` must be positive, or the loop would not advance.
void VoAverageWithinBars(VoDisplaySpectrum& spectrum, int pointsPerBar) {
    for (int start = 0; start + pointsPerBar <= kVoDisplayPointCount; start += pointsPerBar) {
        float* const bar = spectrum.data() + start;
        std::fill_n(bar, pointsPerBar, VoVectorSum(bar, pointsPerBar) / static_cast<float>(pointsPerBar));
    }
}

void VoConvertToGraphHeights(VoDisplaySpectrum& spectrum, double gain) {
    for (float& level : spectrum) {
        const double amplitude = level * gain;
        // An amplitude of 0.1 gives -1 / 3 + 1, about 0.67. The comparison also keeps zero away
        // from the logarithm.
        level = amplitude >= 0.001 ? static_cast<float>(std::log10(amplitude) / 3.0 + 1.0) : 0.0f;
    }
}
