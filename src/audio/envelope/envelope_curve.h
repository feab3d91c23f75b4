#pragma once

#include <algorithm>
#include <cmath>
#include <variant>

// The curves between the points of an envelope. Each curve has its own x, which starts at 0. So the
// calculation is precise even at the end of a long sound, where the envelope's x is a large number of frames.

struct VoPolynomialCurve {
    double c0 = 0.0;
    double c1 = 0.0;
    double c2 = 0.0;
    double c3 = 0.0;
    double c4 = 0.0;

    /// Creates a cubic curve from height `y0` to `y1`, with the given slopes at its ends.
    static VoPolynomialCurve CreateHermite(double width, double y0, double slope0, double y1, double slope1) {
        const double rise = (y1 - y0) / width;
        const double c2 = (3.0 * rise - 2.0 * slope0 - slope1) / width;
        return {y0, slope0, c2, ((rise - slope0) / width - c2) / width};
    }

    double ValueAt(double x) const { return (((c4 * x + c3) * x + c2) * x + c1) * x + c0; }
    double SlopeAt(double x) const { return ((4.0 * c4 * x + 3.0 * c3) * x + 2.0 * c2) * x + c1; }
};

/// A quarter of a superellipse. It is horizontal at one end and vertical at the other.
struct VoArcCurve {
    double width;
    double y0;
    double height;
    double power; ///< above 1, the curve starts horizontally; below 1, vertically

    double ValueAt(double x) const {
        const double t = std::clamp(x / width, 0.0, 1.0);
        return y0 + height * (1.0 - std::pow(1.0 - std::pow(t, power), 1.0 / power));
    }
    /// Returns the slope over a small step, because the exact slope is infinite at the vertical end.
    double SlopeAt(double x) const {
        const double step = (x < 0.5 * width ? 1e-10 : -1e-10) * width;
        return (ValueAt(x + step) - ValueAt(x)) / step;
    }
};

/// A quadratic Bezier curve. A parameter u from 0 to 1 determines its points:
///
///     x = 2 * x1 * u + x2 * u * u
///     y = y0 + y1 * u + y2 * u * u
struct VoBezierCurve {
    double x1;
    double x2;
    double y0;
    double y1;
    double y2;

    /// Creates a curve from (0, y0) to (width, y0 + height) with the control point (controlX, y0 + controlY).
    static VoBezierCurve CreateFromControlPoint(double width, double y0, double height, double controlX,
                                                double controlY) {
        return {controlX, width - 2.0 * controlX, y0, 2.0 * controlY, height - 2.0 * controlY};
    }

    double ValueAt(double x) const {
        const double u = FindParameter(x);
        return (y2 * u + y1) * u + y0;
    }
    /// Returns the slope, which is infinite where the curve is vertical.
    double SlopeAt(double x) const { return (2.0 * y2 * FindParameter(x) + y1) / (2.0 * ComputeRoot(x)); }

private:
    double ComputeRoot(double x) const { return std::sqrt(std::max(0.0, x1 * x1 + x2 * x)); }
    double FindParameter(double x) const { return x > 0.0 ? x / (x1 + ComputeRoot(x)) : 0.0; }
};

using VoEnvelopeCurve = std::variant<VoPolynomialCurve, VoArcCurve, VoBezierCurve>;

struct VoEnvelopeSegment {
    double start; ///< the envelope's x where the curve's own x is 0
    double end;   ///< the envelope's x at the end, exclusive
    VoEnvelopeCurve curve;
    bool isSmooth = false; ///< the curve continues the slopes of its neighbors, and may overshoot

    double ValueAt(double x) const {
        return std::visit([&](const auto& kind) { return kind.ValueAt(x - start); }, curve);
    }
    double SlopeAt(double x) const {
        return std::visit([&](const auto& kind) { return kind.SlopeAt(x - start); }, curve);
    }
};
