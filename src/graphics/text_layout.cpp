/*
 * Breaks text into lines, measures it, gives each drawable character a position in a box and draws
 * the glyphs. Measuring and layout both go through `ForEachLine`, so they wrap alike for the same
 * width and flags. `VoTextLayout` stores its lines when it is constructed. `PositionCharacters`
 * later derives pen positions from these lines, the box and the flags. `VoDrawText` runs the whole
 * sequence for a text in one font.
 */
#include "graphics/text_layout.h"

#include "core/text/utf8.h"
#include "graphics/alpha_mask.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <optional>

namespace {

/// Returns the length in 64 bits, because a box may cover the whole range of coordinates.
std::int64_t GetLength(VoRange range) {
    // Both ends belong to the range, so 0 to 99 has a length of 100.
    return std::int64_t{range.last} - range.first + 1;
}

/// Distributes the extra space of a justified line. All gaps between characters get the same number of
/// pixels. The remaining pixels are added to the spaces and tabs.
class Justification {
public:
    Justification(const VoTextLine& line, std::int64_t extraSpace) : remainingWordGaps_(line.spaces) {
        const int gaps = line.nextStart - line.first - 1;
        // A line of a single character may have no gap to divide by. Example: 23 extra pixels, 10
        // gaps and 2 spaces give 2 pixels per gap, and 3 pixels remain for the spaces.
        spacePerGap_ = gaps > 0 ? extraSpace / gaps : 0;
        remainingSpace_ = extraSpace - spacePerGap_ * gaps;
    }

    std::int64_t AllocateSpaceAfter(const VoTextCharacter& character) {
        if (!character.IsWhitespace() || remainingWordGaps_ == 0)
            return spacePerGap_;
        // Dividing the rest by the number of spaces still to come uses it up exactly at the last
        // one: 3 remaining pixels on 2 spaces become 1 and then 2. This requires calling the
        // method once per character, from left to right.
        const std::int64_t wordGapSpace = remainingSpace_ / remainingWordGaps_--;
        remainingSpace_ -= wordGapSpace;
        return spacePerGap_ + wordGapSpace;
    }

private:
    int remainingWordGaps_;
    std::int64_t spacePerGap_;
    std::int64_t remainingSpace_;
};

template <class HandleLine>
void ForEachLine(const VoTextSource& text, std::int64_t maxWidth, unsigned flags, HandleLine handleLine) {
    const bool isSingleLine = (flags & kVoTextSingleLine) != 0;
    if (isSingleLine)
        maxWidth = std::numeric_limits<int>::max();
    // A line that consumes no character ends the loop. This happens at the end of the text, and
    // also when the width is too small for the next character, where the loop would otherwise
    // never finish.
    for (VoTextLine line = VoBreakLine(text, 0, maxWidth); line.nextStart != line.first;
         line = VoBreakLine(text, line.nextStart, maxWidth)) {
        handleLine(line);
        // In single-line mode, everything after the first line feed is ignored.
        if (isSingleLine)
            break;
    }
}

} // namespace

VoTextCharacter VoPlainTextSource::GetCharacter(int index) const {
    static constexpr VoGlyph kNothing;
    const char16_t code = text_[index];
    // The first half of a surrogate pair represents the whole character. The second half has no width, so
    // that a line can't end between the two halves.
    if (VoIsLowSurrogate(code) && text_.IsInsideSurrogatePair(index))
        return {code, 0, font_.GetLineHeight(), font_.GetAscent(), &kNothing};
    const bool isPair = VoIsHighSurrogate(code) && text_.IsInsideSurrogatePair(index + 1);
    const VoGlyph& glyph =
        isPair ? font_.GetSurrogatePairGlyph(code, text_[index + 1]) : font_.GetGlyph(code);
    // A control character keeps the width 0 but has the height of the font. An empty line that
    // consists of a line feed is therefore as high as any other.
    VoTextCharacter character{code, 0, font_.GetLineHeight(), font_.GetAscent(), &glyph};
    if (character.HasWidth())
        character.width = glyph.advance + font_.GetCharacterSpacing();
    return character;
}

VoTextLine VoBreakLine(const VoTextSource& text, int first, std::int64_t maxWidth) {
    VoTextLine line{.first = first, .end = first, .nextStart = first};
    std::optional<VoTextLine> lineAtLastBreak;
    while (line.nextStart < text.GetLength()) {
        const VoTextCharacter character = text.GetCharacter(line.nextStart);
        line.height = std::max(line.height, character.height);
        line.ascent = std::max(line.ascent, character.ascent);
        if (character.IsWhitespace()) {
            // Remembers the line as it would be if it ended here: the whitespace is consumed, but
            // it counts neither for `end` nor for `width`.
            lineAtLastBreak = line;
            ++lineAtLastBreak->nextStart;
            if (character.code == u'\n')
                return *lineAtLastBreak;
        }
        // Example with characters of 10 pixels: "ab cd" at a width of 40 fails at "d", and the
        // result is "ab" with a width of 20 and `nextStart` 3. At a width of 20, the space itself
        // doesn't fit, but it has just been remembered as a break, so the result is the same.
        if (std::int64_t{line.width} + character.width > maxWidth) {
            VoTextLine wrapped = lineAtLastBreak.value_or(line);
            wrapped.isWrapped = true;
            return wrapped;
        }
        line.width += character.width;
        if (character.IsWhitespace() && character.HasWidth())
            ++line.spaces;
        line.end = ++line.nextStart;
    }
    // The end of the text isn't a wrap, so the last line isn't stretched when the text is
    // justified.
    return line;
}

VoPoint VoMeasureText(const VoTextSource& text, std::int64_t maxWidth, unsigned flags) {
    VoPoint size;
    ForEachLine(text, maxWidth, flags, [&](const VoTextLine& line) {
        size.x = std::max(size.x, line.width);
        size.y += line.height;
    });
    return size;
}

int VoMeasureWidestWord(const VoTextSource& text) {
    int widest = 0, word = 0;
    for (int index = 0; index < text.GetLength(); ++index) {
        const VoTextCharacter character = text.GetCharacter(index);
        // A word ends at the same characters at which `VoBreakLine` can wrap, so at the resulting
        // width no word is cut.
        word = character.IsWhitespace() ? 0 : word + character.width;
        widest = std::max(widest, word);
    }
    return widest;
}

VoTextLayout::VoTextLayout(const VoTextSource& text, const VoRect& box, unsigned flags)
    : text_(text), box_(box), flags_(flags) {
    ForEachLine(text, GetLength(box.GetColumns()), flags, [this](const VoTextLine& line) {
        lines_.push_back(line);
        width_ = std::max(width_, line.width);
        height_ += line.height;
    });
}

std::int64_t VoTextLayout::GetTopOffset() const {
    // A text that is higher than the box starts at the top and runs out at the bottom, whatever
    // the vertical alignment.
    const std::int64_t freeSpace = std::max<std::int64_t>(GetLength(box_.GetRows()) - height_, 0);
    if ((flags_ & kVoTextMiddle) != 0)
        return freeSpace / 2;
    return (flags_ & kVoTextBottom) != 0 ? freeSpace : 0;
}

std::int64_t VoTextLayout::GetLineOffset(const VoTextLine& line) const {
    const std::int64_t freeSpace = GetLength(box_.GetColumns()) - line.width;
    switch (flags_ & kVoTextJustified) {
    case kVoTextCentered:
        // The free space is negative if the line is wider than the box. The shift rounds down for
        // negative numbers too: 5 becomes 3 and -4 becomes -2, while a division would turn -4 into
        // -1.
        return (freeSpace + 1) >> 1;
    case kVoTextRight:
        return freeSpace;
    default:
        return 0;
    }
}

std::vector<VoPositionedCharacter> VoTextLayout::PositionCharacters() const {
    // Characters far outside of any bitmap are left out, because their coordinates may not fit into an
    // integer.
    const auto isDrawable = [](std::int64_t coordinate) { return std::abs(coordinate) < 1 << 30; };
    const bool isJustified = (flags_ & kVoTextJustified) == kVoTextJustified;

    std::vector<VoPositionedCharacter> positioned;
    std::int64_t top = box_.top + GetTopOffset();
    for (const VoTextLine& line : lines_) {
        // Lines that end at a line feed or at the end of the text keep their natural spacing.
        const bool isStretched = isJustified && line.isWrapped;
        Justification justification(line, isStretched ? GetLength(box_.GetColumns()) - line.width : 0);
        std::int64_t x = box_.left + GetLineOffset(line), y = top;
        for (int index = line.first; index < line.end; ++index) {
            const VoTextCharacter character = text_.GetCharacter(index);
            if (!character.HasWidth())
                continue;
            if (isDrawable(x) && isDrawable(y))
                positioned.push_back({index, character, {static_cast<int>(x), static_cast<int>(y)}, &line});
            x += character.width + justification.AllocateSpaceAfter(character);
            y += character.glyph ? character.glyph->verticalAdvance : 0;
        }
        top += line.height;
        // `top` already belongs to the next line here. Once it is below the box, all further lines
        // are too.
        if (top > box_.bottom)
            break;
    }
    return positioned;
}

void VoDrawGlyph(VoDrawer& drawer, const VoPositionedCharacter& positioned, VoColor color, VoBlendMode mode) {
    const VoGlyph* glyph = positioned.character.glyph;
    if (!glyph || !glyph->image)
        return;
    const int left = positioned.pen.x + glyph->xOffset;
    // Puts all fonts of a line on one baseline. In a line with ascent 12, a character with ascent
    // 9 moves down by 3 pixels.
    const int top = positioned.pen.y + positioned.line->ascent - positioned.character.ascent + glyph->yOffset;
    drawer.DrawAlphaMask(
        {left, top, left + glyph->image->GetWidth() - 1, top + glyph->image->GetHeight() - 1}, *glyph->image,
        {}, color, mode);
}

void VoDrawText(VoDrawer& drawer, const VoFont& font, const VoRect& box, const VoString& text, unsigned flags,
                VoColor color, std::uint8_t shadowAlpha, VoBlendMode mode) {
    const VoPlainTextSource source(text, font);
    const VoTextLayout layout(source, box, flags);
    const std::vector<VoPositionedCharacter> characters = layout.PositionCharacters();

    // The XOR inverts red, green and blue but keeps the alpha, so black text gets a white shadow.
    // The alpha is then scaled, which makes the shadow of translucent text fainter as well.
    const VoColor shadowColor = VoColor(color.ToARGB() ^ 0xffffff).WithScaledAlpha(shadowAlpha);
    if (font.GetLineHeight() > 10 && shadowColor.alpha != 0) {
        // The loop works on copies, because the text itself needs the unshifted positions
        // afterwards. All shadows come before the first letter, so that no shadow covers a
        // neighboring letter.
        for (VoPositionedCharacter positioned : characters) {
            ++positioned.pen.x;
            ++positioned.pen.y;
            VoDrawGlyph(drawer, positioned, shadowColor, mode);
        }
    }
    if (color.alpha != 0)
        for (const VoPositionedCharacter& positioned : characters)
            VoDrawGlyph(drawer, positioned, color, mode);
}
