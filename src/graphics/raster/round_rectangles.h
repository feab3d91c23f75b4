#pragma once

#include "graphics/raster/circles.h"

/// The centres of a round rectangle's corners. The radius is cut to what the rectangle has room for.
inline VoRect VoCutCorners(const VoRect& rectangle, int& radius) {
    const int halfWidth = static_cast<int>(VoGetDistance(rectangle.left, rectangle.right) / 2);
    const int halfHeight = static_cast<int>(VoGetDistance(rectangle.top, rectangle.bottom) / 2);
    radius = std::min({radius, halfWidth, halfHeight});
    return {rectangle.left + radius, rectangle.top + radius, rectangle.right - radius,
            rectangle.bottom - radius};
}

/// The corners of a frame with radius 0 are drawn twice.
template <class Plotter>
void VoDrawRoundRectangle(const VoRect& rectangle, int radius, Plotter& plotter) {
    if (rectangle.IsEmpty() || radius < 0)
        return;
    const VoRect centres = VoCutCorners(rectangle, radius);
    plotter.PlotRun(centres.left, centres.right, rectangle.top);
    plotter.PlotRun(centres.left, centres.right, rectangle.bottom);
    VoDrawColumn(rectangle.left, centres.top, centres.bottom, plotter);
    VoDrawColumn(rectangle.right, centres.top, centres.bottom, plotter);

    VoDrawArc(centres.right, centres.bottom, 1, 1, radius, plotter);
    VoDrawArc(centres.right, centres.top, 1, -1, radius, plotter);
    VoDrawArc(centres.left, centres.bottom, -1, 1, radius, plotter);
    VoDrawArc(centres.left, centres.top, -1, -1, radius, plotter);
}

template <class Plotter>
void VoFillRoundRectangle(const VoRect& rectangle, int radius, Plotter& plotter) {
    if (rectangle.IsEmpty() || radius < 0)
        return;
    const VoRect centres = VoCutCorners(rectangle, radius);
    if (radius == 0)
        plotter.PlotRectangle(rectangle);
    else
        VoFillRounded(centres, radius, 0.99f, plotter);
}
