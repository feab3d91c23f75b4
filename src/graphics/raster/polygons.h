#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/geometry.h"
#include "graphics/raster/lines.h"

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <span>
#include <utility>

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

/// An edge of a polygon on its way down through the rows.
struct VoPolygonEdge {
    /// Begins in the first of the rows to draw that it reaches. The edge isn't level.
    VoPolygonEdge(VoPoint from, VoPoint to, int firstRow) : winding(from.y < to.y ? 1 : -1) {
        if (from.y > to.y)
            std::swap(from, to);
        top = from.y;
        bottom = to.y;
        x = from.x;
        isRightwards = from.x < to.x;
        height = static_cast<std::uint32_t>(VoGetDistance(top, bottom));
        const auto width = static_cast<std::uint32_t>(VoGetDistance(from.x, to.x));
        step = width / height;
        stepRest = width % height;
        if (top < firstRow) {
            const std::uint64_t product = width * VoGetDistance(top, firstRow);
            Move(static_cast<std::uint32_t>(product / height));
            rest = static_cast<std::uint32_t>(product % height);
        }
    }

    void GoDown() {
        const bool isFull = rest >= height - stepRest;
        rest += isFull ? stepRest - height : stepRest;
        Move(step + isFull);
    }
    void Move(std::uint32_t pixels) {
        x = static_cast<int>(isRightwards ? x + std::int64_t{pixels} : x - std::int64_t{pixels});
    }

    int x; ///< where it crosses the present row
    int top;
    int bottom;
    std::int16_t winding; ///< 1 downwards, -1 upwards
    bool isRightwards;
    std::uint32_t height;
    std::uint32_t step; ///< how far it moves in a row: whole pixels, and the rest by its height
    std::uint32_t stepRest;
    std::uint32_t rest = 0;
};

/// Fills without smoothing all that the polygon runs around, edges included.
template <class Plotter>
void VoFillPolygon(std::span<const VoPoint> points, Plotter& plotter) {
    if (points.empty())
        return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &VoPoint::y);
    const int first = std::max(highest.y, plotter.GetClip().top);
    const int last = std::min(lowest.y, plotter.GetClip().bottom);
    VoVector<VoPolygonEdge> coming; // the highest one at the end
    VoPoint previous = points.back();
    for (const VoPoint point : points) {
        if (point.y != previous.y && std::max(point.y, previous.y) >= first &&
            std::min(point.y, previous.y) <= last)
            coming.emplace_back(previous, point, first);
        previous = point;
    }
    std::ranges::sort(coming, std::greater(), &VoPolygonEdge::top);

    VoVector<VoPolygonEdge> edges; // that cross the row or end in it
    for (int y = first; y <= last; ++y) {
        for (; !coming.empty() && coming.back().top <= y; coming.pop_back())
            edges.push_back(coming.back());
        // Most rows find them in order still.
        if (!std::ranges::is_sorted(edges, {}, &VoPolygonEdge::x))
            std::ranges::sort(edges, {}, &VoPolygonEdge::x);

        // How often the polygon runs around what follows, as it comes to the row from above and from below.
        // Corners make the two differ.
        int above = 0, below = 0;
        std::int64_t begin = 0;
        std::int64_t free = std::numeric_limits<std::int64_t>::min(); // right of what is drawn already
        for (const VoPolygonEdge& edge : edges) {
            if (above == 0 && below == 0)
                begin = std::max<std::int64_t>(edge.x, free);
            if (edge.top < y)
                above += edge.winding;
            if (edge.bottom > y)
                below += edge.winding;
            if (above == 0 && below == 0) {
                plotter.PlotRun(begin, edge.x, y);
                free = std::int64_t{edge.x} + 1;
            }
        }
        std::erase_if(edges, [y](const VoPolygonEdge& edge) { return edge.bottom == y; });
        for (VoPolygonEdge& edge : edges)
            edge.GoDown();
    }
}
