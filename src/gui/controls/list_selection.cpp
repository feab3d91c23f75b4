#include "gui/controls/list_selection.h"

void VoListSelection::SetAllMarked(bool isMarked) {
    std::ranges::fill(marks_, std::uint8_t{isMarked});
}

int VoListSelection::GetFirstMarked() const {
    const auto first = std::ranges::find(marks_, std::uint8_t{1});
    return first == marks_.end() ? -1 : static_cast<int>(first - marks_.begin());
}

void VoListSelection::Choose(int index, bool adds, bool selectsRange) {
    const bool isOther = index != current_;
    if (isOther && !adds)
        SetAllMarked(false);
    if (selectsRange) {
        for (int item = std::min(anchor_, index); item <= std::max(anchor_, index); ++item)
            SetMarked(item, true);
        current_ = index;
        return;
    }
    if (adds)
        SetMarked(index, !IsMarked(index));
    else if (isOther)
        SetMarked(index, true);
    if (isOther)
        SetCurrent(index);
}

void VoListSelection::Remove(int index) {
    marks_.erase(marks_.begin() + index);
    for (int* item : {&current_, &anchor_})
        if (*item > index)
            --*item;
}

void VoListSelection::Move(int from, int to) {
    VoMoveElement(marks_, from, to);
}

void VoListSelection::Rearrange(const VoVector<int>& origins) {
    VoVector<std::uint8_t> marks;
    marks.reserve(origins.size());
    for (const int origin : origins)
        marks.push_back(origin >= 0 && IsMarked(origin));
    marks_ = std::move(marks);
    for (int* item : {&current_, &anchor_}) {
        const auto place = std::ranges::find(origins, *item);
        if (place != origins.end())
            *item = static_cast<int>(place - origins.begin());
    }
}
