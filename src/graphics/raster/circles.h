#pragma once

#include "graphics/raster/rectangles.h"

#include <cmath>
#include <cstdint>

// Circles and rounded corners. The center is a pixel, and the outline runs through the pixels whose distance
// from the center is the radius. All conversions to integers truncate. Rounding instead would change the
// coverage of some pixels.

/// Draws a quarter of a circle's outline, without the pixels directly above, below and beside the center.
/// `xDirection` and `yDirection` are 1 or -1 and select the quarter.
template <class Plotter>
void VoDrawQuarterCircle(std::int64_t centerX, std::int64_t centerY, int xDirection, int yDirection,
                         std::int64_t radius, Plotter& plotter) {
    const auto plot = [&](std::int64_t x, std::int64_t y, int coverage) {
        plotter.Plot(centerX + x * xDirection, centerY + y * yDirection, static_cast<std::uint8_t>(coverage));
    };
    // Each step draws pixels in both octants of the quarter circle. So a step is needed if either octant is
    // inside the clip rectangle.
    const VoRect& clip = plotter.GetClipRect();
    const auto [nearX, farX] =
        std::minmax({(clip.left - centerX) * xDirection, (clip.right - centerX) * xDirection});
    const auto [nearY, farY] =
        std::minmax({(clip.top - centerY) * yDirection, (clip.bottom - centerY) * yDirection});
    const std::int64_t last = std::min({farX, farY, radius});
    for (std::int64_t x = std::max<std::int64_t>(std::min(nearX, nearY), 1); x <= last; ++x) {
        // The outline passes between two neighboring pixels, which share the coverage.
        const double height = std::sqrt(static_cast<double>(radius * radius - x * x));
        const auto outer = static_cast<std::int64_t>(height + 1.0);
        const auto inner = outer - 1;
        const auto coverage = static_cast<int>(255 - 255 * (outer - height));
        if (outer < x)
            return;
        plot(x, outer, coverage);
        if (outer == x)
            return;
        plot(outer, x, coverage);
        plot(x, inner, 255 - coverage);
        if (inner == x)
            return;
        plot(inner, x, 255 - coverage);
    }
}

/// Draws the outline of a circle. With radius 0, its only pixel is drawn four times, which is visible if the
/// color is semi-transparent.
template <class Plotter>
void VoDrawCircle(VoPoint center, std::int64_t radius, Plotter& plotter) {
    const std::int64_t x = center.x, y = center.y;
    if (radius < 0)
        return;
    plotter.Plot(x, y + radius, 255);
    plotter.Plot(x, y - radius, 255);
    plotter.Plot(x + radius, y, 255);
    plotter.Plot(x - radius, y, 255);
    for (const int xDirection : {1, -1})
        for (const int yDirection : {1, -1})
            VoDrawQuarterCircle(x, y, xDirection, yDirection, radius, plotter);
}

/// Fills the area that is at most `radius` away from the rectangle `cornerCenters`: a rounded rectangle, or a
/// circle if `cornerCenters` is a single pixel. The radius must be at least 1. `halfWidthBias` is added to
/// the width of each rounded end of a row before this width is truncated to whole pixels.
template <class Plotter>
void VoFillRoundShape(const VoRect& cornerCenters, std::int64_t radius, double halfWidthBias,
                      Plotter& plotter) {
    const auto getRimCoverage = [radius](std::int64_t x, std::int64_t y) {
        const double distance = std::sqrt(static_cast<double>(x * x + y * y));
        return static_cast<std::uint8_t>(255 * std::clamp(radius + 1 - distance, 0.0, 1.0));
    };
    const std::int64_t left = cornerCenters.left, top = cornerCenters.top, right = cornerCenters.right,
                       bottom = cornerCenters.bottom;
    const std::int64_t lastRow = std::min<std::int64_t>(bottom + radius, plotter.GetClipRect().bottom);
    for (std::int64_t y = std::max<std::int64_t>(top - radius, plotter.GetClipRect().top); y <= lastRow;
         ++y) {
        const bool isStraight = top <= y && y < bottom;
        if (isStraight) {
            plotter.PlotRun(left - radius, right + radius, y);
            continue;
        }
        const std::int64_t distance = y < top ? top - y : y - bottom;
        const double edge = distance - 0.5;
        const auto halfWidth = static_cast<std::int64_t>(
            std::sqrt(static_cast<double>(radius * radius) - edge * edge) + halfWidthBias);
        // In most rows with rounded ends, only the first and the last pixel are antialiased. In the top and
        // the bottom row, all pixels of the rounded corners are antialiased.
        const std::int64_t solidHalfWidth = distance == radius ? 0 : halfWidth - 1;
        plotter.PlotRun(left - solidHalfWidth, right + solidHalfWidth, y);
        for (std::int64_t x = solidHalfWidth + 1; x <= halfWidth; ++x) {
            const std::uint8_t coverage = getRimCoverage(x, distance);
            plotter.Plot(left - x, y, coverage);
            plotter.Plot(right + x, y, coverage);
        }
    }
}

/// Fills a circle. Radius 0 draws nothing.
template <class Plotter>
void VoFillCircle(VoPoint center, std::int64_t radius, Plotter& plotter) {
    if (radius > 0)
        VoFillRoundShape({center.x, center.y, center.x, center.y}, radius, 0.5, plotter);
}
