/*
 * Draws a curve that is given as one y coordinate per column of pixels. The fill rounds each
 * column to whole pixels, while the line keeps fractions and merges the columns with the corners
 * into one polyline.
 */
#include "gui/editors/curve_painting.h"

#include "graphics/blend_mode.h"

#include <algorithm>
#include <cmath>

namespace {

/// Lowers the brightest channel by 128 and the others in proportion, so that the hue stays the same.
VoColor Darken(VoColor color) {
    // The lower limit of 1 prevents a division by zero for black. For example, (200, 100, 50)
    // becomes (72, 36, 18), and a color whose brightest channel is at most 128 becomes black.
    const int brightest = std::max({color.red, color.green, color.blue, std::uint8_t{1}});
    for (std::uint8_t* channel : {&color.red, &color.green, &color.blue})
        *channel = static_cast<std::uint8_t>(*channel * std::max(brightest - 128, 0) / brightest);
    return color;
}

int RoundToPixel(double row) {
    // A plain cast would round towards zero, and so treat negative rows differently from positive
    // ones.
    return static_cast<int>(std::floor(row + 0.5));
}

} // namespace

void VoFillCurve(VoDrawer& drawer, int left, std::span<const double> rows, double baseline, VoColor color) {
    const VoColor top = color.WithScaledAlpha(100);
    const VoColor bottom = Darken(top);
    const int baseRow = RoundToPixel(baseline);
    VoVector<VoRange> columns;
    // The curve may be above or below the baseline, so the two ends of each column are sorted.
    for (const double row : rows)
        columns.push_back({std::min(baseRow, RoundToPixel(row)), std::max(baseRow, RoundToPixel(row))});
    drawer.FillGradientColumns(left, columns, top, bottom, VoBlendMode::kAlphablend);
}

void VoDrawCurve(VoDrawer& drawer, int left, std::span<const double> rows,
                 std::span<const VoPointPrecise> corners, VoColor color) {
    if (rows.empty())
        return;
    VoVector<VoPointPrecise> points;
    points.reserve(rows.size() + corners.size());
    auto corner = std::ranges::lower_bound(corners, static_cast<double>(left), {}, &VoPointPrecise::x);
    for (const double row : rows) {
        // Adds the corners that lie between the previous column and this one. With `left` = 10, a
        // corner at 10.4 comes after column 10 and before column 11. Corners before the first
        // column have been skipped by the search, and those after the last one are never reached.
        for (; corner != corners.end() && corner->x < left; ++corner)
            points.push_back(*corner);
        points.push_back({static_cast<double>(left), row});
        ++left;
    }
    drawer.MoveToPrecise(points.front());
    drawer.PolylineToPrecise(points, color, VoBlendMode::kAlphablend);
}
