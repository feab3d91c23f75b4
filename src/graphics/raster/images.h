#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/placement.h"
#include "graphics/raster/rows.h"

#include <array>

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

/// The colours of a row of tiles, which begins `phase` columns into the first one. `columns` are those of the
/// tile in the source.
inline void VoReadTiles(const VoBitmap& source, VoRange columns, int phase, int y,
                        std::span<VoColor> colors) {
    const auto width = static_cast<std::size_t>(columns.last - columns.first + 1);
    const std::size_t size = std::min(width, colors.size());
    const std::size_t rest = std::min(width - phase, size); // of the first tile
    const auto read = [&](int x, std::span<VoColor> part) {
        if (!source.IsIndexed())
            std::copy_n(source.GetRow(y).begin() + x, part.size(), part.begin());
        else
            std::ranges::generate(part, [&] { return source.GetPixel(x++, y); });
    };
    read(columns.first + phase, colors.first(rest));
    read(columns.first, colors.subspan(rest, size - rest));
    for (std::size_t done = size; done < colors.size(); done *= 2)
        std::copy_n(colors.begin(), std::min(done, colors.size() - done), colors.begin() + done);
}

/// Covers a rectangle with copies of a part of the source, one of which has its top left corner at `origin`.
template <class Blend>
void VoDrawTiles(VoBitmap& target, const VoRect& destination, const VoBitmap& source,
                 const VoRect& sourceRectangle, VoPoint origin, std::uint8_t opacity) {
    const VoRect visible = destination.Intersect(target.GetClipRect());
    const VoRect tile = sourceRectangle.Intersect(source.GetBounds());
    if (visible.IsEmpty() || tile.IsEmpty())
        return;
    // Tiles may be narrow: many of them are blended at once.
    std::array<VoColor, 256> colors;
    for (int left = visible.left, width = 0; left <= visible.right; left += width) {
        width = std::min<int>(colors.size(), visible.right - left + 1);
        const std::span<VoColor> tiles = std::span(colors).first(width);
        const int tileX = VoGetPhase(left, origin.x, tile.GetWidth());
        // Rows of the target that show the same row of the tiles come one after the other.
        for (int top = visible.top; top <= visible.bottom && top < visible.top + tile.GetHeight(); ++top) {
            const int tileY = VoGetPhase(top, origin.y, tile.GetHeight());
            VoReadTiles(source, tile.GetColumns(), tileX, tile.top + tileY, tiles);
            for (int y = top; y <= visible.bottom; y += tile.GetHeight())
                VoBlendRow<Blend>(target.GetRow(y).subspan(left, width), tiles, opacity);
        }
    }
}
