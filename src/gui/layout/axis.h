#pragma once

#include "graphics/geometry.h"

/// No control becomes larger: sizes that descriptions and contents ask for are cut here, so that their sums
/// stay numbers.
inline constexpr int kVoLargestExtent = 1 << 20;
constexpr int VoLimitExtent(std::int64_t extent) {
    return static_cast<int>(std::clamp<std::int64_t>(extent, -kVoLargestExtent, kVoLargestExtent));
}
constexpr VoPoint VoLimitSize(VoPoint size) {
    return {VoLimitExtent(size.x), VoLimitExtent(size.y)};
}

/// Rows and columns are laid out alike: what holds for widths along the one holds for heights along the other.
enum class VoAxis { kHorizontal, kVertical };

constexpr VoAxis VoAcross(VoAxis axis) {
    return axis == VoAxis::kHorizontal ? VoAxis::kVertical : VoAxis::kHorizontal;
}

/// The part of a place or size that lies along an axis.
constexpr std::int32_t& VoAlong(VoPoint& point, VoAxis axis) {
    return axis == VoAxis::kHorizontal ? point.x : point.y;
}
constexpr std::int32_t VoAlong(const VoPoint& point, VoAxis axis) {
    return axis == VoAxis::kHorizontal ? point.x : point.y;
}
constexpr VoRange VoAlong(const VoRect& rectangle, VoAxis axis) {
    return axis == VoAxis::kHorizontal ? rectangle.GetColumns() : rectangle.GetRows();
}

constexpr VoPoint VoMakePoint(VoAxis axis, std::int32_t along, std::int32_t across) {
    return axis == VoAxis::kHorizontal ? VoPoint{along, across} : VoPoint{across, along};
}
constexpr VoRect VoMakeRect(VoAxis axis, VoRange along, VoRange across) {
    return axis == VoAxis::kHorizontal ? VoRect{along.first, across.first, along.last, across.last}
                                       : VoRect{across.first, along.first, across.last, along.last};
}

constexpr VoPoint VoMax(VoPoint a, VoPoint b) {
    return {std::max(a.x, b.x), std::max(a.y, b.y)};
}
/// The rectangle of a size that lies at a place.
constexpr VoRect VoRectAt(VoPoint place, VoPoint size) {
    return {place.x, place.y, place.x + size.x - 1, place.y + size.y - 1};
}
