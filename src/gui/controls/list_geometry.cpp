#include "gui/controls/list_geometry.h"

void VoListGeometry::SetView(const VoRect& area, int itemCount, bool fitsColumns) {
    area_ = area;
    itemCount_ = itemCount;
    if (fitsColumns)
        SetColumnCount(area.GetWidth() / columnWidth_);
    else if (!area.IsEmpty()) // before the list is shown, it keeps the width that it was given
        SetColumnWidth(area.GetWidth() / columnCount_);
    UpdateView();
}

int VoListGeometry::GetHeight(int index) const {
    return itemHeight_ > 0 ? itemHeight_ : std::clamp(measure_(index), 1, kVoLargestExtent);
}

int VoListGeometry::LimitIndex(std::int64_t index) const {
    return static_cast<int>(std::clamp<std::int64_t>(index, 0, std::max(itemCount_ - 1, 0)));
}

int VoListGeometry::GetLastPosition() const {
    if (itemHeight_ == 0 || columnCount_ == 1)
        return std::max(itemCount_ - 1, 0);
    return (itemCount_ + columnCount_ - 1) / columnCount_ * columnCount_;
}

/// Calls `visit(index, rectangle)` for each item in view, were `first` the first one, until it answers false.
/// Answers the item where it stopped.
int VoListGeometry::WalkColumns(int first, const Visit& visit) const {
    int index = first;
    for (int column = 0; column < columnCount_; ++column) {
        const int left = area_.left + column * columnWidth_;
        for (int top = area_.top; index < itemCount_ && top - 1 <= area_.bottom; ++index) {
            const int bottom = top + GetHeight(index) - 1;
            if (bottom > area_.bottom && column < columnCount_ - 1)
                break;
            if (!visit(index, VoRect{left, top, left + columnWidth_ - 1, bottom}))
                return index;
            top = bottom + 1;
        }
    }
    return index;
}

VoListGeometry::Fill VoListGeometry::FillFrom(int first) const {
    Fill fill;
    WalkColumns(first, [&](int, const VoRect& item) {
        ++fill.visibleCount;
        if (item.bottom <= area_.bottom)
            ++fill.pageCount;
        return true;
    });
    return fill;
}

/// Counts what is in view. The view never begins so late that the end of the list leaves it empty.
void VoListGeometry::UpdateView() {
    if (itemCount_ == 0) {
        first_ = visibleCount_ = pageCount_ = 0;
        return;
    }
    if (itemHeight_ > 0) {
        pageCount_ = columnCount_ * GetRowCount();
        const bool cutsRow = area_.GetHeight() % itemHeight_ != 0;
        visibleCount_ = pageCount_ + (cutsRow ? columnCount_ : 0);
        first_ = LimitFirst(first_);
        return;
    }
    Fill fill = FillFrom(first_);
    const auto isFull = [&](const Fill& f) { return f.visibleCount > f.pageCount; };
    if (first_ + fill.visibleCount >= itemCount_)
        for (int earlier = std::min(first_, itemCount_) - 1; earlier >= 0; --earlier) {
            const Fill more = FillFrom(earlier);
            if (isFull(more))
                break;
            first_ = earlier;
            fill = more;
        }
    first_ = LimitIndex(first_);
    pageCount_ = std::max(fill.pageCount, 1);
    visibleCount_ = std::max(fill.visibleCount, pageCount_);
}

/// Where the view begins if an item is to be the first one: with a whole row, and not after the last page.
int VoListGeometry::LimitFirst(int index) const {
    if (itemHeight_ == 0 || columnCount_ == 1)
        return LimitIndex(std::min(index, itemCount_ - pageCount_));
    const auto getRowStart = [this](int item) { return item / columnCount_ * columnCount_; };
    const int last = columnCount_ + itemCount_ - pageCount_;
    return LimitIndex(getRowStart(index) > last ? getRowStart(last) : getRowStart(index));
}

void VoListGeometry::ScrollTo(int index) {
    const int first = LimitFirst(index);
    if (first == first_)
        return;
    first_ = first;
    UpdateView();
}

void VoListGeometry::ScrollIntoView(int index) {
    index = LimitIndex(index);
    if (pageCount_ == 0 || index < first_)
        return ScrollTo(index);
    if (index < first_ + pageCount_)
        return;
    ScrollTo(index - pageCount_ + 1);
    // The row may begin earlier, and higher items may take the place that was counted on.
    for (int before = -1; index >= first_ + pageCount_ && first_ > before;) {
        before = first_;
        ScrollTo(first_ + (itemHeight_ > 0 ? columnCount_ : 1));
    }
}

void VoListGeometry::ForEachVisible(const Visit& visit) const {
    if (itemHeight_ == 0) {
        WalkColumns(first_, visit);
        return;
    }
    const int end = GetRowCount() > 0 ? std::min(first_ + visibleCount_, itemCount_) : first_;
    for (int index = first_, place = 0; index < end; ++index, ++place) {
        const VoPoint corner = {area_.left + place % columnCount_ * columnWidth_,
                                area_.top + place / columnCount_ * itemHeight_};
        if (!visit(index, VoRectAt(corner, {columnWidth_, itemHeight_})))
            return;
    }
}

VoRect VoListGeometry::GetItemRect(int index) const {
    VoRect found;
    ForEachVisible([&](int item, const VoRect& rectangle) {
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
    const VoRect nearest = GetItemRect(GetIndexAt(point));
    return nearest.top <= point.y && point.y <= nearest.bottom &&
           GetColumnAt(nearest.left) == GetColumnAt(point.x);
}

int VoListGeometry::GetIndexAt(VoPoint point) const {
    if (itemCount_ == 0)
        return -1;
    const int column = GetColumnAt(point.x);
    const int above = area_.top - point.y, below = point.y - area_.bottom;
    if (itemHeight_ > 0)
        return LimitIndex(first_ + column - std::int64_t{above / itemHeight_} * columnCount_);
    if (above > 0)
        return LimitIndex(first_ - above / GetHeight(first_));
    if (below > 0)
        return LimitIndex(first_ + visibleCount_ + below / GetHeight(first_));
    const int left = area_.left + column * columnWidth_;
    return LimitIndex(WalkColumns(first_, [&](int, const VoRect& item) {
        return item.left < left || (item.left == left && item.bottom < point.y);
    }));
}
