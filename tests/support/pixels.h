#pragma once

#include "graphics/bitmap.h"

#include <vector>

/// Returns all pixels as 0xAARRGGBB, from the top left to the bottom right.
inline std::vector<std::uint32_t> GetPixels(const VoBitmap& bitmap) {
    std::vector<std::uint32_t> pixels;
    for (int y = 0; y < bitmap.GetHeight(); ++y)
        for (int x = 0; x < bitmap.GetWidth(); ++x)
            pixels.push_back(bitmap.GetPixel(x, y).ToARGB());
    return pixels;
}
