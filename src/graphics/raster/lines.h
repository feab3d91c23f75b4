#pragma once

#include "graphics/geometry.h"

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <utility>

/// Draws an antialiased line between two pixels, including both. Each step along the longer axis of the line
/// draws the two pixels nearest to the line, which share the coverage. Clipping doesn't change the visible
/// pixels.
template <class Plotter>
void VoDrawLine(VoPoint from, VoPoint to, Plotter& plotter) {
    if (from.x > to.x)
        std::swap(from, to); // the direction must not affect the pixels
    const VoRect& clip = plotter.GetClipRect();
    const VoRect box = {from.x, std::min(from.y, to.y), to.x, std::max(from.y, to.y)};
    if (box.Intersect(clip).IsEmpty())
        return;

    const std::int64_t x = from.x, y = from.y;
    const std::int64_t width = to.x - x, height = std::abs(to.y - y);
    const int down = to.y < y ? -1 : 1;
    const bool isSteep = height >= width;
    const std::int64_t length = std::max(width, height), rise = std::min(width, height);
    if (length == 0)
        return plotter.Plot(x, y, 255);

    const auto plot = [&](std::int64_t step, std::int64_t offset, std::int64_t coverage) {
        if (isSteep)
            std::swap(step, offset);
        plotter.Plot(x + step, y + offset * down, static_cast<std::uint8_t>(coverage));
    };
    const auto [firstRow, lastRow] = std::minmax({(clip.top - y) * down, (clip.bottom - y) * down});
    const std::int64_t first = std::max<std::int64_t>(isSteep ? firstRow : clip.left - x, 0);
    const std::int64_t last = std::min<std::int64_t>(isSteep ? lastRow : clip.right - x, length);

    // The line moves one pixel along its longer axis in each step. So far, it has moved `offset` +
    // `remainder` / `length` pixels along its shorter axis. `round` rounds `offset` to the nearest pixel, so
    // `remainder` may become negative.
    const std::uint64_t product = static_cast<std::uint64_t>(rise) * static_cast<std::uint64_t>(first);
    auto offset = static_cast<std::int64_t>(product / static_cast<std::uint64_t>(length));
    auto remainder = static_cast<std::int64_t>(product % static_cast<std::uint64_t>(length));
    const auto round = [&] {
        if (2 * remainder >= length) {
            remainder -= length;
            ++offset;
        }
    };
    round();
    for (std::int64_t step = first; step <= last; ++step) {
        const std::int64_t neighborCoverage = 256 * remainder / length;
        plot(step, offset, 255 - std::abs(neighborCoverage));
        if (neighborCoverage != 0)
            plot(step, offset + (neighborCoverage > 0 ? 1 : -1), std::abs(neighborCoverage));
        remainder += rise;
        round();
    }
}

/// Clips a line to a rectangle, and swaps the ends if `from` is to the right of `to`. Returns false if no
/// part of the line is inside the rectangle.
inline bool VoClipLine(VoPointPrecise& from, VoPointPrecise& to, const VoRect& clip) {
    const auto isAboveOrBelow = [&] {
        return (from.y < clip.top && to.y < clip.top) || (from.y > clip.bottom && to.y > clip.bottom);
    };
    if (to.x < from.x)
        std::swap(from, to);
    if (clip.IsEmpty() || to.x < clip.left || from.x > clip.right || isAboveOrBelow())
        return false;
    if (from.x < clip.left)
        from = {static_cast<double>(clip.left),
                from.y + (to.y - from.y) * (clip.left - from.x) / (to.x - from.x)};
    if (to.x > clip.right)
        to = {static_cast<double>(clip.right),
              to.y - (to.x - clip.right) * (to.y - from.y) / (to.x - from.x)};
    if (isAboveOrBelow())
        return false;

    // At most one end of the line is above the clip rectangle, and at most one end is below it.
    const auto moveEndTo = [&](double edge, VoPointPrecise& end) {
        end = {end.x + (to.x - from.x) * (edge - end.y) / (to.y - from.y), edge};
    };
    for (VoPointPrecise* end : {&from, &to})
        if (end->y < clip.top)
            moveEndTo(clip.top, *end);
    for (VoPointPrecise* end : {&from, &to})
        if (end->y > clip.bottom)
            moveEndTo(clip.bottom, *end);
    return true;
}

/// Draws a soft line between two positions with subpixel precision. The line consists of samples one pixel
/// apart, and each sample covers parts of four pixels. If the line is clipped, the samples begin at the edge
/// of the clip rectangle. Nothing is drawn if an end isn't finite.
template <class Plotter>
void VoDrawLine(VoPointPrecise from, VoPointPrecise to, Plotter& plotter) {
    if (!VoClipLine(from, to, plotter.GetClipRect()))
        return;
    const double width = to.x - from.x, height = to.y - from.y;
    const double length = std::sqrt(width * width + height * height);
    if (!std::isfinite(length))
        return;
    VoPointPrecise step = {1, 0};
    if (length != 0)
        step = {width * (1 / length), height * (1 / length)};

    // Lines are drawn from left to right until `x` reaches the end. In nearly vertical lines, `x` hardly
    // changes. So they are drawn from top to bottom until `y` reaches the end.
    const bool isVertical = std::abs(step.x) < 0.001;
    if (isVertical && height < 0) {
        std::swap(from, to);
        step = {-step.x, -step.y};
    }
    for (VoPointPrecise position = from; isVertical ? position.y <= to.y : position.x <= to.x;
         position = {position.x + step.x, position.y + step.y}) {
        const int x = static_cast<int>(position.x), y = static_cast<int>(position.y);
        const int right = static_cast<int>(255 * (position.x - x)),
                  down = static_cast<int>(255 * (position.y - y));
        const auto plot = [&](int column, int row, int coverage) {
            if (coverage >> 8 != 0)
                plotter.Plot(column, row, static_cast<std::uint8_t>(coverage >> 8));
        };
        plot(x + 1, y + 1, down * (right + 1));
        plot(x + 1, y, (255 - down) * (right + 1));
        plot(x, y + 1, down * (256 - right));
        plot(x, y, (255 - down) * (256 - right));
    }
}
