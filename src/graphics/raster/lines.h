#pragma once

#include "graphics/geometry.h"

#include <cmath>
#include <cstdint>
#include <cstdlib>
#include <utility>

/// A smoothed line between two pixels, both included. Every step along its longer side covers the pixel
/// nearest to the line, which leaves a share to the one beyond the line. What a clip rectangle leaves of it
/// is as in the whole line.
template <class Plotter>
void VoDrawLine(VoPoint from, VoPoint to, Plotter& plotter) {
    if (from.x > to.x)
        std::swap(from, to); // the same pixels from either end
    const VoRect& clip = plotter.GetClip();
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

    // The line is at `offset` + `rest` / `length`, rounded so that the rest is at most half a pixel.
    const std::uint64_t product = static_cast<std::uint64_t>(rise) * static_cast<std::uint64_t>(first);
    auto offset = static_cast<std::int64_t>(product / static_cast<std::uint64_t>(length));
    auto rest = static_cast<std::int64_t>(product % static_cast<std::uint64_t>(length));
    const auto round = [&] {
        if (2 * rest >= length) {
            rest -= length;
            ++offset;
        }
    };
    round();
    for (std::int64_t step = first; step <= last; ++step) {
        const std::int64_t share = 256 * rest / length;
        plot(step, offset, 255 - std::abs(share));
        if (share != 0)
            plot(step, offset + (share > 0 ? 1 : -1), std::abs(share));
        rest += rise;
        round();
    }
}

/// Cuts a line to a rectangle, the left end first. Answers whether anything is left.
inline bool VoClipLine(VoPointPrecise& from, VoPointPrecise& to, const VoRect& clip) {
    const auto isBeside = [&] {
        return (from.y < clip.top && to.y < clip.top) || (from.y > clip.bottom && to.y > clip.bottom);
    };
    if (to.x < from.x)
        std::swap(from, to);
    if (clip.IsEmpty() || to.x < clip.left || from.x > clip.right || isBeside())
        return false;
    if (from.x < clip.left)
        from = {static_cast<double>(clip.left),
                from.y + (to.y - from.y) * (clip.left - from.x) / (to.x - from.x)};
    if (to.x > clip.right)
        to = {static_cast<double>(clip.right),
              to.y - (to.x - clip.right) * (to.y - from.y) / (to.x - from.x)};
    if (isBeside())
        return false;

    // At most one end lies beyond each of the other two edges.
    const auto cutAt = [&](double edge, VoPointPrecise& end) {
        end = {end.x + (to.x - from.x) * (edge - end.y) / (to.y - from.y), edge};
    };
    for (VoPointPrecise* end : {&from, &to})
        if (end->y < clip.top)
            cutAt(clip.top, *end);
    for (VoPointPrecise* end : {&from, &to})
        if (end->y > clip.bottom)
            cutAt(clip.bottom, *end);
    return true;
}

/// A soft line between places within pixels, drawn by samples one pixel apart that each spread over four
/// pixels. The samples of a clipped line begin at the clip rectangle's edge. Ends that aren't finite draw
/// nothing.
template <class Plotter>
void VoDrawLine(VoPointPrecise from, VoPointPrecise to, Plotter& plotter) {
    if (!VoClipLine(from, to, plotter.GetClip()))
        return;
    const double width = to.x - from.x, height = to.y - from.y;
    const double length = std::sqrt(width * width + height * height);
    if (!std::isfinite(length))
        return;
    VoPointPrecise step = {1, 0};
    if (length != 0)
        step = {width * (1 / length), height * (1 / length)};

    // Nearly vertical lines are counted by rows, from the top.
    const bool isVertical = std::abs(step.x) < 0.001;
    if (isVertical && height < 0) {
        std::swap(from, to);
        step = {-step.x, -step.y};
    }
    for (VoPointPrecise place = from; isVertical ? place.y <= to.y : place.x <= to.x;
         place = {place.x + step.x, place.y + step.y}) {
        const int x = static_cast<int>(place.x), y = static_cast<int>(place.y);
        const int right = static_cast<int>(255 * (place.x - x)), down = static_cast<int>(255 * (place.y - y));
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
