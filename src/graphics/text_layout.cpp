#include "graphics/text_layout.h"

#include "core/text/utf8.h"
#include "graphics/alpha_mask.h"

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <optional>

namespace {

/// Full lengths: boxes may reach from one end of the coordinates to the other.
std::int64_t GetLength(VoRange range) {
    return std::int64_t{range.last} - range.first + 1;
}

/// Spreads the characters of a line over more room: each gets the same, and the spaces share what remains.
class Justification {
public:
    Justification(const VoTextLine& line, std::int64_t room) : spaces_(line.spaces) {
        const int gaps = line.next - line.first - 1;
        each_ = gaps > 0 ? room / gaps : 0;
        rest_ = room - each_ * gaps;
    }

    std::int64_t TakeFor(const VoTextCharacter& character) {
        if (!character.IsBlank() || spaces_ == 0)
            return each_;
        const std::int64_t share = rest_ / spaces_--;
        rest_ -= share;
        return each_ + share;
    }

private:
    int spaces_;
    std::int64_t each_;
    std::int64_t rest_;
};

template <class Take>
void ForEachLine(const VoTextSource& text, std::int64_t maxWidth, unsigned flags, Take take) {
    const bool isSingleLine = (flags & kVoTextSingleLine) != 0;
    if (isSingleLine)
        maxWidth = std::numeric_limits<int>::max();
    for (VoTextLine line = VoBreakLine(text, 0, maxWidth); line.next != line.first;
         line = VoBreakLine(text, line.next, maxWidth)) {
        take(line);
        if (isSingleLine)
            break;
    }
}

} // namespace

VoTextCharacter VoPlainText::GetCharacter(int index) const {
    static constexpr VoGlyph kNothing;
    const char16_t code = text_[index];
    // The first unit of a character stands for both, so that no line ends within it.
    if (VoIsLowSurrogate(code) && text_.IsWithinCharacter(index))
        return {code, 0, font_.GetLineHeight(), font_.GetAscent(), &kNothing};
    const bool isPair = VoIsHighSurrogate(code) && text_.IsWithinCharacter(index + 1);
    const VoGlyph& glyph = isPair ? font_.GetPairGlyph(code, text_[index + 1]) : font_.GetGlyph(code);
    VoTextCharacter character{code, 0, font_.GetLineHeight(), font_.GetAscent(), &glyph};
    if (character.TakesRoom())
        character.width = glyph.advance + font_.GetCharacterSpacing();
    return character;
}

VoTextLine VoBreakLine(const VoTextSource& text, int first, std::int64_t maxWidth) {
    VoTextLine line{.first = first, .last = first, .next = first};
    std::optional<VoTextLine> endingAtBlank;
    while (line.next < text.GetLength()) {
        const VoTextCharacter character = text.GetCharacter(line.next);
        line.height = std::max(line.height, character.height);
        line.ascent = std::max(line.ascent, character.ascent);
        if (character.IsBlank()) {
            endingAtBlank = line;
            ++endingAtBlank->next;
            if (character.code == u'\n')
                return *endingAtBlank;
        }
        if (std::int64_t{line.width} + character.width > maxWidth) {
            VoTextLine wrapped = endingAtBlank.value_or(line);
            wrapped.isWrapped = true;
            return wrapped;
        }
        line.width += character.width;
        if (character.IsBlank() && character.TakesRoom())
            ++line.spaces;
        line.last = ++line.next;
    }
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
        word = character.IsBlank() ? 0 : word + character.width;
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

std::int64_t VoTextLayout::GetTopSpace() const {
    const std::int64_t room = std::max<std::int64_t>(GetLength(box_.GetRows()) - height_, 0);
    if ((flags_ & kVoTextMiddle) != 0)
        return room / 2;
    return (flags_ & kVoTextBottom) != 0 ? room : 0;
}

std::int64_t VoTextLayout::GetIndent(const VoTextLine& line) const {
    const std::int64_t room = GetLength(box_.GetColumns()) - line.width;
    switch (flags_ & kVoTextJustified) {
    case kVoTextCentred:
        return (room + 1) >> 1;
    case kVoTextRight:
        return room;
    default:
        return 0;
    }
}

std::vector<VoPlacedCharacter> VoTextLayout::PlaceCharacters() const {
    // What is farther away than this is on no picture.
    const auto isNear = [](std::int64_t coordinate) { return std::abs(coordinate) < 1 << 30; };
    const bool isJustified = (flags_ & kVoTextJustified) == kVoTextJustified;

    std::vector<VoPlacedCharacter> placed;
    std::int64_t top = box_.top + GetTopSpace();
    for (const VoTextLine& line : lines_) {
        const bool isStretched = isJustified && line.isWrapped;
        Justification justification(line, isStretched ? GetLength(box_.GetColumns()) - line.width : 0);
        std::int64_t x = box_.left + GetIndent(line), y = top;
        for (int index = line.first; index < line.last; ++index) {
            const VoTextCharacter character = text_.GetCharacter(index);
            if (!character.TakesRoom())
                continue;
            if (isNear(x) && isNear(y))
                placed.push_back({index, character, {static_cast<int>(x), static_cast<int>(y)}, &line});
            x += character.width + justification.TakeFor(character);
            y += character.glyph ? character.glyph->verticalAdvance : 0;
        }
        top += line.height;
        if (top > box_.bottom)
            break;
    }
    return placed;
}

void VoDrawGlyph(VoDrawer& drawer, const VoPlacedCharacter& placed, VoColor color, VoBlendMode mode) {
    const VoGlyph* glyph = placed.character.glyph;
    if (!glyph || !glyph->image)
        return;
    const int left = placed.pen.x + glyph->xOffset;
    const int top = placed.pen.y + placed.line->ascent - placed.character.ascent + glyph->yOffset;
    drawer.DrawAlphaMask(
        {left, top, left + glyph->image->GetWidth() - 1, top + glyph->image->GetHeight() - 1}, *glyph->image,
        {}, color, mode);
}

void VoDrawText(VoDrawer& drawer, const VoFont& font, const VoRect& box, const VoString& text, unsigned flags,
                VoColor color, std::uint8_t shadow, VoBlendMode mode) {
    const VoPlainText source(text, font);
    const VoTextLayout layout(source, box, flags);
    const std::vector<VoPlacedCharacter> characters = layout.PlaceCharacters();

    const VoColor shadowColor = VoColor(color.ToARGB() ^ 0xffffff).Faded(shadow);
    if (font.GetLineHeight() > 10 && shadowColor.alpha != 0) {
        for (VoPlacedCharacter placed : characters) {
            ++placed.pen.x;
            ++placed.pen.y;
            VoDrawGlyph(drawer, placed, shadowColor, mode);
        }
    }
    if (color.alpha != 0)
        for (const VoPlacedCharacter& placed : characters)
            VoDrawGlyph(drawer, placed, color, mode);
}
