#pragma once

#include "graphics/alpha_mask.h"
#include "graphics/font.h"

#include <array>
#include <memory>
#include <mutex>
#include <string>

/// A font in one size, which is rendered from a font file of the system.
class VoHostFont final : public VoFont {
public:
    /// Loads a font. `file` is a path, or the name of an installed font file such as "Inter-Regular.otf". If
    /// no such file is installed, uses DejaVu Sans instead. Throws if a font file can't be used.
    explicit VoHostFont(const std::string& file, int pixelSize, int characterSpacing = 0);
    ~VoHostFont() override;

    /// Returns the glyph of a character. Any thread may call this function. Control characters look like
    /// spaces.
    ///
    /// If the font has no glyph for the character, uses DejaVu Sans, then any other installed font. Returns a
    /// box if no font has the character.
    const VoGlyph& GetGlyph(char16_t character) const override;
    const VoGlyph& GetSurrogatePairGlyph(char16_t high, char16_t low) const override;

private:
    class GlyphRenderer;
    /// The glyphs of 256 characters with the same high byte. They are rendered when the first of them is
    /// needed.
    struct GlyphPage {
        std::array<VoGlyph, 256> glyphs;
        std::array<VoAlphaMask, 256> masks;
    };

    VoHostFont(std::unique_ptr<GlyphRenderer> renderer, int characterSpacing);

    std::unique_ptr<GlyphRenderer> renderer_;
    mutable std::array<std::once_flag, 256> pageFlags_;
    mutable std::array<std::unique_ptr<const GlyphPage>, 256> pages_;
};
