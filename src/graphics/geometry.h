#pragma once

#include <algorithm>
#include <cstdint>

/// A pixel, or a width and height in pixels.
struct VoPoint {
    std::int32_t x = 0;
    std::int32_t y = 0;

    friend constexpr bool operator==(const VoPoint&, const VoPoint&) = default;
};

/// A place between pixels: pixel (x, y) covers the unit square whose top left corner is (x, y).
struct VoPointPrecise {
    double x = 0;
    double y = 0;
};

/// Pixels from one coordinate to another, however far apart.
constexpr std::uint64_t VoGetDistance(std::int32_t a, std::int32_t b) {
    const std::int64_t distance = static_cast<std::int64_t>(b) - a;
    return static_cast<std::uint64_t>(distance < 0 ? -distance : distance);
}
/// Whether two places are at most so many pixels apart, across and down.
constexpr bool VoIsNear(VoPoint a, VoPoint b, std::uint64_t pixels) {
    return VoGetDistance(a.x, b.x) <= pixels && VoGetDistance(a.y, b.y) <= pixels;
}

/// The columns or the rows from a first to a last one.
struct VoRange {
    std::int32_t first = 0;
    std::int32_t last = -1;

    constexpr bool IsEmpty() const { return last < first; }
    constexpr bool Contains(std::int32_t place) const { return place >= first && place <= last; }
};

/// A rectangle of pixels, its right column and bottom row included. With right < left or bottom < top it is
/// empty, as at first.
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
    /// What both cover; empty when they don't touch.
    constexpr VoRect Intersect(const VoRect& other) const {
        return {std::max(left, other.left), std::max(top, other.top), std::min(right, other.right),
                std::min(bottom, other.bottom)};
    }

    friend constexpr bool operator==(const VoRect&, const VoRect&) = default;
};

/// A rectangle without so many pixels on each side.
constexpr VoRect VoInset(const VoRect& r, int left, int top, int right, int bottom) {
    return {r.left + left, r.top + top, r.right - right, r.bottom - bottom};
}
constexpr VoRect VoInset(const VoRect& r, int border) {
    return VoInset(r, border, border, border, border);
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
/// Moves a rectangle until it lies within an area. One that is larger begins where the area does.
constexpr VoRect VoMoveInto(const VoRect& rectangle, const VoRect& area) {
    const VoPoint place = {
        std::max(std::min(rectangle.left, area.right - rectangle.GetWidth() + 1), area.left),
        std::max(std::min(rectangle.top, area.bottom - rectangle.GetHeight() + 1), area.top)};
    return rectangle + (place - VoPoint{rectangle.left, rectangle.top});
}
