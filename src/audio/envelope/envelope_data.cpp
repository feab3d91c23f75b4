/*
 * Edits, measures, saves and loads the points behind a curve. Loading ends in `Normalize`, which
 * clamps the points and puts them in order by x. The queries here and `VoEnvelopeComputer` rely on
 * that order, so code that changes x must restore it before evaluating the curve. The spans
 * computed here tell the computer how much of a corner to round. The ranges aren't stored with the
 * points, so they must be set before loading.
 */
#include "audio/envelope/envelope_data.h"

#include "audio/envelope/envelope_computer.h"
#include "core/rounding.h"
#include "data/xml/item.h"

#include <algorithm>
#include <cmath>

namespace {

// With an x range of 0 to 1, `IsJump` treats widths up to 1e-9 as a jump, so two points this far
// apart form a step instead of a steep slope.
constexpr double kMinPointDistance = 1e-10;

bool IsFixed(const VoEnvelopePoint& point) {
    return (point.flags & kVoPointFixedX) && (point.flags & kVoPointFixedY);
}

// Leaves out values near 0. This loses nothing noticeable, because `LoadPoint` reads a missing
// number as 0.
void SaveNumber(VoXMLItem& item, const VoString& name, double value) {
    if (std::abs(value) >= kVoNegligible)
        item.SetNumber(name, value);
}

void SavePoint(VoXMLItem& item, const VoEnvelopePoint& point) {
    SaveNumber(item, "x", point.x);
    SaveNumber(item, "y", point.y);
    SaveNumber(item, "c", point.c);
    SaveNumber(item, "cx", point.cx);
    item.SetAttribute("Type", VoGetName(point.type));
    item.SetInteger("Flags", point.flags);
    item.SetAttribute("SmoothingType", VoGetName(point.smoothingType));
    SaveNumber(item, "SmoothX1", point.smoothX1);
    if (!(point.flags & kVoPointLockSides))
        SaveNumber(item, "SmoothX2", point.smoothX2);
}

VoEnvelopePoint LoadPoint(const VoXMLItem& item) {
    // Without "Flags", the default flags of this new point are combined with "fixed": fixed = 1
    // gives 1 | 4 | 8 = 13. A stored "Flags" replaces the defaults entirely.
    VoEnvelopePoint point;
    point.x = item.GetNumber("x", 0.0);
    point.y = item.GetNumber("y", 0.0);
    point.c = std::clamp(item.GetNumber("c", 0.0), -1.0, 1.0);
    point.cx = std::clamp(item.GetNumber("cx", 0.0), -1.0, 1.0);
    if (const VoString* type = item.FindAttribute("Type"))
        point.type = VoParseEnum<VoEnvelopeType>(*type);
    else // older settings have no "Type"
        point.type = std::abs(point.c) < kVoNegligible ? VoEnvelopeType::kMode2 : VoEnvelopeType::kMode3;
    // Older settings have no "Flags". They only store the flags for fixed coordinates, in "fixed".
    point.flags =
        static_cast<std::uint8_t>(item.FindAttribute("Flags") ? item.GetInteger("Flags", 0)
                                                              : item.GetInteger("fixed", 0) | point.flags);
    point.smoothingType = VoParseEnum<VoEnvelopeSmoothingType>(item.GetAttribute("SmoothingType"));
    point.smoothX1 = item.GetNumber("SmoothX1", 0.0);
    // Needs the flags from above: with locked sides, `SavePoint` writes no "SmoothX2".
    point.smoothX2 = (point.flags & kVoPointLockSides) ? point.smoothX1 : item.GetNumber("SmoothX2", 0.0);
    return point;
}

} // namespace

// Appends both points at the back, so the result is only sorted if the list was empty before.
void VoEnvelopeData::AddEndPoints(double firstY, double lastY) {
    for (const auto& [x, y] : {std::pair(xMin, firstY), std::pair(xMax, lastY)}) {
        VoEnvelopePoint point{.x = x, .y = y};
        point.flags |= kVoPointFixedX;
        points.push_back(point);
    }
}

// The curvatures and smoothing amounts are relative to the distances between points, so they stay
// valid. A negative factor would reverse the order of the points.
void VoEnvelopeData::ScaleX(double factor) {
    for (VoEnvelopePoint& point : points)
        point.x *= factor;
    xMin *= factor;
    xMax *= factor;
}

void VoEnvelopeData::ScaleY(double factor) {
    for (VoEnvelopePoint& point : points)
        point.y *= factor;
    yMin *= factor;
    yMax *= factor;
}

void VoEnvelopeData::Normalize() {
    for (VoEnvelopePoint& point : points) {
        // With this nesting, a NaN becomes `xMin`, because both comparisons with it are false.
        point.x = std::max(xMin, std::min(point.x, xMax));
        point.y = std::max(yMin, std::min(point.y, yMax));
    }
    // Must be checked before the loop changes any x. Points with equal x count as sorted, so they
    // keep their order and skip the tie rule of `SortPoints`.
    const bool wasSorted = std::ranges::is_sorted(points, {}, &VoEnvelopePoint::x);
    // If a point is at or after the next point, moves it to just before the next point. For example, the user
    // may have dragged a point past its neighbor.
    for (std::size_t i = 0; i < points.size(); ++i) {
        if (i > 0 && points[i - 1].x >= points[i].x)
            points[i].x = points[i - 1].x + kMinPointDistance;
        if (i + 1 < points.size() && points[i].x >= points[i + 1].x)
            points[i].x = points[i + 1].x - kMinPointDistance;
    }
    if (!wasSorted)
        SortPoints();
}

void VoEnvelopeData::SortPoints() {
    std::ranges::stable_sort(points, [](const VoEnvelopePoint& a, const VoEnvelopePoint& b) {
        return a.x != b.x ? a.x < b.x : !IsFixed(a) && IsFixed(b);
    });
}

void VoEnvelopeData::FlattenSilentEnd() {
    // A type shapes the curve to the next point, so the segment that falls to the first silent
    // point keeps its form.
    for (auto point = points.rbegin(); point != points.rend() && std::abs(point->y) < kVoNegligible; ++point)
        point->type = VoEnvelopeType::kMode2;
}

double VoEnvelopeData::ValueAt(double x) const {
    return VoEnvelopeComputer(*this).ValueAt(x);
}

// With points at 0, 0.5 and 1, x = 0.5 gives 1, but x = 1 gives 3, which isn't a valid index.
int VoEnvelopeData::FindPointBefore(double x) const {
    const auto after =
        std::ranges::find_if(points, [&](const VoEnvelopePoint& point) { return point.x > x; });
    return static_cast<int>(after - points.begin()) - (after == points.end() ? 0 : 1);
}

VoEnvelopeData::Span VoEnvelopeData::GetPointSpan(int index) const {
    const auto i = static_cast<std::size_t>(index);
    const double x = points[i].x;
    const bool hasLeft = i > 0;
    const bool hasRight = i + 1 < points.size();
    double left = hasLeft ? (x - points[i - 1].x) * 0.5 : 0.0;
    double right = hasRight ? (points[i + 1].x - x) * 0.5 : left;
    if (!hasLeft)
        left = right;
    if (points[i].flags & kVoPointProportional)
        left = right = std::min(left, right);
    return {x - left, x + right};
}

VoEnvelopeData::Span VoEnvelopeData::GetSmoothingArea(int index) const {
    const VoEnvelopePoint& point = points[index];
    const Span span = GetPointSpan(index);
    // Clamped here because `LoadPoint` accepts any amount. Staying within halfway keeps the
    // rounded areas of neighboring points from overlapping.
    const double left = std::clamp(point.smoothX1, 0.0, 1.0);
    const double right = (point.flags & kVoPointLockSides) ? left : std::clamp(point.smoothX2, 0.0, 1.0);
    return {std::lerp(point.x, span.left, left), std::lerp(point.x, span.right, right)};
}

void VoEnvelopeData::Save(VoXMLItem& item) const {
    item.RemoveSubItems("Point");
    for (const VoEnvelopePoint& point : points) {
        VoXMLItem& saved = item.AppendSubItem("Point");
        SavePoint(saved, point);
        // The curve may have a step at its start. With four decimals, all points of the step could get the
        // same x. `Normalize` would then move the first point out of the range when the curve is loaded, and
        // the curve would start with another value.
        if (point.x > xMin && point.x < xMin + 1e-4)
            saved.SetAttribute("x", VoString::FromDouble(point.x, 12));
    }
}

void VoEnvelopeData::Load(const VoXMLItem& item) {
    VoVector<VoEnvelopePoint> loaded;
    VoXMLItemIterator<const VoXMLItem> children(item, "Point");
    while (const VoXMLItem* child = children.Next())
        loaded.push_back(LoadPoint(*child));
    points = std::move(loaded);
    Normalize();
}
