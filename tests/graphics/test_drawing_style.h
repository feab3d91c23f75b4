#pragma once

#include "graphics/bitmap.h"
#include "graphics/drawing_style.h"
#include "graphics/font.h"

#include <array>

/// A style whose results show what was requested: the line height of a font is its index, and the width of a
/// bitmap is its index plus 1.
class TestDrawingStyle : public VoDrawingStyle {
public:
    struct Font : VoFont {
        explicit Font(int index) : VoFont(0, index, 0) {}
        const VoGlyph& GetGlyph(char16_t) const override { return glyph; }
        VoGlyph glyph;
    };

    const VoBitmap& GetStdIcon(VoStdIcon icon, const VoControl*, std::uint8_t) override {
        return bitmaps[static_cast<std::size_t>(icon)];
    }
    const VoBitmap& GetStdBitmap(VoStdBitmap bitmap, const VoControl*, std::uint8_t) override {
        return bitmaps[static_cast<std::size_t>(bitmap)];
    }
    const VoFont& GetFont(VoStdFont font, const VoControl*, std::uint8_t) override {
        return fonts[static_cast<std::size_t>(font)];
    }
    VoColor GetValue(VoStdColor color, const VoControl*, std::uint8_t visualState) override {
        return VoColor(visualState << 8 | static_cast<int>(color));
    }
    int GetMetric(VoStyleMetric metric) override { return 100 + static_cast<int>(metric); }
    std::uint8_t GetTextShadowAlpha(const VoControl*) override { return 0; }

    std::array<VoBitmap, 3> bitmaps = {VoBitmap(1, 1), VoBitmap(2, 1), VoBitmap(3, 1)};
    std::array<Font, 3> fonts = {Font(0), Font(1), Font(2)};
};
