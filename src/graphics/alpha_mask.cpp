#include "graphics/alpha_mask.h"

#include "graphics/bitmap.h"

void VoAlphaMask::Resize(int width, int height) {
    *this = VoAlphaMask();
    if (width < 1 || height < 1)
        return;
    const std::size_t tilesPerRow = (static_cast<std::size_t>(width) + kTileSize - 1) / kTileSize;
    const std::size_t tileRows = (static_cast<std::size_t>(height) + kTileSize - 1) / kTileSize;
    tiles_.resize(tilesPerRow * tileRows);
    tilesPerRow_ = tilesPerRow;
    width_ = width;
    height_ = height;
}

void VoAlphaMask::SetValue(int x, int y, std::uint8_t value) {
    Tile& tile = tiles_[GetTileIndex(x, y)];
    if (!tile.values) {
        if (value == tile.value)
            return;
        tile.values = std::make_unique<TileValues>();
        tile.values->fill(tile.value);
    }
    (*tile.values)[GetPlace(x, y)] = value;
}

void VoAlphaMask::RenderToBitmap(VoBitmap& target, VoColor color) const {
    target.Resize(width_, height_, true);
    for (int y = 0; y < height_; ++y)
        for (int x = 0; VoColor & pixel : target.GetRow(y))
            pixel = color.WithAlpha(VoScaleAlpha(color.alpha, GetValue(x++, y)));
}
