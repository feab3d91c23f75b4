#pragma once

#include "graphics/geometry.h"

/// The largest width and height of a control. Sizes from XML descriptions and contents are clamped to it, so
/// that sums of sizes can't overflow.
inline constexpr int kVoMaxExtent = 1 << 20;
constexpr int VoClampExtent(std::int64_t extent) {
    return static_cast<int>(std::clamp<std::int64_t>(extent, -kVoMaxExtent, kVoMaxExtent));
}
constexpr VoPoint VoClampSize(VoPoint size) {
    return {VoClampExtent(size.x), VoClampExtent(size.y)};
}

/// Layout algorithms work on an axis, so that the same code arranges rows and columns.
enum class VoAxis { kHorizontal, kVertical };

constexpr VoAxis VoGetOtherAxis(VoAxis axis) {
    return axis == VoAxis::kHorizontal ? VoAxis::kVertical : VoAxis::kHorizontal;
}

/// Returns the x coordinate or width for the horizontal axis, and the y coordinate or height for the vertical
/// axis.
constexpr std::int32_t& VoGetComponent(VoPoint& point, VoAxis axis) {
    return axis == VoAxis::kHorizontal ? point.x : point.y;
}
constexpr std::int32_t VoGetComponent(const VoPoint& point, VoAxis axis) {
    return axis == VoAxis::kHorizontal ? point.x : point.y;
}
constexpr VoRange VoGetComponent(const VoRect& rectangle, VoAxis axis) {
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
constexpr VoRect VoMakeRectAt(VoPoint position, VoPoint size) {
    return {position.x, position.y, position.x + size.x - 1, position.y + size.y - 1};
}
