#include "gui/controls/list_geometry.h"

void VoListGeometry::SetView(const VoRect& area, int itemCount, bool computesColumnCount) {
    area_ = area;
    itemCount_ = itemCount;
    if (computesColumnCount)
        SetColumnCount(area.GetWidth() / columnWidth_);
    else if (!area.IsEmpty()) // until the list has a size, the column width stays the same
        SetColumnWidth(area.GetWidth() / columnCount_);
    UpdateVisibleItems();
}

int VoListGeometry::MeasureItemHeight(int index) const {
    return itemHeight_ > 0 ? itemHeight_ : std::clamp(measureHeight_(index), 1, kVoMaxExtent);
}

int VoListGeometry::ClampIndex(std::int64_t index) const {
    return static_cast<int>(std::clamp<std::int64_t>(index, 0, std::max(itemCount_ - 1, 0)));
}

int VoListGeometry::GetScrollBarMaximum() const {
    if (itemHeight_ == 0 || columnCount_ == 1)
        return std::max(itemCount_ - 1, 0);
    return (itemCount_ + columnCount_ - 1) / columnCount_ * columnCount_;
}

/// Calls `visitor` for each item that would be visible if the list were scrolled to `firstIndex`. Stops when
/// `visitor` returns false. Returns the index of the item at which it stopped, or the index after the last
/// visible item. In the last column, an item that starts directly below the area also counts as visible.
int VoListGeometry::VisitItemsByColumn(int firstIndex, const Visitor& visitor) const {
    int index = firstIndex;
    for (int column = 0; column < columnCount_; ++column) {
        const int left = area_.left + column * columnWidth_;
        for (int top = area_.top; index < itemCount_ && top - 1 <= area_.bottom; ++index) {
            const int bottom = top + MeasureItemHeight(index) - 1;
            if (bottom > area_.bottom && column < columnCount_ - 1)
                break;
            if (!visitor(index, VoRect{left, top, left + columnWidth_ - 1, bottom}))
                return index;
            top = bottom + 1;
        }
    }
    return index;
}

VoListGeometry::VisibleCounts VoListGeometry::CountVisibleItems(int firstIndex) const {
    VisibleCounts counts;
    VisitItemsByColumn(firstIndex, [&](int, const VoRect& item) {
        ++counts.visibleCount;
        if (item.bottom <= area_.bottom)
            ++counts.fullyVisibleCount;
        return true;
    });
    return counts;
}

/// Counts the visible items. Scrolls back if there is empty space after the last item.
void VoListGeometry::UpdateVisibleItems() {
    if (itemCount_ == 0) {
        firstVisibleIndex_ = visibleCount_ = fullyVisibleCount_ = 0;
        return;
    }
    if (itemHeight_ > 0) {
        fullyVisibleCount_ = columnCount_ * GetFittingRowCount();
        const bool cutsRow = area_.GetHeight() % itemHeight_ != 0;
        visibleCount_ = fullyVisibleCount_ + (cutsRow ? columnCount_ : 0);
        firstVisibleIndex_ = ClampFirstVisibleIndex(firstVisibleIndex_);
        return;
    }
    VisibleCounts counts = CountVisibleItems(firstVisibleIndex_);
    const auto isViewFull = [&](const VisibleCounts& candidate) {
        return candidate.visibleCount > candidate.fullyVisibleCount;
    };
    if (firstVisibleIndex_ + counts.visibleCount >= itemCount_)
        for (int earlierIndex = std::min(firstVisibleIndex_, itemCount_) - 1; earlierIndex >= 0;
             --earlierIndex) {
            const VisibleCounts earlierCounts = CountVisibleItems(earlierIndex);
            if (isViewFull(earlierCounts))
                break;
            firstVisibleIndex_ = earlierIndex;
            counts = earlierCounts;
        }
    firstVisibleIndex_ = ClampIndex(firstVisibleIndex_);
    fullyVisibleCount_ = std::max(counts.fullyVisibleCount, 1);
    visibleCount_ = std::max(counts.visibleCount, fullyVisibleCount_);
}

/// Returns the index of the first visible item after scrolling to `index`. This is always the first item of a
/// row. If a list with several columns is scrolled to its end, the lowest visible row may be empty.
int VoListGeometry::ClampFirstVisibleIndex(int index) const {
    if (itemHeight_ == 0 || columnCount_ == 1)
        return ClampIndex(std::min(index, itemCount_ - fullyVisibleCount_));
    const auto getRowStart = [this](int item) { return item / columnCount_ * columnCount_; };
    const int maxFirstIndex = columnCount_ + itemCount_ - fullyVisibleCount_;
    return ClampIndex(getRowStart(index) > maxFirstIndex ? getRowStart(maxFirstIndex) : getRowStart(index));
}

void VoListGeometry::ScrollTo(int index) {
    const int firstIndex = ClampFirstVisibleIndex(index);
    if (firstIndex == firstVisibleIndex_)
        return;
    firstVisibleIndex_ = firstIndex;
    UpdateVisibleItems();
}

void VoListGeometry::ScrollItemIntoView(int index) {
    index = ClampIndex(index);
    if (fullyVisibleCount_ == 0 || index < firstVisibleIndex_)
        return ScrollTo(index);
    if (index < firstVisibleIndex_ + fullyVisibleCount_)
        return;
    ScrollTo(index - fullyVisibleCount_ + 1);
    // The item may still be hidden, because the list scrolls by whole rows, or because fewer items fit into
    // the area than before. In this case, scroll further.
    for (int oldFirstIndex = -1;
         index >= firstVisibleIndex_ + fullyVisibleCount_ && firstVisibleIndex_ > oldFirstIndex;) {
        oldFirstIndex = firstVisibleIndex_;
        ScrollTo(firstVisibleIndex_ + (itemHeight_ > 0 ? columnCount_ : 1));
    }
}

void VoListGeometry::ForEachVisibleItem(const Visitor& visitor) const {
    if (itemHeight_ == 0) {
        VisitItemsByColumn(firstVisibleIndex_, visitor);
        return;
    }
    const int end = GetFittingRowCount() > 0 ? std::min(firstVisibleIndex_ + visibleCount_, itemCount_)
                                             : firstVisibleIndex_;
    for (int index = firstVisibleIndex_, cell = 0; index < end; ++index, ++cell) {
        const VoPoint topLeft = {area_.left + cell % columnCount_ * columnWidth_,
                                 area_.top + cell / columnCount_ * itemHeight_};
        if (!visitor(index, VoMakeRectAt(topLeft, {columnWidth_, itemHeight_})))
            return;
    }
}

VoRect VoListGeometry::GetItemRect(int index) const {
    VoRect found;
    ForEachVisibleItem([&](int item, const VoRect& rectangle) {
        if (item == index)
            found = rectangle;
        return item != index;
    });
    return found;
}

int VoListGeometry::GetColumnAt(int x) const {
    return std::clamp((x - area_.left) / columnWidth_, 0, columnCount_ - 1);
}

bool VoListGeometry::HasItemAt(VoPoint point) const {
    const VoRect nearest = GetItemRect(FindNearestItem(point));
    return nearest.top <= point.y && point.y <= nearest.bottom &&
           GetColumnAt(nearest.left) == GetColumnAt(point.x);
}

int VoListGeometry::FindNearestItem(VoPoint point) const {
    if (itemCount_ == 0)
        return -1;
    const int column = GetColumnAt(point.x);
    const int distanceAbove = area_.top - point.y, distanceBelow = point.y - area_.bottom;
    if (itemHeight_ > 0)
        return ClampIndex(firstVisibleIndex_ + column -
                          std::int64_t{distanceAbove / itemHeight_} * columnCount_);
    if (distanceAbove > 0)
        return ClampIndex(firstVisibleIndex_ - distanceAbove / MeasureItemHeight(firstVisibleIndex_));
    if (distanceBelow > 0)
        return ClampIndex(firstVisibleIndex_ + visibleCount_ +
                          distanceBelow / MeasureItemHeight(firstVisibleIndex_));
    const int left = area_.left + column * columnWidth_;
    return ClampIndex(VisitItemsByColumn(firstVisibleIndex_, [&](int, const VoRect& item) {
        return item.left < left || (item.left == left && item.bottom < point.y);
    }));
}
