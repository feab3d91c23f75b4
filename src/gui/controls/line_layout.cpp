/*
 * Breaks text into consecutive lines, each starting where the one before it ends, and finds the
 * widest line and the line of a cursor.
 */
#include "gui/controls/line_layout.h"

#include <limits>

void VoLineLayout::Break(const VoString& text, const VoFont& font, std::optional<int> width) {
    const VoPlainText source(text, font);
    lines_.clear();
    // Starts as true so that an empty text still gets one line. The text ab with a line feed
    // yields two, the second of them empty.
    bool endsWithFeed = true;
    for (int next = 0; next < text.GetLength(); next = lines_.back().next) {
        VoTextLine line = VoBreakLine(source, next, width.value_or(std::numeric_limits<int>::max()));
        // Without this step the loop would not advance. A character of two units is taken whole.
        if (line.next == line.first) { // a character that is wider than the edit
            line.next += text.IsWithinCharacter(next + 1) ? 2 : 1;
            line.last = line.next;
        }
        endsWithFeed = text[line.next - 1] == u'\n';
        // A blank that ends a line is only left out when another line follows.
        if (line.next == text.GetLength() && !endsWithFeed)
            line.last = line.next;
        lines_.push_back(line);
    }
    if (endsWithFeed)
        lines_.push_back({.first = text.GetLength(), .last = text.GetLength(), .next = text.GetLength()});
}

int VoLineLayout::GetWidth() const {
    return std::ranges::max_element(lines_, {}, &VoTextLine::width)->width;
}

int VoLineLayout::FindLine(int cursor) const {
    const auto next = std::ranges::upper_bound(lines_, cursor, {}, &VoTextLine::first);
    // For lines starting at 0, 5 and 9, cursor 5 gives index 1.
    return std::max(static_cast<int>(next - lines_.begin()) - 1, 0);
}

int VoMeasureCharacters(const VoString& text, const VoFont& font, int first, int last) {
    const VoPlainText source(text, font);
    int width = 0;
    for (int index = first; index < last; ++index)
        width += source.GetCharacter(index).width;
    return width;
}
