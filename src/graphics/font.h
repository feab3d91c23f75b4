#pragma once

#include "core/memory/memory_hooks.h"
#include "core/text/string.h"

#include <cstdint>

class VoAlphaMask;

/// What a font knows of one character. All measures are pixels.
struct VoGlyph {
    std::int32_t reserved = 0; ///< the font's own
    std::int32_t advance = 0;
    std::int32_t verticalAdvance = 0;   ///< moves the pen down after the glyph; 0 for ordinary fonts
    std::int32_t xOffset = 0;           ///< from the pen to the image's left edge
    std::int32_t yOffset = 0;           ///< from the top of the line to the image's top edge
    const VoAlphaMask* image = nullptr; ///< null when there is nothing to draw
};
static_assert(sizeof(VoGlyph) == 32);

/// How much of a text fits into a width.
struct VoTextFit {
    int count = 0; ///< characters
    int width = 0; ///< what they take of it
};

/// A font of the host: the library brings none. It also measures text, which takes the advances of its
/// characters and the spacing after each.
class VoFont : public VoObject {
public:
    /// Every character has a glyph, if only the one that stands for missing ones.
    virtual const VoGlyph& GetGlyph(char16_t character) const = 0;
    /// The glyph of a character that takes two units of a text. Fonts that have none show a single missing one.
    virtual const VoGlyph& GetPairGlyph(char16_t /*high*/, char16_t low) const { return GetGlyph(low); }

    int GetAscent() const { return ascent_; }
    int GetLineHeight() const { return lineHeight_; }
    /// Pixels that follow every character beyond its advance.
    int GetCharacterSpacing() const { return characterSpacing_; }

    /// Counts every character, controls and line feeds too.
    int GetTextWidth(const VoString& text) const;
    /// The characters of a single line, up to a line feed. Controls but tabs take no room.
    VoTextFit FitText(const VoString& text, int maxWidth) const;
    /// The characters from `start` that make a line when text wraps at words. The blank or line feed at its
    /// end counts, but not in the width. None at all when the first one is too wide.
    VoTextFit FindLineBreak(const VoString& text, int maxWidth, int start = 0) const;

protected:
    VoFont(int ascent, int lineHeight, int characterSpacing)
        : ascent_(ascent), lineHeight_(lineHeight), characterSpacing_(characterSpacing) {}

private:
    std::int32_t ascent_;
    std::int32_t lineHeight_;
    std::int32_t characterSpacing_;
};
