#pragma once

#include "core/memory/memory_hooks.h"
#include "gui/layout/axis.h"

#include <functional>

/// Computes the positions of the items in a list, and scrolls the list.
///
/// Items with a common height are arranged in rows, from left to right, and scroll by whole rows. Items with
/// individual heights are arranged in columns, from top to bottom. In this case only the last column can
/// contain a partly visible item.
class VoListGeometry {
public:
    /// `measureHeight` returns the height of an item. It is only called if the items have individual heights,
    /// and only for items in or near the visible area.
    explicit VoListGeometry(std::function<int(int index)> measureHeight)
        : measureHeight_(std::move(measureHeight)) {}

    int GetItemHeight() const { return itemHeight_; }
    /// With a height of 0, the items have individual heights.
    void SetItemHeight(int height) { itemHeight_ = std::clamp(height, 0, kVoMaxExtent); }
    int GetColumnCount() const { return columnCount_; }
    void SetColumnCount(int count) { columnCount_ = std::clamp(count, 1, kMaxColumnCount); }
    int GetColumnWidth() const { return columnWidth_; }
    void SetColumnWidth(int width) { columnWidth_ = std::clamp(width, 1, kVoMaxExtent); }

    /// Sets the area of the list and the number of its items. If `computesColumnCount` is true, there are as
    /// many columns as fit into the area. Otherwise the columns get equal parts of the width of the area.
    void SetView(const VoRect& area, int itemCount, bool computesColumnCount);
    const VoRect& GetArea() const { return area_; }

    int GetFirstVisibleIndex() const { return firstVisibleIndex_; }
    /// Returns the number of visible items, including those that are only partly visible. If the items have a
    /// common height, this function and `GetFullyVisibleItemCount` return how many items fit into the area,
    /// even if the list has fewer items. Both functions return 0 if the list is empty.
    int GetVisibleItemCount() const { return visibleCount_; }
    int GetFullyVisibleItemCount() const { return fullyVisibleCount_; }
    /// Returns the maximum of the list's scroll bar. The minimum is 0.
    int GetScrollBarMaximum() const;

    /// Scrolls the item to the top, or as far up as possible if it is near the end of the list.
    void ScrollTo(int index);
    /// Scrolls only as far as necessary to show the whole item.
    void ScrollItemIntoView(int index);

    /// A function that is called for each item until it returns false.
    using Visitor = std::function<bool(int index, const VoRect& item)>;
    void ForEachVisibleItem(const Visitor& visitor) const;
    /// Returns an empty rectangle if the item isn't visible.
    VoRect GetItemRect(int index) const;
    /// Returns -1 if the list is empty.
    int FindNearestItem(VoPoint point) const;
    /// Returns false if the point is in empty space beside or below the items.
    bool HasItemAt(VoPoint point) const;

private:
    static constexpr int kMaxColumnCount = 1024;

    struct VisibleCounts {
        int visibleCount = 0;
        int fullyVisibleCount = 0;
    };

    int MeasureItemHeight(int index) const;
    int GetColumnAt(int x) const;
    int GetFittingRowCount() const { return std::max(area_.GetHeight(), 0) / itemHeight_; }
    int ClampIndex(std::int64_t index) const;
    int ClampFirstVisibleIndex(int index) const;
    int VisitItemsByColumn(int firstIndex, const Visitor& visitor) const;
    VisibleCounts CountVisibleItems(int firstIndex) const;
    void UpdateVisibleItems();

    std::function<int(int index)> measureHeight_;
    int itemHeight_ = 0;
    int columnCount_ = 1;
    int columnWidth_ = 10;
    VoRect area_;
    int itemCount_ = 0;

    int firstVisibleIndex_ = 0;
    int visibleCount_ = 1;
    int fullyVisibleCount_ = 1;
};
