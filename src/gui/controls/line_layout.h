#pragma once

#include "graphics/text_layout.h"

#include <optional>

/// The lines in which an edit shows its text. There is always one, if only an empty one.
class VoLineLayout {
public:
    /// Lines end at line feeds and, with a width, also before words that don't fit into it.
    void Break(const VoString& text, const VoFont& font, std::optional<int> width);

    int GetCount() const { return static_cast<int>(lines_.size()); }
    const VoTextLine& operator[](int index) const { return lines_[index]; }
    /// Of the widest line.
    int GetWidth() const;
    /// The line in which a caret stands that has this many characters before it. Between two parts of a word that
    /// is wrapped, that is the second.
    int FindLine(int cursor) const;

private:
    VoVector<VoTextLine> lines_{VoTextLine()};
};

/// The width that characters take when they are drawn, from `first` up to `last`, which is no longer one of
/// them.
int VoMeasureCharacters(const VoString& text, const VoFont& font, int first, int last);
