#pragma once

#include <algorithm>
#include <cstdint>

/// The position of a pixel, or a width and a height in pixels.
struct VoPoint {
    std::int32_t x = 0;
    std::int32_t y = 0;

    friend constexpr bool operator==(const VoPoint&, const VoPoint&) = default;
};

/// A position with subpixel precision. The pixel (x, y) covers the square from (x, y) to (x + 1, y + 1).
struct VoPointPrecise {
    double x = 0;
    double y = 0;
};

/// Returns the distance between two coordinates. The calculation can't overflow.
constexpr std::uint64_t VoGetDistance(std::int32_t a, std::int32_t b) {
    const std::int64_t distance = static_cast<std::int64_t>(b) - a;
    return static_cast<std::uint64_t>(distance < 0 ? -distance : distance);
}
/// Returns whether two points are at most `pixels` apart, both horizontally and vertically.
constexpr bool VoIsNear(VoPoint a, VoPoint b, std::uint64_t pixels) {
    return VoGetDistance(a.x, b.x) <= pixels && VoGetDistance(a.y, b.y) <= pixels;
}

/// A range of columns or rows, including the first and the last one.
struct VoRange {
    std::int32_t first = 0;
    std::int32_t last = -1;

    constexpr bool IsEmpty() const { return last < first; }
    constexpr bool Contains(std::int32_t coordinate) const {
        return coordinate >= first && coordinate <= last;
    }
};

/// A rectangle of pixels, including its right column and bottom row. It is empty if `right` is less than
/// `left` or `bottom` is less than `top`. A new rectangle is empty.
struct VoRect {
    std::int32_t left = 0;
    std::int32_t top = 0;
    std::int32_t right = -1;
    std::int32_t bottom = -1;

    constexpr bool IsEmpty() const { return right < left || bottom < top; }
    constexpr VoRange GetColumns() const { return {left, right}; }
    constexpr VoRange GetRows() const { return {top, bottom}; }
    constexpr int GetWidth() const { return right - left + 1; }
    constexpr int GetHeight() const { return bottom - top + 1; }
    constexpr VoPoint GetSize() const { return {GetWidth(), GetHeight()}; }
    constexpr bool Contains(VoPoint point) const {
        return left <= point.x && point.x <= right && top <= point.y && point.y <= bottom;
    }
    constexpr VoRect Intersect(const VoRect& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }

    friend constexpr bool operator==(const VoRect&, const VoRect&) = default;
};

/// Returns a rectangle that is smaller by the given number of pixels on each side.
constexpr VoRect VoInsetRect(const VoRect& rectangle, int left, int top, int right, int bottom) {
    return {rectangle.left + left, rectangle.top + top, rectangle.right - right, rectangle.bottom - bottom};
}
constexpr VoRect VoInsetRect(const VoRect& rectangle, int border) {
    return VoInsetRect(rectangle, border, border, border, border);
}

constexpr VoPoint operator+(VoPoint a, VoPoint b) {
    return {a.x + b.x, a.y + b.y};
}
constexpr VoPoint operator-(VoPoint a, VoPoint b) {
    return {a.x - b.x, a.y - b.y};
}
constexpr VoRect operator+(const VoRect& rectangle, VoPoint distance) {
    return {rectangle.left + distance.x, rectangle.top + distance.y, rectangle.right + distance.x,
            rectangle.bottom + distance.y};
}
constexpr VoRect operator-(const VoRect& rectangle, VoPoint distance) {
    return rectangle + VoPoint{-distance.x, -distance.y};
}
/// Moves a rectangle into an area. If the rectangle is wider than the area, their left edges coincide. If it
/// is higher, their top edges coincide.
constexpr VoRect VoMoveInto(const VoRect& rectangle, const VoRect& area) {
    const VoPoint topLeft = {
        std::max(std::min(rectangle.left, area.right - rectangle.GetWidth() + 1), area.left),
        std::max(std::min(rectangle.top, area.bottom - rectangle.GetHeight() + 1), area.top)};
    return rectangle + (topLeft - VoPoint{rectangle.left, rectangle.top});
}
