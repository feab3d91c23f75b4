#pragma once

#include "graphics/geometry.h"

#include <utility>

/// Draws a vertical line with full coverage. Its ends may be given in any order.
template <class Plotter>
void VoDrawVerticalLine(int x, int y1, int y2, Plotter& plotter) {
    const VoRect& clip = plotter.GetClipRect();
    const int last = std::min(std::max(y1, y2), clip.bottom);
    for (int y = std::max(std::min(y1, y2), clip.top); y <= last; ++y)
        plotter.Plot(x, y, 255);
}

/// Draws a frame one pixel wide. Opposite edges may be given in any order. If two edges coincide, their
/// pixels are drawn twice, which is visible if the color is semi-transparent.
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
        VoDrawVerticalLine(left, top + 1, bottom - 1, plotter);
        VoDrawVerticalLine(right, top + 1, bottom - 1, plotter);
    }
}
