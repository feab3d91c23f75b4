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

/// Draws a closed line through the points. The pixel of each point is drawn twice, because two lines meet
/// there. This is visible if the color is semi-transparent.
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

/// An edge of a polygon, with its position in the current row.
struct VoPolygonEdge {
    /// Calculates the position of the edge in its top row. If the top row is above `firstRow`, calculates the
    /// position in `firstRow` instead. The edge must not be horizontal.
    VoPolygonEdge(VoPoint from, VoPoint to, int firstRow) : winding(from.y < to.y ? 1 : -1) {
        if (from.y > to.y)
            std::swap(from, to);
        top = from.y;
        bottom = to.y;
        x = from.x;
        movesRight = from.x < to.x;
        height = static_cast<std::uint32_t>(VoGetDistance(top, bottom));
        const auto width = static_cast<std::uint32_t>(VoGetDistance(from.x, to.x));
        step = width / height;
        stepRemainder = width % height;
        if (top < firstRow) {
            const std::uint64_t product = width * VoGetDistance(top, firstRow);
            MoveSideways(static_cast<std::uint32_t>(product / height));
            remainder = static_cast<std::uint32_t>(product % height);
        }
    }

    void MoveToNextRow() {
        const bool hasCarry = remainder >= height - stepRemainder;
        remainder += hasCarry ? stepRemainder - height : stepRemainder;
        MoveSideways(step + hasCarry);
    }
    void MoveSideways(std::uint32_t pixels) {
        x = static_cast<int>(movesRight ? x + std::int64_t{pixels} : x - std::int64_t{pixels});
    }

    int x; ///< column in the current row
    int top;
    int bottom;
    std::int16_t winding; ///< 1 for a downward edge, -1 for an upward edge
    bool movesRight;
    std::uint32_t height;
    /// The horizontal movement per row is `step` + `stepRemainder` / `height` pixels.
    std::uint32_t step;
    std::uint32_t stepRemainder;
    std::uint32_t remainder = 0;
};

/// Fills a polygon without antialiasing, including its edges. Uses the nonzero winding rule: areas that the
/// polygon surrounds more than once are filled, too.
template <class Plotter>
void VoFillPolygon(std::span<const VoPoint> points, Plotter& plotter) {
    if (points.empty())
        return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &VoPoint::y);
    const int first = std::max(highest.y, plotter.GetClipRect().top);
    const int last = std::min(lowest.y, plotter.GetClipRect().bottom);
    VoVector<VoPolygonEdge> pendingEdges; // edges below the current row; the topmost one is last
    VoPoint previous = points.back();
    for (const VoPoint point : points) {
        if (point.y != previous.y && std::max(point.y, previous.y) >= first &&
            std::min(point.y, previous.y) <= last)
            pendingEdges.emplace_back(previous, point, first);
        previous = point;
    }
    std::ranges::sort(pendingEdges, std::greater(), &VoPolygonEdge::top);

    VoVector<VoPolygonEdge> activeEdges; // edges that touch the current row
    for (int y = first; y <= last; ++y) {
        for (; !pendingEdges.empty() && pendingEdges.back().top <= y; pendingEdges.pop_back())
            activeEdges.push_back(pendingEdges.back());
        // The edges rarely change their order from one row to the next, so most rows need no sorting.
        if (!std::ranges::is_sorted(activeEdges, {}, &VoPolygonEdge::x))
            std::ranges::sort(activeEdges, {}, &VoPolygonEdge::x);

        // These numbers count how often the polygon surrounds the pixels to the right of the current edge.
        // `windingAbove` is for the area just above the row, and `windingBelow` for the area just below it.
        // The numbers differ if the row contains corners.
        int windingAbove = 0, windingBelow = 0;
        std::int64_t runStart = 0;
        // The first column to the right of all pixels that have been drawn in this row.
        std::int64_t firstFreeColumn = std::numeric_limits<std::int64_t>::min();
        for (const VoPolygonEdge& edge : activeEdges) {
            if (windingAbove == 0 && windingBelow == 0)
                runStart = std::max<std::int64_t>(edge.x, firstFreeColumn);
            if (edge.top < y)
                windingAbove += edge.winding;
            if (edge.bottom > y)
                windingBelow += edge.winding;
            if (windingAbove == 0 && windingBelow == 0) {
                plotter.PlotRun(runStart, edge.x, y);
                firstFreeColumn = std::int64_t{edge.x} + 1;
            }
        }
        std::erase_if(activeEdges, [y](const VoPolygonEdge& edge) { return edge.bottom == y; });
        for (VoPolygonEdge& edge : activeEdges)
            edge.MoveToNextRow();
    }
}
