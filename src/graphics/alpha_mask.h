#pragma once

#include "core/memory/tag_table.h"
#include "graphics/color.h"

#include <array>
#include <cstdint>
#include <memory>
#include <span>

class VoBitmap;

/// Pixels of one row, both columns included.
struct VoAlphaMaskRun {
    std::int32_t row = 0;
    std::int32_t first = 0;
    std::int32_t last = 0;
};

/// A picture of coverages from 0 to 255: a glyph, the shape of a window, an icon in one colour. It is kept in
/// tiles of 16 x 16 pixels, which take no memory until one of theirs is changed.
class VoAlphaMask : public VoHostAllocated {
public:
    struct Pixel {
        std::uint8_t coverage = 0;
        bool isDrawn = true; ///< drawing passes over the others
    };

    VoAlphaMask() = default;
    /// All pixels are 0.
    VoAlphaMask(int width, int height) { Resize(width, height); }

    /// Drops what the mask held: all pixels have this coverage. A size below 1 leaves it empty.
    void Resize(int width, int height, std::uint8_t coverage = 0);
    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }

    std::uint8_t GetValue(int x, int y) const { return GetPixelsFrom(x, y).front().coverage; }
    void SetValue(int x, int y, std::uint8_t value) {
        if (value != GetValue(x, y))
            GetPixelToChange(x, y).coverage = value;
    }
    /// Lets drawing keep to these runs. Else it takes every pixel, and one of coverage 0 changes a picture
    /// slightly in most blend modes: give glyphs their runs.
    void SetRuns(std::span<const VoAlphaMaskRun> runs);
    /// Covers what was left out, and the other way round. Drawing takes every pixel again.
    void Invert();

    /// A pixel and those to the right of it that are at hand, perhaps beyond the mask's edge.
    std::span<const Pixel> GetPixelsFrom(int x, int y) const {
        const Tile& tile = tiles_[GetTileIndex(x, y)];
        const std::span<const Pixel> row(tile ? &(*tile)[GetPlace(0, y)] : untouchedRow_.data(), kTileSize);
        return row.subspan(GetPlace(x, 0));
    }

    /// What belongs to this mask alone, whatever pixels it gets.
    VoTagTable& GetTags() { return tags_; }
    const VoTagTable& GetTags() const { return tags_; }

    /// A picture of the mask in one colour.
    void RenderToBitmap(VoBitmap& target, VoColor color) const;

private:
    static constexpr std::uint32_t kTileSize = 16;

    struct TilePixels : VoHostAllocated, std::array<Pixel, kTileSize * kTileSize> {};
    using Tile = std::unique_ptr<TilePixels>;

    std::size_t GetTileIndex(std::uint32_t x, std::uint32_t y) const {
        return y / kTileSize * tilesPerRow_ + x / kTileSize;
    }
    static std::size_t GetPlace(std::uint32_t x, std::uint32_t y) {
        return y % kTileSize * kTileSize + x % kTileSize;
    }
    Pixel& GetPixelToChange(int x, int y);

    VoTagTable tags_;
    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::size_t tilesPerRow_ = 0;
    VoVector<Tile> tiles_;
    std::array<Pixel, kTileSize> untouchedRow_; ///< any row of a tile that has no memory yet
};
