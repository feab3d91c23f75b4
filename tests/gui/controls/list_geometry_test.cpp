/*
 * Checks how a list places items in its view and which indices a selection holds, without opening
 * a window. The geometry tests build a list through one helper, scroll it, and compare rectangles,
 * visible counts and the item nearest to a point. Rectangles include their right and bottom edges,
 * so {0, 0, 99, 39} is 100 by 40 pixels. The selection test passes modifier flags to a separate
 * object and reads the result back as ascending indices.
 */
#include "gui/controls/list_geometry.h"

#include "gui/controls/list_selection.h"
#include "support/gui_test.h"

namespace {

// With an item height of 0, the list asks the callback for the heights. Tests with a positive
// height may pass an empty vector only because the callback is not needed then. The callback owns
// a copy of the heights, so the returned list doesn't depend on the caller's vector.
VoListGeometry CreateList(std::vector<int> heights, int itemHeight, int columnCount, const VoRect& area,
                          int itemCount) {
    VoListGeometry list([heights](int index) { return heights[index]; });
    list.SetItemHeight(itemHeight);
    list.SetColumnCount(columnCount);
    list.SetView(area, itemCount, false);
    return list;
}

TEST(ListGeometryTest, FillsRowsOfEqualHeightFromLeftToRight) {
    VoListGeometry list = CreateList({}, 20, 1, {3, 5, 102, 54}, 10);
    EXPECT_EQ(list.GetFullyVisibleItemCount(), 2);
    EXPECT_EQ(list.GetVisibleItemCount(), 3);
    EXPECT_EQ(list.GetItemRect(2), (VoRect{3, 45, 102, 64}));
    EXPECT_EQ(list.GetItemRect(3), VoRect());
    EXPECT_EQ(list.FindNearestItem({0, 45}), 2);
    EXPECT_EQ(list.FindNearestItem({0, 500}), 9);
    list.ScrollTo(9);
    EXPECT_EQ(list.GetFirstVisibleIndex(), 8);

    list = CreateList({}, 20, 2, {0, 0, 99, 39}, 7);
    // Seven items in two columns take four rows, and the maximum counts full rows: 4 * 2 = 8.
    EXPECT_EQ(list.GetScrollBarMaximum(), 8);
    EXPECT_EQ(list.GetItemRect(3), (VoRect{50, 20, 99, 39}));
    EXPECT_EQ(list.FindNearestItem({-10, 20}), 2);
    EXPECT_EQ(list.FindNearestItem({1000, 20}), 3);
    // The view shows two of the four rows, so it can't start later than the third row, at index 4.
    // Returning to 0 gives each index the same starting position.
    for (const int index : {4, 5, 6}) {
        list.ScrollTo(0);
        list.ScrollTo(index);
        EXPECT_EQ(list.GetFirstVisibleIndex(), 4) << index;
    }
    list.SetView({0, 0, 99, 39}, 3, false);
    EXPECT_EQ(list.GetFirstVisibleIndex(), 0) << "the remaining items fit into the view";
}

TEST(ListGeometryTest, FillsColumnsWithItemsOfDifferentHeights) {
    const std::vector<int> heights = {30, 30, 50, 20, 90, 10};
    VoListGeometry list = CreateList(heights, 0, 2, {0, 0, 199, 99}, 6);
    EXPECT_EQ(list.GetItemRect(1), (VoRect{0, 30, 99, 59}));
    EXPECT_EQ(list.GetItemRect(2), (VoRect{100, 0, 199, 49})) << "the item doesn't fit into the first column";
    EXPECT_EQ(list.GetItemRect(4), (VoRect{100, 70, 199, 159}))
        << "only the last column may show a part of an item";
    EXPECT_EQ(list.GetFullyVisibleItemCount(), 4);
    EXPECT_EQ(list.GetVisibleItemCount(), 5);

    EXPECT_EQ(list.FindNearestItem({10, 59}), 1);
    EXPECT_EQ(list.FindNearestItem({10, 70}), 2) << "the empty end of a column belongs to the next item";
    EXPECT_EQ(list.FindNearestItem({150, 69}), 3);
    EXPECT_EQ(list.FindNearestItem({150, 95}), 4);

    // Starting at item 1, the first column holds 30 + 50 + 20 = 100 pixels and the second 90 + 10
    // = 100, which is exactly the height of the view.
    list.ScrollItemIntoView(5);
    EXPECT_EQ(list.GetFullyVisibleItemCount(), 5);
    EXPECT_EQ(list.GetFirstVisibleIndex(), 1) << "the last items fill the view";
}

TEST(ListGeometryTest, SurvivesExtremeSizesAndEmptyAreas) {
    for (const int itemHeight : {0, 20, 1 << 30})
        for (const int columnCount : {-5, 0, 1, 1 << 30})
            for (const VoRect& area :
                 {VoRect{}, VoRect{0, 0, 0, 0}, VoRect{0, 0, 5, 9}, VoRect{50, 50, 9, 9}})
                for (const int count : {0, 1, 3}) {
                    // Three items of 1 << 30 pixels exceed the range of int, and the last area
                    // ends before it starts.
                    VoListGeometry list = CreateList({0, 5, 1 << 30}, itemHeight, columnCount, area, count);
                    list.ScrollItemIntoView(count - 1);
                    list.GetItemRect(0);
                    const int index = list.FindNearestItem({3, 3});
                    EXPECT_TRUE(count == 0 ? index == -1 : index >= 0 && index < count);
                    EXPECT_GE(list.GetFirstVisibleIndex(), 0);
                }
}

std::vector<int> GetSelectedIndices(const VoListSelection& selection, int count) {
    std::vector<int> selected;
    for (int index = 0; index < count; ++index)
        if (selection.IsSelected(index))
            selected.push_back(index);
    return selected;
}

TEST(ListSelectionTest, ExtendsOrTogglesTheSelectionWithModifierKeys) {
    constexpr int kCount = 12;
    VoListSelection selection;
    selection.SetItemCount(kCount);
    selection.Select(7, false, false);
    EXPECT_EQ(GetSelectedIndices(selection, kCount), (std::vector{7}));
    selection.Select(3, false, true);
    EXPECT_EQ(GetSelectedIndices(selection, kCount), (std::vector{3, 4, 5, 6, 7}));
    selection.Select(9, false, true);
    EXPECT_EQ(GetSelectedIndices(selection, kCount), (std::vector{7, 8, 9})) << "the anchor stays the same";
    selection.Select(2, true, false);
    selection.Select(8, true, false);
    // Item 2 was added and item 8 removed. The removed item still becomes the anchor.
    EXPECT_EQ(GetSelectedIndices(selection, kCount), (std::vector{2, 7, 9}));
    EXPECT_EQ(selection.GetAnchorIndex(), 8);
}

} // namespace
