#pragma once

#include "data/content/appearance.h"
#include "graphics/bitmap.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/look.h"
#include "graphics/style_metric.h"
#include "graphics/test_font.h"

/// A style of known numbers: characters take 8 x 10 pixels, in large fonts 8 x 20. Icons are opaque, 6 x 4
/// pixels. Contents have borders of 1 and 2 pixels, and 3 and 5 between their text and image.
class ContentLook final : public VoLook {
public:
    ContentLook() { icon_.Fill(VoColor(0xff00ff00)); }

    const VoBitmap& GetStdIcon(VoStdIcon, const VoControl*, std::uint8_t) override { return icon_; }
    const VoBitmap& GetStdBitmap(VoStdBitmap, const VoControl*, std::uint8_t) override { return icon_; }
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return font >= VoStdFont::kLarge1 ? large_ : font_;
    }
    VoColor GetValue(VoStdColor color, const VoControl*, std::uint8_t) override {
        constexpr std::uint32_t kColors[] = {0x000000, 0x808080, 0xffff00, 0xffffff,
                                             0x404040, 0xff0000, 0x00ff00, 0x0000ff};
        return VoColor(0xff000000 | VoRowOf(kColors, color));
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
    std::uint8_t GetTextShadow(const VoControl*) override { return 0; }

private:
    VoBitmap icon_{6, 4};
    TestFont font_{10};
    TestFont large_{20};
};

/// A white picture to draw on.
struct ContentPicture {
    ContentLook look;
    VoBitmap bitmap{200, 100};
    VoDrawerToVoBitmap drawer{bitmap, look};

    ContentPicture() { Clear(); }
    void Clear() { bitmap.Fill(VoColor(0xffffffff)); }

    /// The smallest rectangle around everything that was drawn, or around what has about that colour.
    VoRect Find(std::optional<std::uint32_t> rgb = {}) const {
        constexpr std::uint32_t kTop = 0x808080;
        VoRect found{1 << 20, 1 << 20, -1, -1};
        for (int y = 0; y < bitmap.GetHeight(); ++y)
            for (int x = 0; x < bitmap.GetWidth(); ++x) {
                const std::uint32_t pixel = bitmap.GetPixel(x, y).ToARGB() & 0xffffff;
                if (rgb ? (pixel & kTop) != (*rgb & kTop) : pixel == 0xffffff)
                    continue;
                found = {std::min(found.left, x), std::min(found.top, y), std::max(found.right, x),
                         std::max(found.bottom, y)};
            }
        return found;
    }
};
