#include "graphics/alpha_mask.h"

#include "graphics/bitmap.h"

#include <algorithm>

void VoAlphaMask::Resize(int width, int height, std::uint8_t coverage) {
    *this = VoAlphaMask();
    unallocatedRow_.fill({coverage});
    if (width < 1 || height < 1)
        return;
    const std::size_t tilesPerRow = (static_cast<std::size_t>(width) + kTileSize - 1) / kTileSize;
    const std::size_t tileRows = (static_cast<std::size_t>(height) + kTileSize - 1) / kTileSize;
    tiles_.resize(tilesPerRow * tileRows);
    tilesPerRow_ = tilesPerRow;
    width_ = width;
    height_ = height;
}

VoAlphaMask::Pixel& VoAlphaMask::GetWritablePixel(int x, int y) {
    Tile& tile = tiles_[GetTileIndex(x, y)];
    if (!tile) {
        tile = std::make_unique<TilePixels>();
        tile->fill(unallocatedRow_[0]);
    }
    return (*tile)[GetIndexInTile(x, y)];
}

void VoAlphaMask::LimitDrawingToRuns(std::span<const VoAlphaMaskRun> runs) {
    unallocatedRow_.fill({unallocatedRow_[0].coverage, false});
    for (const Tile& tile : tiles_)
        if (tile)
            for (Pixel& pixel : *tile)
                pixel.isDrawn = false;
    for (const VoAlphaMaskRun& run : runs)
        if (run.row >= 0 && run.row < height_)
            for (int x = std::max(run.firstColumn, 0); x <= std::min(run.lastColumn, width_ - 1); ++x)
                GetWritablePixel(x, run.row).isDrawn = true;
}

void VoAlphaMask::Invert() {
    const auto invert = [](Pixel& pixel) { pixel = {static_cast<std::uint8_t>(255 - pixel.coverage)}; };
    std::ranges::for_each(unallocatedRow_, invert);
    for (const Tile& tile : tiles_)
        if (tile)
            std::ranges::for_each(*tile, invert);
}

void VoAlphaMask::RenderToBitmap(VoBitmap& target, VoColor color) const {
    target.Resize(width_, height_, true);
    for (int y = 0; y < height_; ++y)
        for (int x = 0; VoColor & pixel : target.GetRow(y))
            pixel = color.WithScaledAlpha(GetCoverage(x++, y));
}
