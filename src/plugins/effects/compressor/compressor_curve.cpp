#include "plugins/effects/compressor/compressor_curve.h"

#include <numbers>

double VoGetFullScaleOutput(double threshold, double ratio) {
    return std::pow(threshold, 1.0 - 1.0 / ratio);
}

VoCompressorCurve VoCreateCompressorCurve(double threshold, double ratio, VoKnee knee, double kneeSize) {
    constexpr double kMinLevel = 1e-20;
    if (threshold >= 1.0)
        return VoHardKnee();
    const double slope = (VoGetFullScaleOutput(threshold, ratio) - threshold) / (1.0 - threshold);
    const VoHardKnee hardKnee = {slope, threshold * (1.0 - slope)};

    // The knee starts and ends at the same distance from the corner.
    const double kneeStart = std::max(threshold - kneeSize * 0.25 / std::numbers::sqrt2, kMinLevel);
    const double sideLength = (threshold - kneeStart) * std::numbers::sqrt2;
    const double lengthPerLevel = std::sqrt(1.0 + slope * slope);
    const double kneeWidth = threshold - kneeStart + sideLength / lengthPerLevel;
    if (knee == VoKnee::kHard || !(kneeWidth > 0.0))
        return hardKnee;
    if (knee == VoKnee::kLinear) {
        const double chordSlope = (slope * (kneeStart + kneeWidth) + hardKnee.offset - kneeStart) / kneeWidth;
        return VoLinearKnee{hardKnee, chordSlope, kneeStart * (1.0 - chordSlope)};
    }
    // The arc starts with a slope of 1, and ends with the slope of the line above the threshold. Half of the
    // angle between these directions determines the radius.
    const double halfAngleTangent = (1.0 - slope) / (1.0 + slope + std::numbers::sqrt2 * lengthPerLevel);
    return VoSoftKnee{hardKnee, kneeStart, kneeWidth, std::numbers::sqrt2 * halfAngleTangent / sideLength};
}
