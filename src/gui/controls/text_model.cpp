#include "gui/controls/text_model.h"

#include "core/text/utf8.h"

void VoTextModel::SetText(const VoString& text) {
    text_ = text;
    MoveCursor(cursor_, false);
}

void VoTextModel::SetMaxLength(int length) {
    maxLength_ = std::max(length, 0);
    if (GetLength() > maxLength_)
        SetText(text_.Substring(0, maxLength_));
}

// Selection

/// Returns the valid caret position nearest to `index`. The caret can't be between the two surrogates of a
/// character, so it moves past the whole character.
int VoTextModel::FindCharacterBoundary(int index) const {
    const int boundary = std::clamp(index, 0, GetLength());
    return !text_.IsInsideSurrogatePair(boundary) ? boundary
           : boundary < cursor_                   ? boundary - 1
                                                  : boundary + 1;
}

void VoTextModel::SetCursorIndex(int index) {
    cursor_ = FindCharacterBoundary(index);
    if (selectionAnchor_ == selectionEnd_)
        selectionAnchor_ = selectionEnd_ = cursor_;
}

void VoTextModel::MoveCursor(int index, bool extendsSelection) {
    cursor_ = selectionEnd_ = FindCharacterBoundary(index);
    if (!extendsSelection)
        selectionAnchor_ = cursor_;
}

VoRange VoTextModel::GetSelection() const {
    if (selectionEnd_ == selectionAnchor_ || text_.IsEmpty())
        return {};
    const auto [first, end] = std::minmax(selectionAnchor_, selectionEnd_);
    return {std::min(first, GetLength() - 1), std::min(end, GetLength()) - 1};
}

VoString VoTextModel::GetSelectedText() const {
    const VoRange selection = GetSelection();
    return text_.Substring(selection.first, selection.last - selection.first + 1);
}

void VoTextModel::SelectRange(int anchor, int end) {
    selectionAnchor_ = end < 0 ? cursor_ : std::max(anchor, 0);
    selectionEnd_ = end < 0 ? cursor_ : end;
}

void VoTextModel::SelectAll() {
    SelectRange(0, GetLength());
    SetCursorIndex(GetLength());
}

void VoTextModel::SelectWord(int index) {
    const auto isInWord = [this](int position) {
        const char16_t unit = VoToLower(text_[position]);
        return (unit >= u'a' && unit <= u'z') || (unit >= u'0' && unit <= u'9');
    };
    SetCursorIndex(index);
    int first = cursor_, end = cursor_;
    while (first > 0 && isInWord(first - 1))
        --first;
    while (end < GetLength() && isInWord(end))
        ++end;
    SelectRange(first, end);
}

// Changes

bool VoTextModel::DeleteSelection() {
    const VoRange selection = GetSelection();
    if (selection.IsEmpty())
        return false;
    text_.Remove(selection.first, selection.last - selection.first + 1);
    MoveCursor(selection.first, false);
    return true;
}

void VoTextModel::Insert(const VoString& text) {
    DeleteSelection();
    text_.Insert(cursor_, text);
    MoveCursor(cursor_ + text.GetLength(), false);
}

/// Returns whether `length` more UTF-16 code units fit into the text. The selection doesn't count, because
/// the new text replaces it.
bool VoTextModel::CanInsert(int length) const {
    const VoRange selection = GetSelection();
    return std::int64_t{GetLength()} - (selection.last - selection.first + 1) + length <= maxLength_;
}

bool VoTextModel::TypeCharacter(char16_t character) {
    if (character == u',' && filter_ == VoCharFilter::FloatFilter)
        character = u'.'; // many keyboards have a comma in place of the decimal point
    // The two surrogates of a character arrive in separate events. If the first surrogate was rejected for
    // lack of space, reject the second, too.
    const bool isUnpairedSurrogate =
        VoIsLowSurrogate(character) && (cursor_ == 0 || !VoIsHighSurrogate(text_[cursor_ - 1]));
    if (!CanInsert(VoIsHighSurrogate(character) ? 2 : 1) || isUnpairedSurrogate || character < u' ' ||
        !filter_(character))
        return false;
    Insert(VoString::FromChar(character));
    return true;
}

bool VoTextModel::Paste(const VoString& text) {
    if (!CanInsert(text.GetLength()))
        return false;
    VoString pasted = text;
    if (filter_ == VoCharFilter::FloatFilter && text.Find(u'.') < 0)
        // If the text contains no point, a comma is the decimal separator. Otherwise commas separate
        // thousands.
        pasted.ReplaceChar(u',', ".");
    Insert(pasted);
    return true;
}

void VoTextModel::DeleteBackwards() {
    if (DeleteSelection())
        return;
    const int end = cursor_;
    MoveCursor(end - 1, false);
    text_.Remove(cursor_, end - cursor_);
}

void VoTextModel::DeleteForwards() {
    if (DeleteSelection())
        return;
    const int first = cursor_;
    MoveCursor(first + 1, false);
    text_.Remove(first, cursor_ - first);
    MoveCursor(first, false);
}
