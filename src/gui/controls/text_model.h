#pragma once

#include "core/text/char_filter.h"
#include "core/text/string.h"
#include "graphics/geometry.h"

#include <limits>

/// The text of an edit, with the caret, the selection, and the rules for text that the user types.
class VoTextModel {
public:
    explicit VoTextModel(const VoString& text = {}) : text_(text) {}

    const VoString& GetText() const { return text_; }
    int GetLength() const { return text_.GetLength(); }
    /// Replaces the text and clears the selection. The caret keeps its position, or moves to the end if the
    /// new text is too short.
    void SetText(const VoString& text);
    /// Limits the length that the text can reach by typing and pasting. Truncates the current text if it is
    /// longer. `SetText` ignores the limit.
    void SetMaxLength(int length);
    void SetFilter(VoCharFilter::Interface filter) { filter_ = filter; }

    /// Returns the number of characters before the caret.
    int GetCursorIndex() const { return cursor_; }
    /// Moves the caret to the nearest valid position and keeps the selection.
    void SetCursorIndex(int index);
    /// Moves the caret. Either extends the selection to the new position or clears it.
    void MoveCursor(int index, bool extendsSelection);

    /// Returns an empty range if nothing is selected.
    VoRange GetSelection() const;
    VoString GetSelectedText() const;
    /// Selects the characters between two positions, in either order. An `end` of -1 selects nothing.
    void SelectRange(int anchor, int end);
    void SelectAll();
    /// Selects the letters and digits around a position and moves the caret there.
    void SelectWord(int index);

    // These functions insert text at the caret, in place of the selected text. `TypeCharacter` and `Paste`
    // return false if they reject the text.
    void Insert(const VoString& text);
    bool TypeCharacter(char16_t character);
    bool Paste(const VoString& text);

    /// Deletes the selection or, if nothing is selected, the character before the caret.
    void DeleteBackwards();
    /// Deletes the selection or, if nothing is selected, the character after the caret.
    void DeleteForwards();

private:
    int FindCharacterBoundary(int index) const;
    bool CanInsert(int length) const;
    /// Returns false if nothing was selected.
    bool DeleteSelection();

    VoString text_;
    int cursor_ = 0;
    int selectionAnchor_ = 0;
    int selectionEnd_ = 0; ///< the end of the selection that moves with the caret
    int maxLength_ = std::numeric_limits<int>::max();
    VoCharFilter::Interface filter_ = VoCharFilter::AllFilter;
};
