#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/font.h"

/// A font with known metrics. Every character is 8 pixels wide, including 1 pixel of spacing. All characters
/// except whitespace show two pixels side by side: the left one half covered, the right one opaque.
class TestFont final : public VoFont {
public:
    explicit TestFont(int lineHeight = 10) : VoFont(lineHeight - 2, lineHeight, 1) {
        image_.SetCoverage(0, 0, 128);
        image_.SetCoverage(1, 0, 255);
    }

    const VoGlyph& GetGlyph(char16_t character) const override { return character > u' ' ? letter_ : blank_; }

private:
    VoAlphaMask image_{2, 1};
    VoGlyph letter_{0, 7, 0, 2, 3, &image_};
    VoGlyph blank_{0, 7, 0, 0, 0, nullptr};
};
