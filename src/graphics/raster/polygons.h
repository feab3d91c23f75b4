#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/geometry.h"
#include "graphics/raster/lines.h"

#include <algorithm>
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
    std::int32_t x;
    int direction; ///< 1 downwards, -1 upwards
};

/// Adds the runs of a row that lie within the polygon, edges included, as it comes to the row from above or
/// from below. Corners make the two differ.
inline void VoAddPolygonRuns(std::span<const VoPoint> points, int y, bool isFromAbove,
                             VoVector<VoPolygonCrossing>& crossings, VoVector<VoRange>& runs) {
    crossings.clear();
    VoPoint previous = points.back();
    for (const VoPoint point : points) {
        const bool isDownwards = previous.y < point.y;
        const VoPoint top = isDownwards ? previous : point, bottom = isDownwards ? point : previous;
        previous = point;
        if (isFromAbove ? y <= top.y || y > bottom.y : y < top.y || y >= bottom.y)
            continue;
        const std::uint64_t width = VoGetDistance(top.x, bottom.x), height = VoGetDistance(top.y, bottom.y);
        const auto offset = static_cast<std::int64_t>(width * VoGetDistance(top.y, y) / height);
        const std::int64_t x = top.x < bottom.x ? top.x + offset : top.x - offset;
        crossings.push_back({static_cast<std::int32_t>(x), isDownwards ? 1 : -1});
    }
    std::ranges::sort(crossings, {}, &VoPolygonCrossing::x);

    int winding = 0; // how often the polygon runs around what follows
    for (const VoPolygonCrossing& crossing : crossings) {
        if (winding == 0)
            runs.push_back({crossing.x, crossing.x});
        runs.back().last = crossing.x;
        winding += crossing.direction;
    }
}

/// Fills without smoothing all that the polygon runs around, edges included.
template <class Plotter>
void VoFillPolygon(std::span<const VoPoint> points, Plotter& plotter) {
    if (points.empty())
        return;
    const auto [highest, lowest] = std::ranges::minmax(points, {}, &VoPoint::y);
    const int last = std::min(lowest.y, plotter.GetClip().bottom);
    VoVector<VoPolygonCrossing> crossings;
    VoVector<VoRange> runs;
    for (int y = std::max(highest.y, plotter.GetClip().top); y <= last; ++y) {
        runs.clear();
        for (const bool isFromAbove : {true, false})
            VoAddPolygonRuns(points, y, isFromAbove, crossings, runs);
        std::ranges::sort(runs, {}, &VoRange::first);
        std::int64_t free = std::numeric_limits<std::int64_t>::min(); // right of what is drawn already
        for (const VoRange& run : runs) {
            plotter.PlotRun(std::max<std::int64_t>(run.first, free), run.last, y);
            free = std::max(free, std::int64_t{run.last} + 1);
        }
    }
}
