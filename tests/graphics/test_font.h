#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/font.h"

/// A font of which all measures are known: every character takes 8 pixels, the last of which is spacing. All
/// but the blanks show two pixels side by side, the left one half covered.
class TestFont final : public VoFont {
public:
    explicit TestFont(int lineHeight = 10) : VoFont(lineHeight - 2, lineHeight, 1) {
        image_.SetValue(0, 0, 128);
        image_.SetValue(1, 0, 255);
    }

    const VoGlyph& GetGlyph(char16_t character) const override { return character > u' ' ? letter_ : blank_; }

private:
    VoAlphaMask image_{2, 1};
    VoGlyph letter_{0, 7, 0, 2, 3, &image_};
    VoGlyph blank_{0, 7, 0, 0, 0, nullptr};
};
