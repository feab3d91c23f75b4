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

/// The nearest place between characters, in the direction in which the caret moves.
int VoTextModel::FindPlace(int index) const {
    const int place = std::clamp(index, 0, GetLength());
    return !text_.IsWithinCharacter(place) ? place : place < cursor_ ? place - 1 : place + 1;
}

void VoTextModel::SetCursor(int index) {
    cursor_ = FindPlace(index);
    if (selectionAnchor_ == selectionEnd_)
        selectionAnchor_ = selectionEnd_ = cursor_;
}

void VoTextModel::MoveCursor(int index, bool isSelecting) {
    cursor_ = selectionEnd_ = FindPlace(index);
    if (!isSelecting)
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

void VoTextModel::Select(int anchor, int end) {
    selectionAnchor_ = end < 0 ? cursor_ : std::max(anchor, 0);
    selectionEnd_ = end < 0 ? cursor_ : end;
}

void VoTextModel::SelectAll() {
    Select(0, GetLength());
    SetCursor(GetLength());
}

void VoTextModel::SelectWord(int index) {
    const auto isInWord = [this](int place) {
        const char16_t unit = VoToLower(text_[place]);
        return (unit >= u'a' && unit <= u'z') || (unit >= u'0' && unit <= u'9');
    };
    SetCursor(index);
    int first = cursor_, end = cursor_;
    while (first > 0 && isInWord(first - 1))
        --first;
    while (end < GetLength() && isInWord(end))
        ++end;
    Select(first, end);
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

/// The selection makes room.
bool VoTextModel::HasRoomFor(int length) const {
    const VoRange selection = GetSelection();
    return std::int64_t{GetLength()} - (selection.last - selection.first + 1) + length <= maxLength_;
}

bool VoTextModel::Type(char16_t character) {
    if (character == u',' && filter_ == VoCharFilter::FloatFilter)
        character = u'.'; // on half of all keyboards the decimal point
    // A second half comes alone when there was no room for both.
    const bool isHalf =
        VoIsLowSurrogate(character) && (cursor_ == 0 || !VoIsHighSurrogate(text_[cursor_ - 1]));
    if (!HasRoomFor(VoIsHighSurrogate(character) ? 2 : 1) || isHalf || character < u' ' ||
        !filter_(character))
        return false;
    Insert(VoString::FromChar(character));
    return true;
}

bool VoTextModel::Paste(const VoString& text) {
    if (!HasRoomFor(text.GetLength()))
        return false;
    VoString pasted = text;
    if (filter_ == VoCharFilter::FloatFilter && text.Find(u'.') < 0)
        pasted.ReplaceChar(u',', "."); // as typed; else it marks thousands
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
