/*
 * Draws rectangles, rounded shapes and icons at the scale of a screen. Rounded shapes are put
 * together from four corner pieces and plain rectangles. The masks of corners and icons are
 * rendered at their first use and then kept in maps by size, so later drawing only colors them.
 */
#include "host/look/brush.h"

#include "graphics/blend_mode.h"
#include "host/look/icons.h"
#include "host/look/shape_pen.h"

void VoBrush::Fill(VoDrawer& drawer, const VoRect& area, VoColor color) const {
    drawer.FillRectangle(area, color, color.alpha == 255 ? VoBlendMode::kCopy : VoBlendMode::kAlphablend);
}

const VoAlphaMask& VoBrush::GetCorners(int radius, int thickness) {
    auto [place, isNew] = corners_.try_emplace({radius, thickness});
    // For a radius of 0 the new entry remains an empty mask.
    if (isNew && radius > 0) {
        const int size = 2 * radius;
        VoShapePen pen(size, size);
        pen.Box(0, 0, size, size, radius);
        // Cuts out the inside so that a ring remains. Radius 8 and thickness 2 give a box of 16
        // pixels with a hole from 2 to 14, whose radius is 6.
        if (thickness < radius)
            pen.Cut().Box(thickness, thickness, size - thickness, size - thickness, radius - thickness);
        place->second = pen.MakeMask();
    }
    return place->second;
}

void VoBrush::DrawCorners(VoDrawer& drawer, const VoRect& area, int radius, int thickness, VoColor color) {
    const VoAlphaMask& corners = GetCorners(radius, thickness);
    for (const VoPoint corner : {VoPoint{0, 0}, VoPoint{1, 0}, VoPoint{0, 1}, VoPoint{1, 1}}) {
        // Right and bottom edges are inclusive: with `right` 99 and radius 8, the corner covers
        // columns 92 to 99.
        const int x = corner.x == 0 ? area.left : area.right - radius + 1;
        const int y = corner.y == 0 ? area.top : area.bottom - radius + 1;
        // The offset selects the quarter of the mask that belongs to this corner.
        drawer.DrawAlphaMask({x, y, x + radius - 1, y + radius - 1}, corners,
                             {corner.x * radius, corner.y * radius}, color, VoBlendMode::kAlphablend);
    }
}

void VoBrush::FillRound(VoDrawer& drawer, const VoRect& area, int radius, VoColor color) {
    if (area.IsEmpty())
        return;
    // Opposite corners may meet but not overlap: a width of 10 limits the radius to 5.
    radius = std::min({radius, area.GetWidth() / 2, area.GetHeight() / 2});
    if (radius > 0) {
        DrawCorners(drawer, area, radius, radius, color);
        Fill(drawer, {area.left + radius, area.top, area.right - radius, area.top + radius - 1}, color);
        Fill(drawer, {area.left + radius, area.bottom - radius + 1, area.right - radius, area.bottom}, color);
    }
    // Fills the rows between the corners, or the whole area if the radius is 0.
    Fill(drawer, VoInset(area, 0, radius, 0, radius), color);
}

void VoBrush::FrameRound(VoDrawer& drawer, const VoRect& area, int radius, int thickness, VoColor color) {
    if (area.IsEmpty())
        return;
    radius = std::min({radius, area.GetWidth() / 2, area.GetHeight() / 2});
    if (radius > 0)
        DrawCorners(drawer, area, radius, std::min(thickness, radius), color);
    // Edges are inclusive, so a line of 3 pixels ends 2 pixels after its start.
    const int rest = thickness - 1;
    Fill(drawer, {area.left + radius, area.top, area.right - radius, area.top + rest}, color);
    Fill(drawer, {area.left + radius, area.bottom - rest, area.right - radius, area.bottom}, color);
    Fill(drawer, {area.left, area.top + radius, area.left + rest, area.bottom - radius}, color);
    Fill(drawer, {area.right - rest, area.top + radius, area.right, area.bottom - radius}, color);
}

void VoBrush::DrawIcon(VoDrawer& drawer, const VoRect& area, VoStdIcon icon, VoColor color) {
    const int size = area.GetWidth();
    auto [place, isNew] = icons_.try_emplace({icon, size});
    if (isNew)
        place->second = VoMakeIconMask(icon, size);
    drawer.DrawAlphaMask(area, place->second, {}, color, VoBlendMode::kAlphablend);
}
