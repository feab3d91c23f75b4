/*
 * Places the points, curvature handles and smoothing bars of an envelope on the screen and finds
 * the one under the mouse. The hit tests take their positions from the same functions that callers
 * can use for drawing. Points, handles and bars are searched by index and the first match wins,
 * whereas a line is found through the value under the mouse. The curvature handle functions also
 * read the point after `segment`, so they must not be called for the last point.
 */
#include "gui/editors/envelope_view.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

/// Rows in the order of `VoEnvelopeType`.
constexpr VoCurvatureTraits kCurvatureTraits[] = {
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, false, true, "Fast, no curvature, provides smooth connection between neighbouring segments."},
};

/// Returns whether a coordinate, truncated to a whole pixel, is at most `tolerance` pixels away from `pixel`.
bool IsNear(double position, int pixel, int tolerance) {
    // For example, position 10.9 counts as pixel 10, so with a tolerance of 5 it is near pixel 15
    // but not near pixel 16.
    return std::abs(std::trunc(position) - pixel) <= tolerance;
}

} // namespace

const VoCurvatureTraits& VoGetCurvatureTraits(VoEnvelopeType type) {
    return VoGetTableRow(kCurvatureTraits, type);
}

bool VoCurvatureTraits::HasCurvature(const VoEnvelopePoint& point) const {
    // Curvature on an axis that the type can't adjust is ignored, so a nonzero `cx` alone doesn't
    // bend a segment whose type adjusts only Y.
    constexpr double kMinCurvature = 1e-20;
    return (isAdjustableX && std::abs(point.cx) >= kMinCurvature) ||
           (isAdjustableY && std::abs(point.c) >= kMinCurvature);
}

VoPointPrecise VoEnvelopeView::GetPointPixel(int index) const {
    return ToPixel(GetPoint(index).x, GetPoint(index).y);
}

bool VoEnvelopeView::HasCurvatureHandle(int segment) const {
    return VoGetCurvatureTraits(GetPoint(segment).type).HasHandle() &&
           xAxis_.ToPixel(GetPoint(segment + 1).x) - xAxis_.ToPixel(GetPoint(segment).x) >= 1;
}

VoPointPrecise VoEnvelopeView::GetCurvatureHandlePixel(int segment) const {
    const VoEnvelopePoint& point = GetPoint(segment);
    const VoEnvelopePoint& next = GetPoint(segment + 1);
    if (VoGetCurvatureTraits(point.type).isHandleOnCurve) {
        const double middle = std::midpoint(point.x, next.x);
        return ToPixel(middle, curve_.ValueAt(middle));
    }
    // Maps curvature from -1…1 to a position between the ends. With x from 2 to 4, a `cx` of 0
    // gives 3 and 0.5 gives 3.5.
    return ToPixel(std::lerp(point.x, next.x, (1 + point.cx) / 2),
                   std::lerp(point.y, next.y, (1 + point.c) / 2));
}

VoEnvelopeView::SmoothingBar VoEnvelopeView::GetSmoothingBar(int point) const {
    constexpr int kMinHalfLength = 8;
    const VoEnvelopeData::Span area = data_.GetSmoothingArea(point);
    const double middle = xAxis_.ToPixel(GetPoint(point).x);
    // At scale 1, with the point at pixel 100 and an area from 95 to 130, the bar reaches from 88
    // to 130.
    return {std::min(xAxis_.ToPixel(area.left), middle - ScalePixels(kMinHalfLength)),
            std::max(xAxis_.ToPixel(area.right), middle + ScalePixels(kMinHalfLength))};
}

int VoEnvelopeView::HitTestPoint(VoPoint pixel) const {
    const int tolerance = ScalePixels(5);
    for (int i = 0; i < GetPointCount(); ++i)
        if (const VoPointPrecise position = GetPointPixel(i);
            IsNear(position.x, pixel.x, tolerance) && IsNear(position.y, pixel.y, tolerance))
            return i;
    return -1;
}

int VoEnvelopeView::HitTestCurvatureHandle(VoPoint pixel) const {
    const int tolerance = ScalePixels(4);
    for (int i = 0; i + 1 < GetPointCount(); ++i) {
        if (!HasCurvatureHandle(i))
            continue;
        const VoPointPrecise position = GetCurvatureHandlePixel(i);
        if (IsNear(position.x, pixel.x, tolerance) && IsNear(position.y, pixel.y, tolerance))
            return i;
    }
    return -1;
}

int VoEnvelopeView::HitTestSmoothingBar(VoPoint pixel) const {
    const int tolerance = ScalePixels(5);
    // Without a segment there is no corner to smooth.
    if (GetPointCount() < 2)
        return -1;
    for (int i = 0; i < GetPointCount(); ++i) {
        const SmoothingBar bar = GetSmoothingBar(i);
        // The bar lies at the height of its point. Tolerance applies only vertically;
        // horizontally, both ends are inclusive.
        if (IsNear(GetPointPixel(i).y, pixel.y, tolerance) && std::trunc(bar.left) <= pixel.x &&
            pixel.x <= std::trunc(bar.right))
            return i;
    }
    return -1;
}

int VoEnvelopeView::HitTestLine(VoPoint pixel) const {
    const double x = xAxis_.ToValue(pixel.x);
    const int segment = data_.FindPointBefore(x);
    // The curve is evaluated only between two points. The distance is measured vertically at the x
    // of the mouse.
    if (segment < 0 || segment + 1 >= GetPointCount() ||
        !IsNear(yAxis_.ToPixel(curve_.ValueAt(x)), pixel.y, ScalePixels(2)))
        return -1;
    return segment;
}
