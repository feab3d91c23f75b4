#pragma once

#include <algorithm>
#include <cmath>
#include <variant>

// The curves that envelopes are made of. Each knows only the distance `s` from where it starts: that keeps it
// exact where x counts the frames of a long sound.

struct VoPolynomialCurve {
    double c0 = 0.0;
    double c1 = 0.0;
    double c2 = 0.0;
    double c3 = 0.0;
    double c4 = 0.0;

    /// Joins two heights with the slopes that are given.
    static VoPolynomialCurve Join(double width, double y0, double slope0, double y1, double slope1) {
        const double rise = (y1 - y0) / width;
        const double c2 = (3.0 * rise - 2.0 * slope0 - slope1) / width;
        return {y0, slope0, c2, ((rise - slope0) / width - c2) / width};
    }

    double ValueAt(double s) const { return (((c4 * s + c3) * s + c2) * s + c1) * s + c0; }
    double SlopeAt(double s) const { return ((4.0 * c4 * s + 3.0 * c3) * s + 2.0 * c2) * s + c1; }
};

/// A quarter of a superellipse: level at one end, upright at the other.
struct VoArcCurve {
    double width;
    double y0;
    double height;
    double power; ///< above 1 the curve starts level, below 1 upright

    double ValueAt(double s) const {
        const double t = std::clamp(s / width, 0.0, 1.0);
        return y0 + height * (1.0 - std::pow(1.0 - std::pow(t, power), 1.0 / power));
    }
    /// Over a small step, since the upright end has no slope.
    double SlopeAt(double s) const {
        const double step = (s < 0.5 * width ? 1e-10 : -1e-10) * width;
        return (ValueAt(s + step) - ValueAt(s)) / step;
    }
};

/// A quadratic Bezier curve: s = 2 * x1 * u + x2 * u * u, y = y0 + y1 * u + y2 * u * u.
struct VoBezierCurve {
    double x1;
    double x2;
    double y0;
    double y1;
    double y2;

    /// From (0, y0) to (width, y0 + height) by the control point (controlX, y0 + controlY).
    static VoBezierCurve Through(double width, double y0, double height, double controlX, double controlY) {
        return {controlX, width - 2.0 * controlX, y0, 2.0 * controlY, height - 2.0 * controlY};
    }

    double ValueAt(double s) const {
        const double u = ParameterAt(s);
        return (y2 * u + y1) * u + y0;
    }
    /// Infinite where the curve is upright.
    double SlopeAt(double s) const { return (2.0 * y2 * ParameterAt(s) + y1) / (2.0 * RootAt(s)); }

private:
    double RootAt(double s) const { return std::sqrt(std::max(0.0, x1 * x1 + x2 * s)); }
    double ParameterAt(double s) const { return s > 0.0 ? s / (x1 + RootAt(s)) : 0.0; }
};

using VoEnvelopeCurve = std::variant<VoPolynomialCurve, VoArcCurve, VoBezierCurve>;

struct VoEnvelopeSegment {
    double start; ///< the x from which the curve counts its distances
    double end;   ///< the first x that belongs to the next segment
    VoEnvelopeCurve curve;
    bool isSmooth = false; ///< joins others, for which it may swing out of the envelope's range

    double ValueAt(double x) const {
        return std::visit([&](const auto& kind) { return kind.ValueAt(x - start); }, curve);
    }
    double SlopeAt(double x) const {
        return std::visit([&](const auto& kind) { return kind.SlopeAt(x - start); }, curve);
    }
};
