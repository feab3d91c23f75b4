#pragma once

#include "graphics/bitmap.h"
#include "graphics/raster/placement.h"
#include "graphics/raster/rows.h"

#include <array>

/// Blends pixels of a bitmap into a part of a row, beginning with the source pixel (x, y).
template <class Blend>
void VoBlendBitmapRow(std::span<VoColor> target, const VoBitmap& source, int x, int y, std::uint8_t opacity) {
    if (!source.IsIndexed())
        return VoBlendRow<Blend>(target, source.GetRow(y).subspan(x, target.size()), opacity);
    for (VoColor& pixel : target) {
        const VoColor color = source.GetPixel(x++, y);
        pixel = Blend::Apply(color, VoScaleAlpha(color.alpha, opacity), pixel);
    }
}

/// Draws a bitmap without scaling. `origin` is the source pixel that belongs in the top left corner of the
/// destination.
template <class Blend>
void VoDrawBitmap(VoBitmap& target, const VoRect& destination, const VoBitmap& source, VoPoint origin,
                  std::uint8_t opacity) {
    const VoPlacement placement(destination, origin, source.GetWidth(), source.GetHeight(),
                                target.GetClipRect());
    const VoRect& part = placement.visible;
    if (part.IsEmpty())
        return;
    for (int y = part.top; y <= part.bottom; ++y) {
        const std::span<VoColor> row = target.GetRow(static_cast<int>(placement.y + y));
        VoBlendBitmapRow<Blend>(row.subspan(placement.x + part.left, part.GetWidth()), source, part.left, y,
                                opacity);
    }
}

/// Returns the distance of a coordinate from the start of the tile that contains it. Tiles have the length
/// `size`, and one of them begins at `origin`.
constexpr int VoGetOffsetInTile(std::int64_t coordinate, std::int64_t origin, int size) {
    const auto offset = static_cast<int>((coordinate - origin) % size);
    return offset < 0 ? offset + size : offset;
}

/// Fills `colors` with pixels from the row `y` of the source. The range `columns` of this row is repeated.
/// The first pixel is `offsetInTile` columns to the right of the start of the range.
inline void VoReadTiledRow(const VoBitmap& source, VoRange columns, int offsetInTile, int y,
                           std::span<VoColor> colors) {
    const auto width = static_cast<std::size_t>(columns.last - columns.first + 1);
    const std::size_t size = std::min(width, colors.size());
    const std::size_t firstPartLength = std::min(width - offsetInTile, size); // up to the end of the tile
    const auto read = [&](int x, std::span<VoColor> part) {
        if (!source.IsIndexed())
            std::copy_n(source.GetRow(y).begin() + x, part.size(), part.begin());
        else
            std::ranges::generate(part, [&] { return source.GetPixel(x++, y); });
    };
    read(columns.first + offsetInTile, colors.first(firstPartLength));
    read(columns.first, colors.subspan(firstPartLength, size - firstPartLength));
    for (std::size_t done = size; done < colors.size(); done *= 2)
        std::copy_n(colors.begin(), std::min(done, colors.size() - done), colors.begin() + done);
}

/// Fills a rectangle with copies of a part of the source. One of the copies has its top left corner at
/// `origin`.
template <class Blend>
void VoDrawTiles(VoBitmap& target, const VoRect& destination, const VoBitmap& source,
                 const VoRect& sourceRectangle, VoPoint origin, std::uint8_t opacity) {
    const VoRect visible = destination.Intersect(target.GetClipRect());
    const VoRect tile = sourceRectangle.Intersect(source.GetBounds());
    if (visible.IsEmpty() || tile.IsEmpty())
        return;
    // Tiles may be narrow, and blending short rows is slow. Therefore repeated tiles are copied to a buffer
    // and blended together, up to 256 columns at once.
    std::array<VoColor, 256> colors;
    for (int left = visible.left, width = 0; left <= visible.right; left += width) {
        width = std::min<int>(colors.size(), visible.right - left + 1);
        const std::span<VoColor> tiles = std::span(colors).first(width);
        const int tileX = VoGetOffsetInTile(left, origin.x, tile.GetWidth());
        // Reads each row of the tile only once, and blends it into all rows of the target that show it.
        for (int top = visible.top; top <= visible.bottom && top < visible.top + tile.GetHeight(); ++top) {
            const int tileY = VoGetOffsetInTile(top, origin.y, tile.GetHeight());
            VoReadTiledRow(source, tile.GetColumns(), tileX, tile.top + tileY, tiles);
            for (int y = top; y <= visible.bottom; y += tile.GetHeight())
                VoBlendRow<Blend>(target.GetRow(y).subspan(left, width), tiles, opacity);
        }
    }
}
