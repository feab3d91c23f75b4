#pragma once

#include "core/memory/memory_hooks.h"
#include "graphics/color.h"

#include <array>
#include <cstdint>
#include <memory>
#include <optional>

class VoBitmap;

/// Covered pixels of one row, both columns included.
struct VoAlphaMaskRun {
    std::int32_t row = 0;
    std::int32_t first = 0;
    std::int32_t last = 0;
};

/// A picture of coverages from 0 to 255: a glyph, the shape of a window, an icon in one colour. It is kept in
/// tiles of 16 x 16 pixels, and a tile of one value throughout needs no pixels.
class VoAlphaMask : public VoHostAllocated {
public:
    VoAlphaMask() = default;
    /// All pixels are 0.
    VoAlphaMask(int width, int height) { Resize(width, height); }

    /// Drops what the mask held. A size below 1 leaves it empty.
    void Resize(int width, int height);
    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }

    std::uint8_t GetValue(int x, int y) const {
        const Tile& tile = tiles_[GetTileIndex(x, y)];
        return tile.values ? (*tile.values)[GetPlace(x, y)] : tile.value;
    }
    void SetValue(int x, int y, std::uint8_t value);

    /// The runs to which drawing keeps, sorted by row. Without them every pixel is drawn, those of coverage 0
    /// included, which in most blend modes changes a picture slightly: give glyphs their runs.
    const std::optional<VoVector<VoAlphaMaskRun>>& GetRuns() const { return runs_; }
    void SetRuns(VoVector<VoAlphaMaskRun> runs) { runs_ = std::move(runs); }

    /// A picture of the mask in one colour.
    void RenderToBitmap(VoBitmap& target, VoColor color) const;

private:
    static constexpr int kTileSize = 16;

    struct TileValues : VoHostAllocated, std::array<std::uint8_t, kTileSize * kTileSize> {};
    struct Tile {
        std::uint8_t value = 0;
        std::unique_ptr<TileValues> values;
    };

    std::size_t GetTileIndex(int x, int y) const {
        return static_cast<std::size_t>(y / kTileSize) * tilesPerRow_ + x / kTileSize;
    }
    static std::size_t GetPlace(int x, int y) { return y % kTileSize * kTileSize + x % kTileSize; }

    std::int32_t width_ = 0;
    std::int32_t height_ = 0;
    std::size_t tilesPerRow_ = 0;
    VoVector<Tile> tiles_;
    std::optional<VoVector<VoAlphaMaskRun>> runs_;
};
