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
class VoPolygonEdge {
public:
    /// Begins in a row that it reaches. The edge isn't level.
    VoPolygonEdge(VoPoint from, VoPoint to, int firstRow) : winding_(from.y < to.y ? 1 : -1) {
        if (from.y > to.y)
            std::swap(from, to);
        top_ = from.y;
        bottom_ = to.y;
        x_ = from.x;
        right_ = from.x < to.x ? 1 : -1;
        height_ = VoGetDistance(from.y, to.y);
        const std::uint64_t width = VoGetDistance(from.x, to.x);
        step_ = width / height_;
        stepRest_ = width % height_;
        if (top_ < firstRow) {
            const std::uint64_t product = width * VoGetDistance(top_, firstRow);
            Move(product / height_);
            rest_ = product % height_;
        }
    }

    int GetTop() const { return top_; }
    int GetBottom() const { return bottom_; }
    /// Where it crosses the present row.
    int GetX() const { return static_cast<int>(x_); }
    /// 1 downwards, -1 upwards.
    int GetWinding() const { return winding_; }

    void GoDown() {
        Move(step_);
        rest_ += stepRest_;
        if (rest_ >= height_) {
            rest_ -= height_;
            Move(1);
        }
    }

private:
    void Move(std::uint64_t distance) { x_ += right_ * static_cast<std::int64_t>(distance); }

    int winding_;
    int top_;
    int bottom_;
    int right_; ///< 1, or -1 for an edge that runs to the left
    std::int64_t x_;
    std::uint64_t height_;
    std::uint64_t step_; ///< by how much it moves in a row: whole pixels, and the rest by its height
    std::uint64_t stepRest_;
    std::uint64_t rest_ = 0;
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
    std::ranges::sort(coming, std::greater(), &VoPolygonEdge::GetTop);

    VoVector<VoPolygonEdge> edges; // that cross the row or end in it
    for (int y = first; y <= last; ++y) {
        for (; !coming.empty() && coming.back().GetTop() <= y; coming.pop_back())
            edges.push_back(coming.back());
        std::ranges::sort(edges, {}, &VoPolygonEdge::GetX);

        // How often the polygon runs around what follows, as it comes to the row from above and from below.
        // Corners make the two differ.
        int above = 0, below = 0;
        std::int64_t begin = 0;
        std::int64_t free = std::numeric_limits<std::int64_t>::min(); // right of what is drawn already
        for (const VoPolygonEdge& edge : edges) {
            if (above == 0 && below == 0)
                begin = std::max<std::int64_t>(edge.GetX(), free);
            if (edge.GetTop() < y)
                above += edge.GetWinding();
            if (edge.GetBottom() > y)
                below += edge.GetWinding();
            if (above == 0 && below == 0) {
                plotter.PlotRun(begin, edge.GetX(), y);
                free = std::int64_t{edge.GetX()} + 1;
            }
        }
        std::erase_if(edges, [y](const VoPolygonEdge& edge) { return edge.GetBottom() == y; });
        for (VoPolygonEdge& edge : edges)
            edge.GoDown();
    }
}
