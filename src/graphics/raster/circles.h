#pragma once

#include "graphics/raster/rectangles.h"

#include <cmath>
#include <cstdint>

// Circles and round corners. Their centres are pixels, and their lines run through the pixels whose distance
// is the radius. Conversions truncate everywhere: single steps of coverage depend on it.

/// A quarter of a circle's line, without the pixels straight beside and straight above or below the centre.
/// `right` and `down` are 1 or -1 and say which quarter.
template <class Plotter>
void VoDrawArc(std::int64_t centreX, std::int64_t centreY, int right, int down, std::int64_t radius,
               Plotter& plotter) {
    const auto plot = [&](std::int64_t x, std::int64_t y, int coverage) {
        plotter.Plot(centreX + x * right, centreY + y * down, static_cast<std::uint8_t>(coverage));
    };
    // One half of the quarter mirrors the other, so a step of both counts if either can be seen.
    const VoRect& clip = plotter.GetClip();
    const auto [nearX, farX] = std::minmax({(clip.left - centreX) * right, (clip.right - centreX) * right});
    const auto [nearY, farY] = std::minmax({(clip.top - centreY) * down, (clip.bottom - centreY) * down});
    const std::int64_t last = std::min({farX, farY, radius});
    for (std::int64_t x = std::max<std::int64_t>(std::min(nearX, nearY), 1); x <= last; ++x) {
        // The line passes between two pixels, which share it.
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

/// The line of a circle. Radius 0 covers its one pixel four times.
template <class Plotter>
void VoDrawCircle(VoPoint centre, std::int64_t radius, Plotter& plotter) {
    const std::int64_t x = centre.x, y = centre.y;
    if (radius < 0)
        return;
    plotter.Plot(x, y + radius, 255);
    plotter.Plot(x, y - radius, 255);
    plotter.Plot(x + radius, y, 255);
    plotter.Plot(x - radius, y, 255);
    for (const int right : {1, -1})
        for (const int down : {1, -1})
            VoDrawArc(x, y, right, down, radius, plotter);
}

/// A rectangle grown by a radius of at least 1, with round corners; one pixel grows to a circle. `widening`
/// is added to the half-width of a round row before it is cut to whole pixels.
template <class Plotter>
void VoFillRounded(const VoRect& inner, std::int64_t radius, double widening, Plotter& plotter) {
    const auto getRimCoverage = [radius](std::int64_t x, std::int64_t y) {
        const double distance = std::sqrt(static_cast<double>(x * x + y * y));
        return static_cast<std::uint8_t>(255 * std::clamp(radius + 1 - distance, 0.0, 1.0));
    };
    const std::int64_t left = inner.left, top = inner.top, right = inner.right, bottom = inner.bottom;
    const std::int64_t last = std::min<std::int64_t>(bottom + radius, plotter.GetClip().bottom);
    for (std::int64_t y = std::max<std::int64_t>(top - radius, plotter.GetClip().top); y <= last; ++y) {
        const bool isStraight = top <= y && y < bottom;
        if (isStraight) {
            plotter.PlotRun(left - radius, right + radius, y);
            continue;
        }
        const std::int64_t distance = y < top ? top - y : y - bottom;
        const double edge = distance - 0.5;
        const auto halfWidth = static_cast<std::int64_t>(
            std::sqrt(static_cast<double>(radius * radius) - edge * edge) + widening);
        // Only the ends of a row are smoothed, but all of the outermost ones.
        const std::int64_t solid = distance == radius ? 0 : halfWidth - 1;
        plotter.PlotRun(left - solid, right + solid, y);
        for (std::int64_t x = solid + 1; x <= halfWidth; ++x) {
            const std::uint8_t coverage = getRimCoverage(x, distance);
            plotter.Plot(left - x, y, coverage);
            plotter.Plot(right + x, y, coverage);
        }
    }
}

/// Radius 0 draws nothing.
template <class Plotter>
void VoFillCircle(VoPoint centre, std::int64_t radius, Plotter& plotter) {
    if (radius > 0)
        VoFillRounded({centre.x, centre.y, centre.x, centre.y}, radius, 0.5, plotter);
}
