#pragma once

#include "data/content/appearance.h"
#include "graphics/bitmap.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/drawing_style.h"
#include "graphics/style_metric.h"
#include "graphics/test_font.h"

/// A style with known sizes. Characters have 8 x 10 pixels, or 8 x 20 in large fonts, and icons 6 x 4 pixels.
/// Contents have borders of 1 pixel on the left and right and 2 pixels at the top and bottom. Between text
/// and image are 3 pixels horizontally or 5 pixels vertically.
class ContentTestStyle final : public VoDrawingStyle {
public:
    ContentTestStyle() { icon_.Fill(VoColor(0xff00ff00)); }

    const VoBitmap& GetStdIcon(VoStdIcon, const VoControl*, std::uint8_t) override { return icon_; }
    const VoBitmap& GetStdBitmap(VoStdBitmap, const VoControl*, std::uint8_t) override { return icon_; }
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return font >= VoStdFont::kLarge1 ? large_ : font_;
    }
    VoColor GetValue(VoStdColor color, const VoControl*, std::uint8_t) override {
        constexpr std::uint32_t kColors[] = {0x000000, 0x808080, 0xffff00, 0xffffff,
                                             0x404040, 0xff0000, 0x00ff00, 0x0000ff};
        return VoColor(0xff000000 | VoGetTableRow(kColors, color));
    }
    int GetMetric(VoStyleMetric metric) override {
        switch (metric) {
        case VoStyleMetric::kContentSpaceX:
            return 3;
        case VoStyleMetric::kContentSpaceY:
            return 5;
        case VoStyleMetric::kContentBorderX:
            return 1;
        case VoStyleMetric::kContentBorderY:
            return 2;
        case VoStyleMetric::kAlphaEnabled:
            return 255;
        case VoStyleMetric::kMaxStdIconSizeX:
            return 6;
        default:
            return 0;
        }
    }
    std::uint8_t GetTextShadowAlpha(const VoControl*) override { return 0; }

private:
    VoBitmap icon_{6, 4};
    TestFont font_{10};
    TestFont large_{20};
};

/// A white bitmap with a drawer that uses the test style.
struct ContentTestCanvas {
    ContentTestStyle style;
    VoBitmap bitmap{200, 100};
    VoDrawerToVoBitmap drawer{bitmap, style};

    ContentTestCanvas() { Clear(); }
    void Clear() { bitmap.Fill(VoColor(0xffffffff)); }

    /// Returns the smallest rectangle around all pixels that aren't white, or around all pixels with
    /// approximately the given color.
    VoRect FindDrawnRect(std::optional<std::uint32_t> rgb = {}) const {
        constexpr std::uint32_t kHighBits = 0x808080;
        VoRect found{1 << 20, 1 << 20, -1, -1};
        for (int y = 0; y < bitmap.GetHeight(); ++y)
            for (int x = 0; x < bitmap.GetWidth(); ++x) {
                const std::uint32_t pixel = bitmap.GetPixel(x, y).ToARGB() & 0xffffff;
                if (rgb ? (pixel & kHighBits) != (*rgb & kHighBits) : pixel == 0xffffff)
                    continue;
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x),
                         std::max(found.bottom, y)};
            }
        return found;
    }
};
