#include "gui/editors/envelope_view.h"

#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

/// In the order of `VoEnvelopeType`.
constexpr VoCurvatureKind kKinds[] = {
    {false, true, true, "Fastest, minimal curvature freedom."},
    {false, true, true, "Fast, average curvature freedom."},
    {false, true, true, "Very slow, very high curvature freedom."},
    {true, true, false, "Normal speed, curvature adjustable in both axes."},
    {false, false, true, "Fast, no curvature, provides smooth connection between neighbouring segments."},
};

/// Whether a place that is drawn with its fraction cut off lies so near.
bool IsNear(double place, int pixel, int distance) {
    return std::abs(std::trunc(place) - pixel) <= distance;
}

} // namespace

const VoCurvatureKind& VoGetCurvatureKind(VoEnvelopeType type) {
    return VoRowOf(kKinds, type);
}

bool VoCurvatureKind::IsBent(const VoEnvelopePoint& point) const {
    constexpr double kStraight = 1e-20;
    return (movesX && std::abs(point.cx) >= kStraight) || (movesY && std::abs(point.c) >= kStraight);
}

VoPointPrecise VoEnvelopeView::GetPoint(int index) const {
    return ToPixel(At(index).x, At(index).y);
}

bool VoEnvelopeView::HasHandle(int segment) const {
    return VoGetCurvatureKind(At(segment).type).HasHandle() &&
           x_.ToPixel(At(segment + 1).x) - x_.ToPixel(At(segment).x) >= 1;
}

VoPointPrecise VoEnvelopeView::GetHandle(int segment) const {
    const VoEnvelopePoint& point = At(segment);
    const VoEnvelopePoint& next = At(segment + 1);
    if (VoGetCurvatureKind(point.type).isOnCurve) {
        const double middle = std::midpoint(point.x, next.x);
        return ToPixel(middle, curve_.ValueAt(middle));
    }
    return ToPixel(std::lerp(point.x, next.x, (1 + point.cx) / 2),
                   std::lerp(point.y, next.y, (1 + point.c) / 2));
}

VoEnvelopeView::Bar VoEnvelopeView::GetSmoothingBar(int point) const {
    constexpr int kShortest = 8;
    const VoEnvelopeData::Span area = data_.GetSmoothingArea(point);
    const double middle = x_.ToPixel(At(point).x);
    return {std::min(x_.ToPixel(area.left), middle - Scale(kShortest)),
            std::max(x_.ToPixel(area.right), middle + Scale(kShortest))};
}

int VoEnvelopeView::FindPoint(VoPoint pixel) const {
    const int reach = Scale(5);
    for (int i = 0; i < GetCount(); ++i)
        if (const VoPointPrecise place = GetPoint(i);
            IsNear(place.x, pixel.x, reach) && IsNear(place.y, pixel.y, reach))
            return i;
    return -1;
}

int VoEnvelopeView::FindHandle(VoPoint pixel) const {
    const int reach = Scale(4);
    for (int i = 0; i + 1 < GetCount(); ++i) {
        if (!HasHandle(i))
            continue;
        const VoPointPrecise place = GetHandle(i);
        if (IsNear(place.x, pixel.x, reach) && IsNear(place.y, pixel.y, reach))
            return i;
    }
    return -1;
}

int VoEnvelopeView::FindSmoothingBar(VoPoint pixel) const {
    const int reach = Scale(5);
    if (GetCount() < 2)
        return -1;
    for (int i = 0; i < GetCount(); ++i) {
        const Bar bar = GetSmoothingBar(i);
        if (IsNear(GetPoint(i).y, pixel.y, reach) && std::trunc(bar.left) <= pixel.x &&
            pixel.x <= std::trunc(bar.right))
            return i;
    }
    return -1;
}

int VoEnvelopeView::FindSegment(VoPoint pixel) const {
    const double x = x_.ToValue(pixel.x);
    const int segment = data_.FindPointBefore(x);
    if (segment < 0 || segment + 1 >= GetCount() || !IsNear(y_.ToPixel(curve_.ValueAt(x)), pixel.y, Scale(2)))
        return -1;
    return segment;
}
