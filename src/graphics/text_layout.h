#pragma once

#include "core/text/string.h"
#include "graphics/drawer.h"
#include "graphics/font.h"

#include <vector>

/// A character of a text, or an inline image. All sizes are in pixels.
struct VoTextCharacter {
    char16_t code = u'\uFFFC';      ///< U+FFFC is the placeholder for an inline image
    std::int32_t width = 0;         ///< 0 for control characters except tabs
    std::int32_t height = 0;        ///< line height of the font, or height of the image
    std::int32_t ascent = -1;       ///< ascent of the font; -1 for an image
    const VoGlyph* glyph = nullptr; ///< null for an image

    /// Returns whether a line may be wrapped at this character: a space, a tab or another control character.
    bool IsWhitespace() const { return VoIsWhitespace(code); }
    bool HasWidth() const { return code >= u' ' || code == u'\t'; }
};

/// The characters of a text that can be measured and laid out.
class VoTextSource {
public:
    virtual ~VoTextSource() = default;
    virtual int GetLength() const = 0;
    virtual VoTextCharacter GetCharacter(int index) const = 0;
};

/// A text in a single font. Text and font must outlive this object.
class VoPlainTextSource final : public VoTextSource {
public:
    VoPlainTextSource(const VoString& text, const VoFont& font) : text_(text), font_(font) {}

    int GetLength() const override { return text_.GetLength(); }
    VoTextCharacter GetCharacter(int index) const override;

private:
    const VoString& text_;
    const VoFont& font_;
};

/// A line of a text. The characters from `first` to `end` (exclusive) are drawn. The next line begins at
/// `nextStart`, after the whitespace or line feed that ended this line.
struct VoTextLine {
    int first = 0;
    int end = 0;
    int nextStart = 0;
    int width = 0;
    int height = 0;
    int ascent = -1;        ///< from the top of the line to the common baseline of its fonts
    int spaces = 0;         ///< number of spaces and tabs from `first` to `end`
    bool isWrapped = false; ///< true if the next character didn't fit
};

/// Returns the line that begins at `first`. If the text is too wide, the line ends at its last whitespace, or
/// within a word if it has no whitespace. The line is empty if not even one character fits.
VoTextLine VoBreakLine(const VoTextSource& text, int first, std::int64_t maxWidth);

/// A character with its position on a bitmap.
struct VoPositionedCharacter {
    int index = 0; ///< index of the character in the text
    VoTextCharacter character;
    VoPoint pen; ///< top left corner of the character's cell, which is as high as the line
    const VoTextLine* line = nullptr;
};

/// Returns the size of a text whose lines are at most `maxWidth` wide. The only flag that matters is
/// `kVoTextSingleLine`.
VoPoint VoMeasureText(const VoTextSource& text, std::int64_t maxWidth, unsigned flags);
int VoMeasureWidestWord(const VoTextSource& text);
/// Finds the smallest width between `minWidth` and `maxWidth` at which an object isn't higher than
/// `maxHeight`. The object must fit at `maxWidth`. `measure` returns the size of the object for a given
/// width. It is called repeatedly by a binary search, but never for `minWidth` itself. Therefore the result
/// can be `minWidth` + 1 although the object would fit at `minWidth`.
template <class Measure>
int VoFindFittingWidth(int minWidth, int maxWidth, int maxHeight, Measure measure) {
    while (maxWidth - minWidth > 1) {
        const int middle = minWidth + (maxWidth - minWidth) / 2;
        const VoPoint size = measure(middle);
        (size.y > maxHeight ? minWidth : maxWidth) = size.y > maxHeight ? middle : size.x;
    }
    return maxWidth;
}

/// A text that is laid out in a box by `VoTextFlags`. The text must outlive this object.
class VoTextLayout {
public:
    VoTextLayout(const VoTextSource& text, const VoRect& box, unsigned flags);

    /// Returns the width of the widest line.
    int GetWidth() const { return width_; }
    int GetHeight() const { return height_; }

    /// Returns the characters of all lines that begin inside the box. The characters contain pointers to this
    /// object, which must outlive them.
    std::vector<VoPositionedCharacter> PositionCharacters() const;

private:
    /// Returns the distance from the top of the box to the first line.
    std::int64_t GetTopOffset() const;
    /// Returns the distance from the left edge of the box to a line.
    std::int64_t GetLineOffset(const VoTextLine& line) const;

    const VoTextSource& text_;
    const VoRect box_;
    const unsigned flags_;
    int width_ = 0;
    int height_ = 0;
    std::vector<VoTextLine> lines_;
};

/// Draws the glyph of a character. Draws nothing for an inline image.
void VoDrawGlyph(VoDrawer& drawer, const VoPositionedCharacter& positioned, VoColor color, VoBlendMode mode);

/// Draws text in a box, laid out by `VoTextFlags`. If the font's line height is above 10 pixels, the text
/// gets a shadow. `shadowAlpha` is the alpha of the shadow if the text is opaque.
void VoDrawText(VoDrawer& drawer, const VoFont& font, const VoRect& box, const VoString& text, unsigned flags,
                VoColor color, std::uint8_t shadowAlpha, VoBlendMode mode);
