#include "plugins/effects/compressor/compressor_curve.h"

#include <numbers>

double VoCompressFullScale(double threshold, double ratio) {
    return std::pow(threshold, 1.0 - 1.0 / ratio);
}

VoCompressorCurve VoMakeCompressorCurve(double threshold, double ratio, VoKnee knee, double kneeSize) {
    constexpr double kSmallest = 1e-20;
    if (threshold >= 1.0)
        return VoHardKnee();
    const double slope = (VoCompressFullScale(threshold, ratio) - threshold) / (1.0 - threshold);
    const VoHardKnee corner = {slope, threshold * (1.0 - slope)};

    // The knee reaches equally far along both sides.
    const double start = std::max(threshold - kneeSize * 0.25 / std::numbers::sqrt2, kSmallest);
    const double reach = (threshold - start) * std::numbers::sqrt2;
    const double slant = std::sqrt(1.0 + slope * slope);
    const double width = threshold - start + reach / slant;
    if (knee == VoKnee::kHard || !(width > 0.0))
        return corner;
    if (knee == VoKnee::kLinear) {
        const double chord = (slope * (start + width) + corner.offset - start) / width;
        return VoLinearKnee{corner, chord, start * (1.0 - chord)};
    }
    // The arc turns from the slope 1 to that of the line, half of the turn before its middle.
    const double halfTurn = (1.0 - slope) / (1.0 + slope + std::numbers::sqrt2 * slant);
    return VoSoftKnee{corner, start, width, std::numbers::sqrt2 * halfTurn / reach};
}
