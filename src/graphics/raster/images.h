#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/placement.h"
#include "graphics/raster/rows.h"

/// Blends pixels of a picture, from (x, y) to the right, into as many of a row.
template <class Blend>
void VoBlendPicture(std::span<VoColor> target, const VoBitmap& source, int x, int y, std::uint8_t opacity) {
    if (!source.IsIndexed())
        return VoBlendRow<Blend>(target, source.GetRow(y).subspan(x, target.size()), opacity);
    for (VoColor& pixel : target) {
        const VoColor color = source.GetPixel(x++, y);
        pixel = Blend::Apply(color, VoScaleAlpha(color.alpha, opacity), pixel);
    }
}

/// Draws a picture at its own size. `origin` is its pixel in the destination's top left corner.
template <class Blend>
void VoDrawPicture(VoBitmap& target, const VoRect& destination, const VoBitmap& source, VoPoint origin,
                   std::uint8_t opacity) {
    const VoPlacement placement(destination, origin, source.GetWidth(), source.GetHeight(),
                                target.GetClipRect());
    const VoRect& part = placement.visible;
    if (part.IsEmpty())
        return;
    for (int y = part.top; y <= part.bottom; ++y) {
        const std::span<VoColor> row = target.GetRow(static_cast<int>(placement.y + y));
        VoBlendPicture<Blend>(row.subspan(placement.x + part.left, part.GetWidth()), source, part.left, y,
                              opacity);
    }
}

/// The place of a coordinate within tiles that begin at `origin`.
constexpr int VoGetPhase(std::int64_t coordinate, std::int64_t origin, int size) {
    const auto rest = static_cast<int>((coordinate - origin) % size);
    return rest < 0 ? rest + size : rest;
}

/// Covers a rectangle with copies of a part of the source, one of which has its top left corner at `origin`.
template <class Blend>
void VoDrawTiles(VoBitmap& target, const VoRect& destination, const VoBitmap& source,
                 const VoRect& sourceRectangle, VoPoint origin, std::uint8_t opacity) {
    const VoRect visible = destination.Intersect(target.GetClipRect());
    const VoRect tile = sourceRectangle.Intersect(source.GetBounds());
    if (visible.IsEmpty() || tile.IsEmpty())
        return;
    for (int y = visible.top; y <= visible.bottom; ++y) {
        const int tileY = VoGetPhase(y, origin.y, tile.GetHeight());
        for (int x = visible.left, count = 0; x <= visible.right; x += count) {
            const int tileX = VoGetPhase(x, origin.x, tile.GetWidth());
            count = std::min(tile.GetWidth() - tileX, visible.right - x + 1);
            VoBlendPicture<Blend>(target.GetRow(y).subspan(x, count), source, tile.left + tileX,
                                  tile.top + tileY, opacity);
        }
    }
}
