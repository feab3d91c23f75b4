#include "graphics/alpha_mask.h"

#include "graphics/bitmap.h"

#include <algorithm>

void VoAlphaMask::Resize(int width, int height, std::uint8_t coverage) {
    *this = VoAlphaMask();
    untouchedRow_.fill({coverage});
    if (width < 1 || height < 1)
        return;
    const std::size_t tilesPerRow = (static_cast<std::size_t>(width) + kTileSize - 1) / kTileSize;
    const std::size_t tileRows = (static_cast<std::size_t>(height) + kTileSize - 1) / kTileSize;
    tiles_.resize(tilesPerRow * tileRows);
    tilesPerRow_ = tilesPerRow;
    width_ = width;
    height_ = height;
}

VoAlphaMask::Pixel& VoAlphaMask::GetPixelToChange(int x, int y) {
    Tile& tile = tiles_[GetTileIndex(x, y)];
    if (!tile) {
        tile = std::make_unique<TilePixels>();
        tile->fill(untouchedRow_[0]);
    }
    return (*tile)[GetPlace(x, y)];
}

void VoAlphaMask::SetRuns(std::span<const VoAlphaMaskRun> runs) {
    untouchedRow_.fill({untouchedRow_[0].coverage, false});
    for (const Tile& tile : tiles_)
        if (tile)
            for (Pixel& pixel : *tile)
                pixel.isDrawn = false;
    for (const VoAlphaMaskRun& run : runs)
        if (run.row >= 0 && run.row < height_)
            for (int x = std::max(run.first, 0); x <= std::min(run.last, width_ - 1); ++x)
                GetPixelToChange(x, run.row).isDrawn = true;
}

void VoAlphaMask::Invert() {
    const auto invert = [](Pixel& pixel) { pixel = {static_cast<std::uint8_t>(255 - pixel.coverage)}; };
    std::ranges::for_each(untouchedRow_, invert);
    for (const Tile& tile : tiles_)
        if (tile)
            std::ranges::for_each(*tile, invert);
}

void VoAlphaMask::RenderToBitmap(VoBitmap& target, VoColor color) const {
    target.Resize(width_, height_, true);
    for (int y = 0; y < height_; ++y)
        for (int x = 0; VoColor & pixel : target.GetRow(y))
            pixel = color.Faded(GetValue(x++, y));
}
