#pragma once

#include "core/text/char_filter.h"
#include "core/text/string.h"
#include "graphics/geometry.h"

#include <limits>

/// A text that somebody edits: where the caret stands, what is selected, and what may be typed.
class VoTextModel {
public:
    explicit VoTextModel(const VoString& text = {}) : text_(text) {}

    const VoString& GetText() const { return text_; }
    int GetLength() const { return text_.GetLength(); }
    /// The caret stays where it was, or at the end of a shorter text. Nothing is selected then.
    void SetText(const VoString& text);
    /// A longer text is cut. Later ones may be longer: only typing and pasting heed the limit.
    void SetMaxLength(int length);
    void SetFilter(VoCharFilter::Interface filter) { filter_ = filter; }

    /// Characters before the caret.
    int GetCursor() const { return cursor_; }
    /// To the nearest place that there is. What is selected stays so.
    void SetCursor(int index);
    /// Selects what the caret passes, or lets the selection go.
    void MoveCursor(int index, bool isSelecting);

    /// The selected characters; empty when there are none.
    VoRange GetSelection() const;
    VoString GetSelectedText() const;
    /// From one place between characters to another, whichever comes first. An end of -1 selects nothing.
    void Select(int anchor, int end);
    void SelectAll();
    /// Letters and digits around a place, where the caret goes.
    void SelectWord(int index);

    // Each replaces the selection. The last two answer whether that was allowed.
    void Insert(const VoString& text);
    bool Type(char16_t character);
    bool Paste(const VoString& text);

    /// Removes the selection, or the character before the caret.
    void DeleteBackwards();
    /// Removes the selection, or the character behind the caret.
    void DeleteForwards();

private:
    int FindPlace(int index) const;
    bool HasRoomFor(int length) const;
    /// False when nothing was selected.
    bool DeleteSelection();

    VoString text_;
    int cursor_ = 0;
    int selectionAnchor_ = 0;
    int selectionEnd_ = 0; ///< moves with the caret
    int maxLength_ = std::numeric_limits<int>::max();
    VoCharFilter::Interface filter_ = VoCharFilter::AllFilter;
};
