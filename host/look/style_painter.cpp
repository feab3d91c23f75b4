/*
 * Paints rectangles, rounded rectangles, frames and icons in one color. A rounded shape is put
 * together from four corners, cut out of a cached mask, and plain rectangles between them. The
 * right and bottom edges of an area belong to it, which explains the many additions and
 * subtractions of 1.
 */
#include "host/look/style_painter.h"

#include "graphics/blend_mode.h"
#include "host/look/icons.h"
#include "host/look/shape_rasterizer.h"

void VoStylePainter::FillRect(VoDrawer& drawer, const VoRect& area, VoColor color) const {
    drawer.FillRectangle(area, color, color.alpha == 255 ? VoBlendMode::kCopy : VoBlendMode::kAlphablend);
}

const VoAlphaMask& VoStylePainter::GetCornerMask(int radius, int thickness) {
    // A new key gets an empty mask first, and it stays empty if the radius is 0. The returned
    // reference survives later insertions, because a `std::map` doesn't move its entries.
    auto [entry, isNew] = cornerMasks_.try_emplace({radius, thickness});
    if (isNew && radius > 0) {
        const int size = 2 * radius;
        // The grid has as many units as pixels, so the lengths below are pixels. With radius 6 and
        // thickness 2, a disc of 12 x 12 pixels gets a hole from 2 to 10 with radius 4.
        VoShapeRasterizer shape(size, size);
        shape.Box(0, 0, size, size, radius);
        if (thickness < radius)
            shape.BeginSubtracting().Box(thickness, thickness, size - thickness, size - thickness,
                                         radius - thickness);
        entry->second = shape.CreateMask();
    }
    return entry->second;
}

void VoStylePainter::DrawCorners(VoDrawer& drawer, const VoRect& area, int radius, int thickness,
                                 VoColor color) {
    const VoAlphaMask& corners = GetCornerMask(radius, thickness);
    for (const VoPoint corner : {VoPoint{0, 0}, VoPoint{1, 0}, VoPoint{0, 1}, VoPoint{1, 1}}) {
        // With `right` = 99 and radius 6, the right corners cover the columns 94 to 99 and take
        // the mask from column 6 on.
        const int x = corner.x == 0 ? area.left : area.right - radius + 1;
        const int y = corner.y == 0 ? area.top : area.bottom - radius + 1;
        drawer.DrawAlphaMask({x, y, x + radius - 1, y + radius - 1}, corners,
                             {corner.x * radius, corner.y * radius}, color, VoBlendMode::kAlphablend);
    }
}

void VoStylePainter::FillRoundedRect(VoDrawer& drawer, const VoRect& area, int radius, VoColor color) {
    if (area.IsEmpty())
        return;
    // Keeps opposite corners from overlapping: an area of 20 x 9 pixels gets a radius of at most
    // 4, which leaves one row between them.
    radius = std::min({radius, area.GetWidth() / 2, area.GetHeight() / 2});
    if (radius > 0) {
        DrawCorners(drawer, area, radius, radius, color);
        FillRect(drawer, {area.left + radius, area.top, area.right - radius, area.top + radius - 1}, color);
        FillRect(drawer, {area.left + radius, area.bottom - radius + 1, area.right - radius, area.bottom},
                 color);
    }
    // The rows between the corners, or the whole area if the radius is 0. It doesn't overlap the
    // strips above, so a translucent color is blended once per pixel.
    FillRect(drawer, VoInsetRect(area, 0, radius, 0, radius), color);
}

void VoStylePainter::DrawRoundedRect(VoDrawer& drawer, const VoRect& area, int radius, int thickness,
                                     VoColor color) {
    if (area.IsEmpty())
        return;
    radius = std::min({radius, area.GetWidth() / 2, area.GetHeight() / 2});
    // Any thickness from the radius upwards gives the same full disc, so the limit lets them share
    // one cache entry.
    if (radius > 0)
        DrawCorners(drawer, area, radius, std::min(thickness, radius), color);
    const int lastRow = thickness - 1;
    FillRect(drawer, {area.left + radius, area.top, area.right - radius, area.top + lastRow}, color);
    FillRect(drawer, {area.left + radius, area.bottom - lastRow, area.right - radius, area.bottom}, color);
    FillRect(drawer, {area.left, area.top + radius, area.left + lastRow, area.bottom - radius}, color);
    FillRect(drawer, {area.right - lastRow, area.top + radius, area.right, area.bottom - radius}, color);
}

void VoStylePainter::DrawIcon(VoDrawer& drawer, const VoRect& area, VoStdIcon icon, VoColor color) {
    const int size = area.GetWidth();
    auto [entry, isNew] = iconMasks_.try_emplace({icon, size});
    // The mask depends on the icon and its size but not on the color, so one entry serves all
    // colors.
    if (isNew)
        entry->second = VoCreateIconMask(icon, size);
    drawer.DrawAlphaMask(area, entry->second, {}, color, VoBlendMode::kAlphablend);
}
