#pragma once

#include "audio/envelope/envelope_computer.h"

#include <algorithm>
#include <cmath>
#include <variant>

// The curves of the compressor, which return the gain for an input level. Levels and gains are linear, and a
// level of 1 is full scale.
//
// `VoHardKnee` and `VoLinearKnee` consist of straight lines, which get flatter as the level rises. So their
// `GetGain` computes the gain of each line and returns the smallest one.

/// A curve with a sharp corner at the threshold. Below the threshold, the gain is 1. Above the threshold, the
/// output level rises more slowly, along a straight line. The compression ratio determines which output level
/// this line reaches for an input at full scale.
struct VoHardKnee {
    double GetGain(double level) const { return std::min(1.0, slope + offset / level); }

    double slope = 1.0, offset = 0.0;
};

/// A hard knee whose corner is replaced by a straight line.
struct VoLinearKnee {
    double GetGain(double level) const { return std::min(hardKnee.GetGain(level), slope + offset / level); }

    VoHardKnee hardKnee;
    double slope, offset;
};

/// A hard knee whose corner is replaced by a circular arc. The adjacent lines are tangents of the arc.
struct VoSoftKnee {
    double GetGain(double level) const {
        const double distance = level - kneeStart;
        return distance > 0.0 && distance < kneeWidth ? (kneeStart + GetArcHeight(distance)) / level
                                                      : hardKnee.GetGain(level);
    }

    VoHardKnee hardKnee;
    double kneeStart, kneeWidth;
    /// The square root of 2, divided by the radius of the arc. `GetArcHeight` needs the radius in this form.
    double curvature;

private:
    double GetArcHeight(double distance) const {
        const double bend = curvature * distance;
        return distance * (2.0 - bend) / (1.0 + std::sqrt(1.0 + bend * (2.0 - bend)));
    }
};

/// A curve that the user has drawn. It maps the square root of the input level to the square root of the
/// output level.
struct VoDrawnShape {
    double GetGain(double level) const {
        const double root = shape.ValueAt(std::sqrt(level));
        return level > 1e-20 ? root * root / level : 1.0;
    }

    VoEnvelopeComputer shape;
};

using VoCompressorCurve = std::variant<VoHardKnee, VoLinearKnee, VoSoftKnee, VoDrawnShape>;

enum class VoKnee { kHard, kLinear, kSoft };

/// Returns the output level for an input at full scale.
double VoGetFullScaleOutput(double threshold, double ratio);
/// Creates the curve that the parameters of the plug-in describe. `threshold` is a linear level, `ratio` is 4
/// for 4:1, and `kneeSize` is from 0 to 1.
VoCompressorCurve VoCreateCompressorCurve(double threshold, double ratio, VoKnee knee, double kneeSize);
