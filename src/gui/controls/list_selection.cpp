/*
 * Keeps one selection flag per list item in step with the list as items are selected, removed,
 * moved or reordered. Clicks go through `Select`, which updates the flags, the current item and
 * the anchor together. Indices must lie within the flag vector, so its size has to follow the item
 * count first.
 */
#include "gui/controls/list_selection.h"

void VoListSelection::SetAllSelected(bool isSelected) {
    std::ranges::fill(selectionFlags_, std::uint8_t{isSelected});
}

int VoListSelection::GetFirstSelected() const {
    const auto first = std::ranges::find(selectionFlags_, std::uint8_t{1});
    return first == selectionFlags_.end() ? -1 : static_cast<int>(first - selectionFlags_.begin());
}

void VoListSelection::Select(int index, bool keepsOthers, bool selectsRange) {
    const bool isNewCurrent = index != current_;
    if (isNewCurrent && !keepsOthers)
        SetAllSelected(false);
    if (selectsRange) {
        // The anchor doesn't move, so the next range starts there again. Anchor 5 and index 2
        // select items 2 to 5.
        for (int item = std::min(anchor_, index); item <= std::max(anchor_, index); ++item)
            SetSelected(item, true);
        current_ = index;
        return;
    }
    if (keepsOthers)
        SetSelected(index, !IsSelected(index));
    else if (isNewCurrent)
        SetSelected(index, true);
    if (isNewCurrent)
        SetCurrentIndex(index);
}

void VoListSelection::RemoveItem(int index) {
    selectionFlags_.erase(selectionFlags_.begin() + index);
    // Removing item 3 turns a stored 5 into 4, but a stored 3 stays and then denotes the following
    // item, if any.
    for (int* storedIndex : {&current_, &anchor_})
        if (*storedIndex > index)
            --*storedIndex;
}

void VoListSelection::MoveItem(int from, int to) {
    VoMoveElement(selectionFlags_, from, to);
}

void VoListSelection::RearrangeItems(const VoVector<int>& oldIndices) {
    VoVector<std::uint8_t> selectionFlags;
    selectionFlags.reserve(oldIndices.size());
    for (const int oldIndex : oldIndices)
        selectionFlags.push_back(oldIndex >= 0 && IsSelected(oldIndex));
    selectionFlags_ = std::move(selectionFlags);
    // With old indices {2, 0, 1}, a stored 2 becomes 0. If the item is gone, the stored index
    // keeps its value.
    for (int* storedIndex : {&current_, &anchor_}) {
        const auto newPosition = std::ranges::find(oldIndices, *storedIndex);
        if (newPosition != oldIndices.end())
            *storedIndex = static_cast<int>(newPosition - oldIndices.begin());
    }
}
