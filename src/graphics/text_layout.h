#pragma once

#include "core/text/string.h"
#include "graphics/drawer.h"
#include "graphics/font.h"

#include <vector>

/// A character as lines are made of it, or a picture that stands among the characters. Measures are pixels.
struct VoTextCharacter {
    char16_t code = u'\uFFFC';      ///< that of a picture
    std::int32_t width = 0;         ///< 0 for controls but tabs
    std::int32_t height = 0;        ///< of a line of its font
    std::int32_t ascent = -1;       ///< of its font; -1 for a picture
    const VoGlyph* glyph = nullptr; ///< null for a picture

    /// Spaces, tabs and other controls, at which lines end.
    bool IsBlank() const { return VoIsBlank(code); }
    bool TakesRoom() const { return code >= u' ' || code == u'\t'; }
};

/// Text as its layout reads it.
class VoTextSource {
public:
    virtual ~VoTextSource() = default;
    virtual int GetLength() const = 0;
    virtual VoTextCharacter GetCharacter(int index) const = 0;
};

/// A text in one font. It refers to both.
class VoPlainText final : public VoTextSource {
public:
    VoPlainText(const VoString& text, const VoFont& font) : text_(text), font_(font) {}

    int GetLength() const override { return text_.GetLength(); }
    VoTextCharacter GetCharacter(int index) const override;

private:
    const VoString& text_;
    const VoFont& font_;
};

/// The characters from `first` up to `last`, which is no longer one of them, are drawn. The next line begins
/// at `next`: the blank or line feed that ended this one may lie between.
struct VoTextLine {
    int first = 0;
    int last = 0;
    int next = 0;
    int width = 0;
    int height = 0;
    int ascent = -1;        ///< from its top to the base on which all its fonts stand
    int spaces = 0;         ///< among what is drawn, tabs included
    bool isWrapped = false; ///< ended because the next character didn't fit
};

/// The line that begins at `first`. One that is too wide ends at its last blank, or within a word when it has
/// none, and takes nothing when not even one character fits.
VoTextLine VoBreakLine(const VoTextSource& text, int first, std::int64_t maxWidth);

/// A character in its place on a picture.
struct VoPlacedCharacter {
    int index = 0; ///< in the text
    VoTextCharacter character;
    VoPoint pen; ///< top left corner of its cell, which is as high as the line
    const VoTextLine* line = nullptr;
};

/// How wide and high a text is in lines of at most `maxWidth`. Of the flags only `kVoTextSingleLine` counts.
VoPoint VoMeasureText(const VoTextSource& text, std::int64_t maxWidth, unsigned flags);
/// The widest part between blanks.
int VoMeasureWidestWord(const VoTextSource& text);
/// The narrowest width from `low` to `high` at which something is no higher than `height`, by halving.
/// `measure` answers the size that it takes in a width; at `high` it fits.
template <class Measure>
int VoFindFittingWidth(int low, int high, int height, Measure measure) {
    while (high - low > 1) {
        const int middle = low + (high - low) / 2;
        const VoPoint size = measure(middle);
        (size.y > height ? low : high) = size.y > height ? middle : size.x;
    }
    return high;
}

/// A text laid out in a box by `VoTextFlags`. It refers to the text.
class VoTextLayout {
public:
    VoTextLayout(const VoTextSource& text, const VoRect& box, unsigned flags);

    /// Of the widest line.
    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }

    /// What is drawn: the lines that begin in the box. It refers to the layout.
    std::vector<VoPlacedCharacter> PlaceCharacters() const;

private:
    /// From the box's top to the first line.
    std::int64_t GetTopSpace() const;
    /// From the box's left to a line.
    std::int64_t GetIndent(const VoTextLine& line) const;

    const VoTextSource& text_;
    const VoRect box_;
    const unsigned flags_;
    int width_ = 0;
    int height_ = 0;
    std::vector<VoTextLine> lines_;
};

/// Draws the glyph of a character, and nothing for a picture.
void VoDrawGlyph(VoDrawer& drawer, const VoPlacedCharacter& placed, VoColor color, VoBlendMode mode);

/// Draws a text in a box by `VoTextFlags`. Larger fonts get a shadow, which has the alpha `shadow` under
/// opaque text.
void VoDrawText(VoDrawer& drawer, const VoFont& font, const VoRect& box, const VoString& text, unsigned flags,
                VoColor color, std::uint8_t shadow, VoBlendMode mode);
