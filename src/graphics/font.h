#pragma once

#include "core/memory/memory_hooks.h"
#include "core/text/string.h"

#include <cstdint>

class VoAlphaMask;

/// The metrics and the image of a character in a font. All distances are in pixels.
struct VoGlyph {
    std::int32_t reserved = 0; ///< for use by the font
    std::int32_t advance = 0;
    std::int32_t verticalAdvance = 0;   ///< moves the pen down after the glyph; usually 0
    std::int32_t xOffset = 0;           ///< from the pen to the left edge of the image
    std::int32_t yOffset = 0;           ///< from the top of the line to the top edge of the image
    const VoAlphaMask* image = nullptr; ///< null if there is nothing to draw
};
static_assert(sizeof(VoGlyph) == 32);

/// The part of a text that fits into a given width.
struct VoTextFit {
    int count = 0; ///< number of characters
    int width = 0; ///< width of the characters in pixels
};

/// A font of the host; the library has no fonts of its own. The width of a text is the sum of the advances of
/// its characters, plus the character spacing after each of them.
class VoFont : public VoObject {
public:
    /// Returns the glyph of a character. If the font doesn't have the character, returns its glyph for
    /// missing characters.
    virtual const VoGlyph& GetGlyph(char16_t character) const = 0;
    /// Returns the glyph of a character that is stored as a surrogate pair. By default, this is the glyph for
    /// missing characters, because fonts have no glyph for `low` alone.
    virtual const VoGlyph& GetSurrogatePairGlyph(char16_t /*high*/, char16_t low) const {
        return GetGlyph(low);
    }

    int GetAscent() const { return ascent_; }
    int GetLineHeight() const { return lineHeight_; }
    /// Returns the space that follows the advance of every character, in pixels.
    int GetCharacterSpacing() const { return characterSpacing_; }

    /// Returns the total width of all characters of a text, including control characters and line feeds.
    int GetTextWidth(const VoString& text) const;
    /// Returns how many characters of the first line of a text fit into a width. Control characters except
    /// tabs have no width.
    VoTextFit FitText(const VoString& text, int maxWidth) const;
    /// Wraps a text at words and returns the length and the width of the line that begins at `start`. The
    /// length includes the whitespace or line feed at the end of the line, but the width doesn't. If not even
    /// one character fits, the length is 0.
    VoTextFit FindLineBreak(const VoString& text, int maxWidth, int start = 0) const;

protected:
    VoFont(int ascent, int lineHeight, int characterSpacing)
        : ascent_(ascent), lineHeight_(lineHeight), characterSpacing_(characterSpacing) {}

private:
    std::int32_t ascent_;
    std::int32_t lineHeight_;
    std::int32_t characterSpacing_;
};
