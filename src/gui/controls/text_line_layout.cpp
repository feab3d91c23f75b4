#include "gui/controls/text_line_layout.h"

#include <limits>

void VoTextLineLayout::BreakIntoLines(const VoString& text, const VoFont& font, std::optional<int> maxWidth) {
    const VoPlainTextSource source(text, font);
    lines_.clear();
    bool endsWithLineFeed = true;
    for (int next = 0; next < text.GetLength(); next = lines_.back().nextStart) {
        VoTextLine line = VoBreakLine(source, next, maxWidth.value_or(std::numeric_limits<int>::max()));
        if (line.nextStart == line.first) { // the first character is wider than the edit
            line.nextStart += text.IsInsideSurrogatePair(next + 1) ? 2 : 1;
            line.end = line.nextStart;
        }
        endsWithLineFeed = text[line.nextStart - 1] == u'\n';
        // `VoBreakLine` excludes the space at which it wraps a line. Keep such a space at the end of the
        // text, because the caret may be after it.
        if (line.nextStart == text.GetLength() && !endsWithLineFeed)
            line.end = line.nextStart;
        lines_.push_back(line);
    }
    if (endsWithLineFeed)
        lines_.push_back({.first = text.GetLength(), .end = text.GetLength(), .nextStart = text.GetLength()});
}

int VoTextLineLayout::GetMaxLineWidth() const {
    return std::ranges::max_element(lines_, {}, &VoTextLine::width)->width;
}

int VoTextLineLayout::FindLineOfCursor(int cursorIndex) const {
    const auto next = std::ranges::upper_bound(lines_, cursorIndex, {}, &VoTextLine::first);
    return std::max(static_cast<int>(next - lines_.begin()) - 1, 0);
}

int VoMeasureTextWidth(const VoString& text, const VoFont& font, int first, int last) {
    const VoPlainTextSource source(text, font);
    int width = 0;
    for (int index = first; index < last; ++index)
        width += source.GetCharacter(index).width;
    return width;
}
