#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/geometry.h"
#include "graphics/raster/lines.h"

#include <compare>
#include <cstdint>
#include <limits>
#include <span>

/// A closed line through the points, each of which is drawn by both lines that meet in it.
template <class Plotter>
void VoDrawPolygon(std::span<const VoPoint> points, Plotter& plotter) {
    if (points.empty())
        return;
    VoPoint previous = points.back();
    for (const VoPoint point : points) {
        if (point != previous)
            VoDrawLine(previous, point, plotter);
        previous = point;
    }
}

/// Where an edge of a polygon crosses a row.
struct VoPolygonCrossing {
    std::int64_t x;
    double entry;  ///< its place at the row's upper border, which orders edges that meet in a pixel
    int direction; ///< 1 downwards, -1 upwards

    friend auto operator<=>(const VoPolygonCrossing&, const VoPolygonCrossing&) = default;
};

/// The crossings of a row from left to right. Edges belong to the rows of both their ends.
inline void VoFindCrossings(std::span<const VoPoint> points, int y, VoVector<VoPolygonCrossing>& crossings) {
    crossings.clear();
    VoPoint previous = points.back();
    for (const VoPoint point : points) {
        const bool isDownwards = previous.y < point.y;
        const VoPoint top = isDownwards ? previous : point, bottom = isDownwards ? point : previous;
        previous = point;
        if (top.y == bottom.y || y < top.y || y > bottom.y)
            continue;
        const int right = top.x < bottom.x ? 1 : -1;
        const std::uint64_t width = VoGetDistance(top.x, bottom.x), height = VoGetDistance(top.y, bottom.y);
        const std::uint64_t depth = VoGetDistance(top.y, y);
        const double slope = static_cast<double>(width) / static_cast<double>(height) * right;
        crossings.push_back({top.x + right * static_cast<std::int64_t>(width * depth / height),
                             top.x + slope * std::max(static_cast<double>(depth) - 0.5, 0.0),
                             isDownwards ? 1 : -1});
    }
    std::sort(crossings.begin(), crossings.end());
}

/// Fills without smoothing, edges included. Polygons that cross themselves are filled where edges of one
/// direction lie to the left of edges of the other.
template <class Plotter>
void VoFillPolygon(std::span<const VoPoint> points, Plotter& plotter) {
    if (points.empty())
        return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &VoPoint::y);
    const int last = std::min(lowest.y, plotter.GetClip().bottom);
    VoVector<VoPolygonCrossing> crossings;
    for (int y = std::max(highest.y, plotter.GetClip().top); y <= last; ++y) {
        VoFindCrossings(points, y, crossings);
        const std::size_t count = crossings.size();
        const auto isTouchingPair = [&](std::size_t i) {
            return i + 2 < count && crossings[i].x == crossings[i + 1].x &&
                   crossings[i].direction != crossings[i + 1].direction;
        };
        std::int64_t free = std::numeric_limits<std::int64_t>::min(); // right of what is drawn already
        for (std::size_t first = 0, end = 0; first < count; first = end + 1) {
            const int direction = crossings[first].direction;
            // From an edge to the next of the other direction, but not to one that turns back at once.
            end = first + 1;
            while (end + 1 < count && (isTouchingPair(end) || crossings[end].direction == direction))
                end += isTouchingPair(end) ? 2 : 1;
            // Further edges of the other direction extend the span.
            if (end < count && crossings[end].x != crossings[end - 1].x)
                while (end + 1 < count && crossings[end + 1].direction != direction)
                    ++end;

            const std::int64_t left = std::max(crossings[first].x, free);
            const std::int64_t right = crossings[std::min(end, count - 1)].x;
            if (left <= right) {
                plotter.PlotRun(left, right, y);
                free = right + 1;
            }
        }
    }
}
