#include "audio/envelope/envelope_computer.h"

#include "core/error/exception.h"
#include "core/rounding.h"
#include "core/simd.h"

#include <limits>
#include <optional>
#include <tuple>

namespace {

constexpr double kFlatTolerance = 1e-20; ///< smaller heights and curvatures count as 0
constexpr double kInfinity = std::numeric_limits<double>::infinity();

/// Returns whether the curve jumps from point `from` to the next one, because both have nearly the same x.
/// (`Normalize` leaves a tiny distance between them.) The slope over this distance is meaningless, so smooth
/// neighboring segments must not continue it.
bool IsJump(const VoEnvelopeData& data, std::size_t from) {
    const double width = data.points[from + 1].x - data.points[from].x;
    return !(width > 1e-9 * std::max(0.0, data.xMax - data.xMin));
}

/// Returns a curve that continues the slopes of its neighbors. Nearly vertical slopes are replaced by 0,
/// because the curve would otherwise overshoot far beyond the y range.
VoPolynomialCurve JoinSmoothly(const VoEnvelopeData& data, double width, double y0, double slope0, double y1,
                               double slope1) {
    const double maxSlope = 100.0 * (data.yMax - data.yMin) / width;
    const auto flattenIfTooSteep = [&](double slope) { return std::abs(slope) <= maxSlope ? slope : 0.0; };
    return VoPolynomialCurve::CreateHermite(width, y0, flattenIfTooSteep(slope0), y1,
                                            flattenIfTooSteep(slope1));
}

/// Returns the curve between two points. For a smooth curve, only returns a constant as a placeholder.
/// `CreateSegments` computes the smooth curve later, because it depends on the slopes of the neighboring
/// segments.
VoEnvelopeCurve CreateCurve(const VoEnvelopePoint& from, const VoEnvelopePoint& to) {
    const double width = to.x - from.x;
    const double height = to.y - from.y;
    const double rise = height / width;
    const double c = from.c;
    const bool isFree = from.type == VoEnvelopeType::kFree1;
    if (from.type == VoEnvelopeType::kSmooth1 || std::abs(height) < kFlatTolerance)
        return VoPolynomialCurve{.c0 = from.y};
    if (std::abs(c) < kFlatTolerance && (!isFree || std::abs(from.cx) < kFlatTolerance))
        return VoPolynomialCurve{.c0 = from.y, .c1 = rise};
    switch (from.type) {
    case VoEnvelopeType::kMode1:
        return VoPolynomialCurve{.c0 = from.y, .c1 = rise * (1.0 - c), .c2 = rise * c / width};
    case VoEnvelopeType::kMode2: {
        // For positive curvatures, the curve is c * t^4 + (1 - c) * t, with t from 0 to 1. For negative
        // curvatures, it is the same curve, rotated by 180° around its middle.
        const double width2 = width * width;
        const double c4 = rise * c / (width2 * width);
        if (c > 0.0)
            return VoPolynomialCurve{.c0 = from.y, .c1 = rise * (1.0 - c), .c4 = c4};
        return VoPolynomialCurve{from.y, rise * (1.0 - 3.0 * c), 6.0 * rise * c / width,
                                 -4.0 * rise * c / width2, c4};
    }
    case VoEnvelopeType::kMode3:
        return VoArcCurve{width, from.y, height, std::exp(3.0 * c)};
    case VoEnvelopeType::kFree1:
    case VoEnvelopeType::kSmooth1:
    case VoEnvelopeType::kCount:
        break;
    }
    return VoBezierCurve::CreateFromControlPoint(width, from.y, height, width * (1.0 + from.cx) * 0.5,
                                                 height * (1.0 + c) * 0.5);
}

/// Returns the segments before the first point, between the points, and after the last point.
VoVector<VoEnvelopeSegment> CreateSegments(const VoEnvelopeData& data) {
    const auto& points = data.points;
    VoVector<VoEnvelopeSegment> segments;
    segments.push_back({points[0].x, points[0].x, VoPolynomialCurve{.c0 = points[0].y}});
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        if (points[i].type < VoEnvelopeType::kMode1 || points[i].type >= VoEnvelopeType::kCount)
            VoThrow(VoTranslate("Invalid control point type."));
        segments.push_back(
            {points[i].x, points[i + 1].x,
             IsJump(data, i) ? VoPolynomialCurve{.c0 = points[i].y} : CreateCurve(points[i], points[i + 1])});
    }
    segments.push_back({points.back().x, kInfinity, VoPolynomialCurve{.c0 = points.back().y}});

    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        if (points[i].type == VoEnvelopeType::kSmooth1 && !IsJump(data, i)) {
            const double x0 = points[i].x;
            const double x1 = points[i + 1].x;
            segments[i + 1].curve = JoinSmoothly(data, x1 - x0, points[i].y, segments[i].SlopeAt(x0),
                                                 points[i + 1].y, segments[i + 2].SlopeAt(x1));
            segments[i + 1].isSmooth = true;
        }
    return segments;
}

/// Returns the curve that rounds the corner at a point, or nothing if the corner stays sharp.
std::optional<VoEnvelopeSegment> RoundCorner(const VoEnvelopeData& data, std::size_t index,
                                             const VoEnvelopeSegment& before,
                                             const VoEnvelopeSegment& after) {
    const VoEnvelopePoint& point = data.points[index];
    if (std::max(std::abs(point.smoothX1), std::abs(point.smoothX2)) < 1e-5 ||
        (index > 0 && IsJump(data, index - 1)) || (index + 1 < data.points.size() && IsJump(data, index)))
        return std::nullopt;
    const auto [left, right] = data.GetSmoothingArea(static_cast<int>(index));
    const double width = right - left;
    const double y0 = before.ValueAt(left);
    const double y1 = after.ValueAt(right);
    // If both ends of the rounded area are as high as the point, there is no corner to round. The tolerance
    // allows for rounding errors.
    const double tolerance = 1e-9 * (data.yMax - data.yMin);
    if (!(width > 0.0) || (std::abs(y0 - y1) <= tolerance && std::abs(y0 - point.y) <= tolerance))
        return std::nullopt;

    const double slope0 = before.SlopeAt(left);
    const double slope1 = after.SlopeAt(right);
    if (point.smoothingType == VoEnvelopeSmoothingType::kMode1) {
        // Computes where the tangents of both sides intersect. If they are parallel, the result is infinite
        // or NaN, and the next condition is false.
        const double intersection = (y0 - y1 + width * slope1) / (slope1 - slope0);
        if (intersection >= 0.001 && intersection <= width - 0.001)
            return VoEnvelopeSegment{left, right,
                                     VoBezierCurve::CreateFromControlPoint(width, y0, y1 - y0, intersection,
                                                                           intersection * slope0),
                                     true};
    }
    return VoEnvelopeSegment{left, right, JoinSmoothly(data, width, y0, slope0, y1, slope1), true};
}

template <class Number>
[[gnu::always_inline]] inline void FillByCurve(const VoEnvelopeSegment& segment, Number* out, int count,
                                               double x, double step) {
    std::visit(
        [=](const auto& curve) {
            const auto local = curve; // a local copy can't overlap `out`, which makes the loop faster
            for (int i = 0; i < count; ++i)
                out[i] = static_cast<Number>(local.ValueAt(x - segment.start + i * step));
        },
        segment.curve);
}

VO_VECTORIZED void FillSegment(const VoEnvelopeSegment& segment, float* out, int count, double x,
                               double step) {
    FillByCurve(segment, out, count, x, step);
}
VO_VECTORIZED void FillSegment(const VoEnvelopeSegment& segment, double* out, int count, double x,
                               double step) {
    FillByCurve(segment, out, count, x, step);
}

} // namespace

void VoEnvelopeComputer::Build(const VoEnvelopeData& data) {
    const auto& points = data.points;
    VoVector<VoEnvelopeSegment> segments;
    double silentFrom = kInfinity;
    if (points.size() < 2) {
        const double y = points.empty() ? (data.yMin + data.yMax) * 0.5 : points[0].y;
        segments.push_back({0.0, kInfinity, VoPolynomialCurve{.c0 = y}});
    } else {
        const VoVector<VoEnvelopeSegment> unrounded = CreateSegments(data);
        for (std::size_t i = 0; i < points.size(); ++i) {
            VoEnvelopeSegment segment = unrounded[i];
            double end = points[i].x;
            const auto corner = RoundCorner(data, i, unrounded[i], unrounded[i + 1]);
            if (corner)
                segment.end = corner->start;
            segments.push_back(segment);
            if (corner) {
                segments.push_back(*corner);
                end = corner->end;
            }
            // Only checks the points. The curve between silent points is constant if the caller has used
            // `FlattenSilentEnd`.
            silentFrom = std::abs(points[i].y) < kVoNegligible ? std::min(silentFrom, end) : kInfinity;
        }
        segments.push_back(unrounded.back());
    }
    segments_ = std::move(segments);
    std::tie(minimum_, maximum_) = std::minmax(data.yMin, data.yMax);
    for (const VoEnvelopePoint& point : points) {
        minimum_ = std::min(minimum_, point.y);
        maximum_ = std::max(maximum_, point.y);
    }
    silentFrom_ = silentFrom;
}

const VoEnvelopeSegment& VoEnvelopeComputer::FindSegment(double x) const {
    return *std::upper_bound(
        segments_.begin(), segments_.end() - 1, x,
        [](double value, const VoEnvelopeSegment& segment) { return value < segment.end; });
}

double VoEnvelopeComputer::ValueAt(double x) const {
    const VoEnvelopeSegment& segment = FindSegment(x);
    double y = segment.ValueAt(x);
    ClampToRange(segment, &y, 1);
    return y;
}

template <class Number>
void VoEnvelopeComputer::ClampToRange(const VoEnvelopeSegment& segment, Number* values, int count) const {
    if (!segment.isSmooth)
        return;
    const auto minimum = static_cast<Number>(minimum_), maximum = static_cast<Number>(maximum_);
    for (int i = 0; i < count; ++i)
        values[i] = std::clamp(values[i], minimum, maximum);
}

template <class Number>
void VoEnvelopeComputer::Fill(Number* out, int count, double x, double step) const {
    while (count > 0) {
        const VoEnvelopeSegment& segment = FindSegment(x);
        const double remainingInSegment = std::max(std::ceil((segment.end - x) / step), 1.0);
        const int countInSegment = remainingInSegment < count ? static_cast<int>(remainingInSegment) : count;
        FillSegment(segment, out, countInSegment, x, step);
        ClampToRange(segment, out, countInSegment);
        out += countInSegment;
        count -= countInSegment;
        x += countInSegment * step;
    }
}

void VoEnvelopeComputer::ConvertPositionsToValues(double* positions, int count) const {
    for (int done = 0; done < count;) {
        const VoEnvelopeSegment& segment = FindSegment(positions[done]);
        const double begin = &segment == &segments_.front() ? -kInfinity : (&segment - 1)->end;
        int end = done + 1;
        while (end < count && positions[end] >= begin && positions[end] < segment.end)
            ++end;
        std::visit(
            [=, start = segment.start](const auto& curve) {
                for (int i = done; i < end; ++i)
                    positions[i] = curve.ValueAt(positions[i] - start);
            },
            segment.curve);
        ClampToRange(segment, positions + done, end - done);
        done = end;
    }
}

template void VoEnvelopeComputer::Fill(float* out, int count, double x, double step) const;
template void VoEnvelopeComputer::Fill(double* out, int count, double x, double step) const;
