#pragma once

#include "core/memory/memory_hooks.h"

#include <algorithm>
#include <cstdint>

/// Which items of a list are selected. The current one is what keys work on; in a list that selects one item at
/// a time it is the selection. Lists of several choices mark items as well.
class VoListSelection {
public:
    int GetCurrent() const { return current_; }
    /// Ranges begin there.
    int GetAnchor() const { return anchor_; }
    void SetCurrent(int index) { current_ = anchor_ = index; }
    /// The items have become others: what was current may lie elsewhere, or nowhere.
    void KeepCurrent(int index, int count) {
        current_ = index;
        anchor_ = std::clamp(anchor_, 0, std::max(count - 1, 0));
    }

    bool IsMarked(int index) const { return marks_[index] != 0; }
    bool IsOnlyMarked(int index) const { return IsMarked(index) && std::ranges::count(marks_, 1) == 1; }
    void SetMarked(int index, bool isMarked) { marks_[index] = isMarked; }
    void SetAllMarked(bool isMarked);
    /// -1 when there is none.
    int GetFirstMarked() const;

    /// Choosing an item of several by hand: `adds` to what was selected before or, by another time, takes
    /// away again; or selects the range from the anchor.
    void Choose(int index, bool adds, bool selectsRange);

    // The items change, and their marks stay with them.
    void SetCount(int count) { marks_.resize(static_cast<std::size_t>(count)); }
    void Remove(int index);
    void Move(int from, int to);
    /// `origins` tells for each item its old place, or -1 for a new one.
    void Rearrange(const VoVector<int>& origins);

private:
    int current_ = 0;
    int anchor_ = 0;
    VoVector<std::uint8_t> marks_;
};

/// Takes an element of a vector to another place. Those between make room.
template <class Vector>
void VoMoveElement(Vector& elements, int from, int to) {
    const auto begin = elements.begin();
    if (from < to)
        std::rotate(begin + from, begin + from + 1, begin + to + 1);
    else
        std::rotate(begin + to, begin + from, begin + from + 1);
}
