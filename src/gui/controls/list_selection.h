#pragma once

#include "core/memory/memory_hooks.h"

#include <algorithm>
#include <cstdint>

/// The selection of a list. The current item is the item that the keyboard acts on. In a list with single
/// selection, the current item is also the selected item. In a list with multiple selection, each item has a
/// flag that says whether it is selected.
class VoListSelection {
public:
    int GetCurrentIndex() const { return current_; }
    /// Returns the index of the item at which a range starts when the user selects several items with Shift.
    int GetAnchorIndex() const { return anchor_; }
    void SetCurrentIndex(int index) { current_ = anchor_ = index; }
    /// Sets the current item after items were added or removed. Keeps the anchor if its index is still valid.
    void AdjustCurrentIndex(int index, int itemCount) {
        current_ = index;
        anchor_ = std::clamp(anchor_, 0, std::max(itemCount - 1, 0));
    }

    bool IsSelected(int index) const { return selectionFlags_[index] != 0; }
    bool IsOnlySelected(int index) const {
        return IsSelected(index) && std::ranges::count(selectionFlags_, 1) == 1;
    }
    void SetSelected(int index, bool isSelected) { selectionFlags_[index] = isSelected; }
    void SetAllSelected(bool isSelected);
    /// Returns the index of the first selected item, or -1.
    int GetFirstSelected() const;

    /// Selects an item in a list with multiple selection, as a click does. `keepsOthers` (Ctrl) toggles the
    /// item and keeps the other selected items. `selectsRange` (Shift) selects all items from the anchor to
    /// this item.
    void Select(int index, bool keepsOthers, bool selectsRange);

    // These functions must be called when items are added, removed or moved. Each item keeps its selection
    // state.
    void SetItemCount(int count) { selectionFlags_.resize(static_cast<std::size_t>(count)); }
    void RemoveItem(int index);
    void MoveItem(int from, int to);
    /// `oldIndices` contains the previous index of each item, or -1 for a new item.
    void RearrangeItems(const VoVector<int>& oldIndices);

private:
    int current_ = 0;
    int anchor_ = 0;
    VoVector<std::uint8_t> selectionFlags_;
};

/// Moves an element of a vector to another position and shifts the elements between the two positions.
template <class Vector>
void VoMoveElement(Vector& elements, int from, int to) {
    const auto begin = elements.begin();
    if (from < to)
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    else
        std::rotate(begin + to, begin + from, begin + from + 1);
}
