#pragma once

#include "graphics/text_layout.h"

#include <optional>

/// The lines into which an edit breaks its text. There is always at least one line, which may be empty.
class VoTextLineLayout {
public:
    /// Starts a new line after each line feed and, if `maxWidth` is given, also before words that don't fit.
    void BreakIntoLines(const VoString& text, const VoFont& font, std::optional<int> maxWidth);

    int GetLineCount() const { return static_cast<int>(lines_.size()); }
    const VoTextLine& operator[](int index) const { return lines_[index]; }
    int GetMaxLineWidth() const;
    /// Returns the index of the line that contains the caret. `cursorIndex` is the number of characters
    /// before the caret. If the caret is where a long word was split, returns the line with the second part
    /// of the word.
    int FindLineOfCursor(int cursorIndex) const;

private:
    VoVector<VoTextLine> lines_{VoTextLine()};
};

/// Returns the width of the characters from `first` to `last` (exclusive) in pixels.
int VoMeasureTextWidth(const VoString& text, const VoFont& font, int first, int last);
