#include "audio/envelope/envelope_computer.h"

#include "core/error/exception.h"
#include "core/rounding.h"
#include "core/wide.h"

#include <limits>
#include <optional>
#include <tuple>

namespace {

constexpr double kFlat = 1e-20; ///< heights and curvatures below this make a straight line
constexpr double kEndless = std::numeric_limits<double>::infinity();

/// Points that share an x are kept a little apart. What lies between them is a jump and no steep line: it has
/// no slope that its neighbours could go on with.
bool IsJump(const VoEnvelopeData& data, std::size_t from) {
    const double width = data.points[from + 1].x - data.points[from].x;
    return !(width > 1e-9 * std::max(0.0, data.xMax - data.xMin));
}

/// Joins two curves smoothly. One that is nearly upright there would throw the join far out of the range and
/// counts as a jump too.
VoPolynomialCurve Join(const VoEnvelopeData& data, double width, double y0, double slope0, double y1,
                       double slope1) {
    const double steepest = 100.0 * (data.yMax - data.yMin) / width;
    const auto limit = [&](double slope) { return std::abs(slope) <= steepest ? slope : 0.0; };
    return VoPolynomialCurve::Join(width, y0, limit(slope0), y1, limit(slope1));
}

/// Smooth segments need their neighbours' slopes; until these are known they are level.
VoEnvelopeCurve Connect(const VoEnvelopePoint& from, const VoEnvelopePoint& to) {
    const double width = to.x - from.x;
    const double height = to.y - from.y;
    const double rise = height / width;
    const double c = from.c;
    const bool isFree = from.type == VoEnvelopeType::kFree1;
    if (from.type == VoEnvelopeType::kSmooth1 || std::abs(height) < kFlat)
        return VoPolynomialCurve{.c0 = from.y};
    if (std::abs(c) < kFlat && (!isFree || std::abs(from.cx) < kFlat))
        return VoPolynomialCurve{.c0 = from.y, .c1 = rise};
    switch (from.type) {
    case VoEnvelopeType::kMode1:
        return VoPolynomialCurve{.c0 = from.y, .c1 = rise * (1.0 - c), .c2 = rise * c / width};
    case VoEnvelopeType::kMode2: {
        // c * t^4 + (1 - c) * t, and for negative curvatures the same turned about the middle.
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
    return VoBezierCurve::Through(width, from.y, height, width * (1.0 + from.cx) * 0.5,
                                  height * (1.0 + c) * 0.5);
}

/// What lies before the first point, between the points and after the last one.
VoVector<VoEnvelopeSegment> ConnectPoints(const VoEnvelopeData& data) {
    const auto& points = data.points;
    VoVector<VoEnvelopeSegment> segments;
    segments.push_back({points[0].x, points[0].x, VoPolynomialCurve{.c0 = points[0].y}});
    for (std::size_t i = 0; i + 1 < points.size(); ++i) {
        if (points[i].type < VoEnvelopeType::kMode1 || points[i].type >= VoEnvelopeType::kCount)
            VoThrow(VoTranslate("Invalid control point type."));
        segments.push_back(
            {points[i].x, points[i + 1].x,
             IsJump(data, i) ? VoPolynomialCurve{.c0 = points[i].y} : Connect(points[i], points[i + 1])});
    }
    segments.push_back({points.back().x, kEndless, VoPolynomialCurve{.c0 = points.back().y}});

    for (std::size_t i = 0; i + 1 < points.size(); ++i)
        if (points[i].type == VoEnvelopeType::kSmooth1 && !IsJump(data, i)) {
            const double x0 = points[i].x;
            const double x1 = points[i + 1].x;
            segments[i + 1].curve = Join(data, x1 - x0, points[i].y, segments[i].SlopeAt(x0), points[i + 1].y,
                                         segments[i + 2].SlopeAt(x1));
            segments[i + 1].isSmooth = true;
        }
    return segments;
}

/// The curve that takes the place of the corner at a point, if it is to be rounded.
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
    // Nothing to round but errors of rounding.
    const double level = 1e-9 * (data.yMax - data.yMin);
    if (!(width > 0.0) || (std::abs(y0 - y1) <= level && std::abs(y0 - point.y) <= level))
        return std::nullopt;

    const double slope0 = before.SlopeAt(left);
    const double slope1 = after.SlopeAt(right);
    if (point.smoothingType == VoEnvelopeSmoothingType::kMode1) {
        // Where the tangents of both sides meet; not a number when they are parallel.
        const double meeting = (y0 - y1 + width * slope1) / (slope1 - slope0);
        if (meeting >= 0.001 && meeting <= width - 0.001)
            return VoEnvelopeSegment{
                left, right, VoBezierCurve::Through(width, y0, y1 - y0, meeting, meeting * slope0), true};
    }
    return VoEnvelopeSegment{left, right, Join(data, width, y0, slope0, y1, slope1), true};
}

template <class Number>
[[gnu::always_inline]] inline void FillByCurve(const VoEnvelopeSegment& segment, Number* out, int count,
                                               double x, double step) {
    std::visit(
        [=](const auto& curve) {
            const auto local = curve; // which no output changes
            for (int i = 0; i < count; ++i)
                out[i] = static_cast<Number>(local.ValueAt(x - segment.start + i * step));
        },
        segment.curve);
}

VO_WIDE void FillPart(const VoEnvelopeSegment& segment, float* out, int count, double x, double step) {
    FillByCurve(segment, out, count, x, step);
}
VO_WIDE void FillPart(const VoEnvelopeSegment& segment, double* out, int count, double x, double step) {
    FillByCurve(segment, out, count, x, step);
}

} // namespace

void VoEnvelopeComputer::Build(const VoEnvelopeData& data) {
    const auto& points = data.points;
    VoVector<VoEnvelopeSegment> segments;
    double silentFrom = kEndless;
    if (points.size() < 2) {
        const double y = points.empty() ? (data.yMin + data.yMax) * 0.5 : points[0].y;
        segments.push_back({0.0, kEndless, VoPolynomialCurve{.c0 = y}});
    } else {
        const VoVector<VoEnvelopeSegment> sharp = ConnectPoints(data);
        for (std::size_t i = 0; i < points.size(); ++i) {
            VoEnvelopeSegment segment = sharp[i];
            double end = points[i].x;
            const auto corner = RoundCorner(data, i, sharp[i], sharp[i + 1]);
            if (corner)
                segment.end = corner->start;
            segments.push_back(segment);
            if (corner) {
                segments.push_back(*corner);
                end = corner->end;
            }
            // The points tell, whatever a smooth curve does between two of them that are 0.
            silentFrom = std::abs(points[i].y) < kVoNothing ? std::min(silentFrom, end) : kEndless;
        }
        segments.push_back(sharp.back());
    }
    segments_ = std::move(segments);
    std::tie(lowest_, highest_) = std::minmax(data.yMin, data.yMax);
    for (const VoEnvelopePoint& point : points) {
        lowest_ = std::min(lowest_, point.y);
        highest_ = std::max(highest_, point.y);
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
    Hold(segment, &y, 1);
    return y;
}

template <class Number>
void VoEnvelopeComputer::Hold(const VoEnvelopeSegment& segment, Number* values, int count) const {
    if (!segment.isSmooth)
        return;
    const auto lowest = static_cast<Number>(lowest_), highest = static_cast<Number>(highest_);
    for (int i = 0; i < count; ++i)
        values[i] = std::clamp(values[i], lowest, highest);
}

template <class Number>
void VoEnvelopeComputer::Fill(Number* out, int count, double x, double step) const {
    while (count > 0) {
        const VoEnvelopeSegment& segment = FindSegment(x);
        const double left = std::max(std::ceil((segment.end - x) / step), 1.0);
        const int run = left < count ? static_cast<int>(left) : count;
        FillPart(segment, out, run, x, step);
        Hold(segment, out, run);
        out += run;
        count -= run;
        x += run * step;
    }
}

void VoEnvelopeComputer::Read(double* places, int count) const {
    for (int done = 0; done < count;) {
        const VoEnvelopeSegment& segment = FindSegment(places[done]);
        const double begin = &segment == &segments_.front() ? -kEndless : (&segment - 1)->end;
        int end = done + 1;
        while (end < count && places[end] >= begin && places[end] < segment.end)
            ++end;
        std::visit(
            [=, start = segment.start](const auto& curve) {
                for (int i = done; i < end; ++i)
                    places[i] = curve.ValueAt(places[i] - start);
            },
            segment.curve);
        Hold(segment, places + done, end - done);
        done = end;
    }
}

template void VoEnvelopeComputer::Fill(float* out, int count, double x, double step) const;
template void VoEnvelopeComputer::Fill(double* out, int count, double x, double step) const;
