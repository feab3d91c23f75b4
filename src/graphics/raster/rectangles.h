#pragma once

#include "graphics/geometry.h"

#include <utility>

/// The pixels of a column, in full. The ends may lie in any order.
template <class Plotter>
void VoDrawColumn(int x, int y1, int y2, Plotter& plotter) {
    const VoRect& clip = plotter.GetClip();
    const int last = std::min(std::max(y1, y2), clip.bottom);
    for (int y = std::max(std::min(y1, y2), clip.top); y <= last; ++y)
        plotter.Plot(x, y, 255);
}

/// A frame of one pixel. The edges may lie in any order. Those that fall together are drawn twice.
template <class Plotter>
void VoDrawRectangle(VoRect rectangle, Plotter& plotter) {
    auto& [left, top, right, bottom] = rectangle;
    if (left > right)
        std::swap(left, right);
    if (top > bottom)
        std::swap(top, bottom);
    plotter.PlotRun(left, right, top);
    plotter.PlotRun(left, right, bottom);
    if (VoGetDistance(top, bottom) > 1) {
        VoDrawColumn(left, top + 1, bottom - 1, plotter);
        VoDrawColumn(right, top + 1, bottom - 1, plotter);
    }
}
