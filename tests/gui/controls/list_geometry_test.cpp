#include "gui/controls/list_geometry.h"

#include "gui/controls/list_selection.h"
#include "support/gui_test.h"

namespace {

VoListGeometry MakeList(std::vector<int> heights, int itemHeight, int columnCount, const VoRect& area,
                        int itemCount) {
    VoListGeometry list([heights](int index) { return heights[index]; });
    list.SetItemHeight(itemHeight);
    list.SetColumnCount(columnCount);
    list.SetView(area, itemCount, false);
    return list;
}

TEST(ListGeometryTest, FillsRowsOfOneHeightFromLeftToRight) {
    VoListGeometry list = MakeList({}, 20, 1, {3, 5, 102, 54}, 10);
    EXPECT_EQ(list.GetPageCount(), 2);
    EXPECT_EQ(list.GetVisibleCount(), 3);
    EXPECT_EQ(list.GetItemRect(2), (VoRect{3, 45, 102, 64}));
    EXPECT_EQ(list.GetItemRect(3), VoRect());
    EXPECT_EQ(list.GetIndexAt({0, 45}), 2);
    EXPECT_EQ(list.GetIndexAt({0, 500}), 9);
    list.ScrollTo(9);
    EXPECT_EQ(list.GetFirst(), 8);

    list = MakeList({}, 20, 2, {0, 0, 99, 39}, 7);
    EXPECT_EQ(list.GetLastPosition(), 8);
    EXPECT_EQ(list.GetItemRect(3), (VoRect{50, 20, 99, 39}));
    EXPECT_EQ(list.GetIndexAt({-10, 20}), 2);
    EXPECT_EQ(list.GetIndexAt({1000, 20}), 3);
    for (const int index : {4, 5, 6}) {
        list.ScrollTo(0);
        list.ScrollTo(index);
        EXPECT_EQ(list.GetFirst(), 4) << index;
    }
    list.SetView({0, 0, 99, 39}, 3, false);
    EXPECT_EQ(list.GetFirst(), 0) << "what is left fits into the view";
}

TEST(ListGeometryTest, FillsColumnsWithItemsOfTheirOwnHeights) {
    const std::vector<int> heights = {30, 30, 50, 20, 90, 10};
    VoListGeometry list = MakeList(heights, 0, 2, {0, 0, 199, 99}, 6);
    EXPECT_EQ(list.GetItemRect(1), (VoRect{0, 30, 99, 59}));
    EXPECT_EQ(list.GetItemRect(2), (VoRect{100, 0, 199, 49})) << "it would pass the end of the first column";
    EXPECT_EQ(list.GetItemRect(4), (VoRect{100, 70, 199, 159})) << "only the last column cuts one off";
    EXPECT_EQ(list.GetPageCount(), 4);
    EXPECT_EQ(list.GetVisibleCount(), 5);

    EXPECT_EQ(list.GetIndexAt({10, 59}), 1);
    EXPECT_EQ(list.GetIndexAt({10, 70}), 2) << "the empty end of a column belongs to what follows";
    EXPECT_EQ(list.GetIndexAt({150, 69}), 3);
    EXPECT_EQ(list.GetIndexAt({150, 95}), 4);

    list.ScrollIntoView(5);
    EXPECT_EQ(list.GetPageCount(), 5);
    EXPECT_EQ(list.GetFirst(), 1) << "the view is full to the end of the list";
}

TEST(ListGeometryTest, SurvivesWhatCannotBeShown) {
    for (const int itemHeight : {0, 20, 1 << 30})
        for (const int columnCount : {-5, 0, 1, 1 << 30})
            for (const VoRect& area :
                 {VoRect{}, VoRect{0, 0, 0, 0}, VoRect{0, 0, 5, 9}, VoRect{50, 50, 9, 9}})
                for (const int count : {0, 1, 3}) {
                    VoListGeometry list = MakeList({0, 5, 1 << 30}, itemHeight, columnCount, area, count);
                    list.ScrollIntoView(count - 1);
                    list.GetItemRect(0);
                    const int index = list.GetIndexAt({3, 3});
                    EXPECT_TRUE(count == 0 ? index == -1 : index >= 0 && index < count);
                    EXPECT_GE(list.GetFirst(), 0);
                }
}

std::vector<int> GetMarked(const VoListSelection& selection, int count) {
    std::vector<int> marked;
    for (int index = 0; index < count; ++index)
        if (selection.IsMarked(index))
            marked.push_back(index);
    return marked;
}

TEST(ListSelectionTest, ChoosesAsKeysAreHeld) {
    constexpr int kCount = 12;
    VoListSelection selection;
    selection.SetCount(kCount);
    selection.Choose(7, false, false);
    EXPECT_EQ(GetMarked(selection, kCount), (std::vector{7}));
    selection.Choose(3, false, true);
    EXPECT_EQ(GetMarked(selection, kCount), (std::vector{3, 4, 5, 6, 7}));
    selection.Choose(9, false, true);
    EXPECT_EQ(GetMarked(selection, kCount), (std::vector{7, 8, 9})) << "the anchor stays";
    selection.Choose(2, true, false);
    selection.Choose(8, true, false);
    EXPECT_EQ(GetMarked(selection, kCount), (std::vector{2, 7, 9}));
    EXPECT_EQ(selection.GetAnchor(), 8);
}

} // namespace
