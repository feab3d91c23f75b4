#pragma once

#include "graphics/raster/circles.h"

/// Returns a rectangle whose corners are the centers of the rounded corners. Also reduces `radius` if it is
/// too large for the rectangle.
inline VoRect VoFitRoundedCorners(const VoRect& rectangle, int& radius) {
    const int halfWidth = static_cast<int>(VoGetDistance(rectangle.left, rectangle.right) / 2);
    const int halfHeight = static_cast<int>(VoGetDistance(rectangle.top, rectangle.bottom) / 2);
    radius = std::min({radius, halfWidth, halfHeight});
    return {rectangle.left + radius, rectangle.top + radius, rectangle.right - radius,
            rectangle.bottom - radius};
}

/// Draws the outline of a rounded rectangle. With radius 0, the corner pixels are drawn twice, which is
/// visible if the color is semi-transparent.
template <class Plotter>
void VoDrawRoundRectangle(const VoRect& rectangle, int radius, Plotter& plotter) {
    if (rectangle.IsEmpty() || radius < 0)
        return;
    const VoRect cornerCenters = VoFitRoundedCorners(rectangle, radius);
    plotter.PlotRun(cornerCenters.left, cornerCenters.right, rectangle.top);
    plotter.PlotRun(cornerCenters.left, cornerCenters.right, rectangle.bottom);
    VoDrawVerticalLine(rectangle.left, cornerCenters.top, cornerCenters.bottom, plotter);
    VoDrawVerticalLine(rectangle.right, cornerCenters.top, cornerCenters.bottom, plotter);

    VoDrawQuarterCircle(cornerCenters.right, cornerCenters.bottom, 1, 1, radius, plotter);
    VoDrawQuarterCircle(cornerCenters.right, cornerCenters.top, 1, -1, radius, plotter);
    VoDrawQuarterCircle(cornerCenters.left, cornerCenters.bottom, -1, 1, radius, plotter);
    VoDrawQuarterCircle(cornerCenters.left, cornerCenters.top, -1, -1, radius, plotter);
}

template <class Plotter>
void VoFillRoundRectangle(const VoRect& rectangle, int radius, Plotter& plotter) {
    if (rectangle.IsEmpty() || radius < 0)
        return;
    const VoRect cornerCenters = VoFitRoundedCorners(rectangle, radius);
    if (radius == 0)
        plotter.PlotRectangle(rectangle);
    else
        VoFillRoundShape(cornerCenters, radius, 0.99f, plotter);
}
