#pragma once

#include "core/memory/tag_table.h"
#include "graphics/color.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>

class VoBitmap;

/// A run of pixels in one row, from the first to the last column (inclusive).
struct VoAlphaMaskRun {
    std::int32_t row = 0;
    std::int32_t firstColumn = 0;
    std::int32_t lastColumn = 0;
};

/// A mask of coverages from 0 to 255: a glyph, the shape of a window, or an icon in one color. It is stored
/// in tiles of 16 x 16 pixels. A tile needs no memory until one of its pixels is changed.
class VoAlphaMask : public VoHostAllocated {
public:
    struct Pixel {
        std::uint8_t coverage = 0;
        bool isDrawn = true; ///< if false, drawing skips the pixel
    };

    VoAlphaMask() = default;
    /// Creates a mask whose coverages are all 0.
    VoAlphaMask(int width, int height) { Resize(width, height); }

    /// Changes the size and gives all pixels the same coverage. A width or height below 1 gives an empty
    /// mask.
    void Resize(int width, int height, std::uint8_t coverage = 0);
    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }

    std::uint8_t GetCoverage(int x, int y) const { return GetRowPixelsFrom(x, y).front().coverage; }
    void SetCoverage(int x, int y, std::uint8_t coverage) {
        if (coverage != GetCoverage(x, y))
            GetWritablePixel(x, y).coverage = coverage;
    }
    /// Limits drawing to the given runs of pixels. Without this limit, drawing blends every pixel, and in
    /// most blend modes even a coverage of 0 changes the target slightly. Therefore glyphs need the limit.
    void LimitDrawingToRuns(std::span<const VoAlphaMaskRun> runs);
    /// Inverts all coverages and removes the limits of `LimitDrawingToRuns`.
    void Invert();

    /// Returns a pixel and all pixels to the right of it in the same tile. The last pixels may be beyond the
    /// edge of the mask.
    std::span<const Pixel> GetRowPixelsFrom(int x, int y) const {
        const Tile& tile = tiles_[GetTileIndex(x, y)];
        const std::span<const Pixel> row(tile ? &(*tile)[GetIndexInTile(0, y)] : unallocatedRow_.data(),
                                         kTileSize);
        return row.subspan(GetIndexInTile(x, 0));
    }

    /// Returns the data that other code has attached to this mask. The data doesn't depend on the pixels and
    /// isn't copied with them.
    VoTagTable& GetTags() { return tags_; }
    const VoTagTable& GetTags() const { return tags_; }

    /// Converts the mask to a bitmap of one color. The coverages scale the alpha of the color.
    void RenderToBitmap(VoBitmap& target, VoColor color) const;

private:
    static constexpr std::uint32_t kTileSize = 16;

    struct TilePixels : VoHostAllocated, std::array<Pixel, kTileSize * kTileSize> {};
    using Tile = std::unique_ptr<TilePixels>;

    std::size_t GetTileIndex(std::uint32_t x, std::uint32_t y) const {
        return y / kTileSize * tilesPerRow_ + x / kTileSize;
    }
    static std::size_t GetIndexInTile(std::uint32_t x, std::uint32_t y) {
        return y % kTileSize * kTileSize + x % kTileSize;
    }
    Pixel& GetWritablePixel(int x, int y);

    VoTagTable tags_;
    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::size_t tilesPerRow_ = 0;
    VoVector<Tile> tiles_;
    /// `GetRowPixelsFrom` returns this row for tiles without memory.
    std::array<Pixel, kTileSize> unallocatedRow_;
};
