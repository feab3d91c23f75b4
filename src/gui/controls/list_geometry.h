#pragma once

#include "core/memory/memory_hooks.h"
#include "gui/layout/axis.h"

#include <functional>

/// Where the items of a list lie, and how it scrolls.
///
/// Items of one height fill the view row by row, from left to right, and scroll by whole rows. Items that each
/// have a height of their own fill it column by column, as in a newspaper: only the last column cuts one off.
class VoListGeometry {
public:
    /// Items without a common height are measured by `measure`, and only as far as they are looked at.
    explicit VoListGeometry(std::function<int(int index)> measure) : measure_(std::move(measure)) {}

    int GetItemHeight() const { return itemHeight_; }
    /// 0: each item has its own.
    void SetItemHeight(int height) { itemHeight_ = std::clamp(height, 0, kVoLargestExtent); }
    int GetColumnCount() const { return columnCount_; }
    void SetColumnCount(int count) { columnCount_ = std::clamp(count, 1, kMostColumns); }
    int GetColumnWidth() const { return columnWidth_; }
    void SetColumnWidth(int width) { columnWidth_ = std::clamp(width, 1, kVoLargestExtent); }

    /// The list shows so many items in that area. Either as many columns of their width fit in as can, or they
    /// share the width.
    void SetView(const VoRect& area, int itemCount, bool fitsColumns);
    const VoRect& GetArea() const { return area_; }

    /// The item in the upper left corner.
    int GetFirst() const { return first_; }
    /// Items in view, even in part.
    int GetVisibleCount() const { return visibleCount_; }
    /// Items that are shown as a whole.
    int GetPageCount() const { return pageCount_; }
    /// The end of a scroll bar that begins at 0.
    int GetLastPosition() const;

    /// Scrolls to an item, unless that would leave the end of the list empty.
    void ScrollTo(int index);
    /// Scrolls no further than is needed to show the item as a whole.
    void ScrollIntoView(int index);

    /// Answers whether to go on.
    using Visit = std::function<bool(int index, const VoRect& item)>;
    void ForEachVisible(const Visit& visit) const;
    /// Empty for an item out of view.
    VoRect GetItemRect(int index) const;
    /// The item nearest to a point; -1 when there are none.
    int GetIndexAt(VoPoint point) const;
    /// False where the items leave room.
    bool HasItemAt(VoPoint point) const;

private:
    static constexpr int kMostColumns = 1024;

    struct Fill {
        int visibleCount = 0;
        int pageCount = 0;
    };

    int GetHeight(int index) const;
    int GetColumnAt(int x) const;
    int GetRowCount() const { return std::max(area_.GetHeight(), 0) / itemHeight_; }
    int LimitIndex(std::int64_t index) const;
    int LimitFirst(int index) const;
    int WalkColumns(int first, const Visit& visit) const;
    Fill FillFrom(int first) const;
    void UpdateView();

    std::function<int(int index)> measure_;
    int itemHeight_ = 0;
    int columnCount_ = 1;
    int columnWidth_ = 10;
    VoRect area_;
    int itemCount_ = 0;

    int first_ = 0;
    int visibleCount_ = 1;
    int pageCount_ = 1;
};
