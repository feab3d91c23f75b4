#pragma once

#include "audio/envelope/envelope_computer.h"

#include <algorithm>
#include <cmath>
#include <variant>

// How much of each level a compressor leaves. Levels and gains are linear amplitudes: full scale is 1. Knees
// bend down only, so of the lines that make one, the lowest counts.

/// Up to the threshold nothing changes. From there a straight line leads to what the ratio makes of full
/// scale.
struct VoHardKnee {
    double GainAt(double level) const { return std::min(1.0, slope + offset / level); }

    double slope = 1.0, offset = 0.0;
};

/// A second line cuts the corner.
struct VoLinearKnee {
    double GainAt(double level) const { return std::min(corner.GainAt(level), slope + offset / level); }

    VoHardKnee corner;
    double slope, offset;
};

/// An arc rounds the corner. It begins and ends in the directions of the two sides.
struct VoSoftKnee {
    double GainAt(double level) const {
        const double way = level - start;
        return way > 0.0 && way < width ? (start + RiseAfter(way)) / level : corner.GainAt(level);
    }

    VoHardKnee corner;
    double start, width;
    double curvature; ///< the arc would be level after a way of 1 / curvature

private:
    double RiseAfter(double way) const {
        const double bend = curvature * way;
        return way * (2.0 - bend) / (1.0 + std::sqrt(1.0 + bend * (2.0 - bend)));
    }
};

/// The user draws the square root of what comes out over the square root of what goes in.
struct VoDrawnShape {
    double GainAt(double level) const {
        const double root = shape.ValueAt(std::sqrt(level));
        return level > 1e-20 ? root * root / level : 1.0;
    }

    VoEnvelopeComputer shape;
};

using VoCompressorCurve = std::variant<VoHardKnee, VoLinearKnee, VoSoftKnee, VoDrawnShape>;

enum class VoKnee { kHard, kLinear, kSoft };

/// What a ratio makes of full scale.
double VoCompressFullScale(double threshold, double ratio);
/// The knee's size is from 0 to 1.
VoCompressorCurve VoMakeCompressorCurve(double threshold, double ratio, VoKnee knee, double kneeSize);
