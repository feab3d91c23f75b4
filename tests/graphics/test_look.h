#pragma once

#include "graphics/bitmap.h"
#include "graphics/font.h"
#include "graphics/look.h"

#include <array>

/// A style whose answers tell what was asked: fonts by their line height, pictures by their width.
class TestLook : public VoLook {
public:
    struct Font : VoFont {
        explicit Font(int index) : VoFont(0, index, 0) {}
        const VoGlyph& GetGlyph(char16_t) const override { return glyph; }
        VoGlyph glyph;
    };

    // Icons and bitmaps share one array, so the same number gives the same picture: value 2 of
    // either enumeration is 3 pixels wide. Just the values 0 to 2 have an element.
    const VoBitmap& GetStdIcon(VoStdIcon icon, const VoControl*, std::uint8_t) override {
        return pictures[static_cast<std::size_t>(icon)];
    }
    const VoBitmap& GetStdBitmap(VoStdBitmap bitmap, const VoControl*, std::uint8_t) override {
        return pictures[static_cast<std::size_t>(bitmap)];
    }
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return fonts[static_cast<std::size_t>(font)];
    }
    // The state goes above the low byte and the color into it, so state 2 with color 3 gives
    // 0x203.
    VoColor GetValue(VoStdColor color, const VoControl*, std::uint8_t visualState) override {
        return VoColor(visualState << 8 | static_cast<int>(color));
    }
    int GetMetric(VoStyleMetric metric) override { return 100 + static_cast<int>(metric); }
    std::uint8_t GetTextShadow(const VoControl*) override { return 0; }

    std::array<VoBitmap, 3> pictures = {VoBitmap(1, 1), VoBitmap(2, 1), VoBitmap(3, 1)};
    std::array<Font, 3> fonts = {Font(0), Font(1), Font(2)};
};
