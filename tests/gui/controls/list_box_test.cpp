/*
 * Checks selection, scrolling, check boxes, dragging, saved states and repainting of list boxes.
 * ShowItems builds an XML description for Show, which fills the fixture's list, lays it out and
 * connects its events to eventCount. Tests then send mouse and key input, often at points from
 * GetDesktopPoint, and compare indices, names and check states. ShowItems names the items by their
 * original numbers, so a joined string such as "013452" shows how the order has changed. In 100
 * pixels, six rows of 16 pixels are fully visible and a seventh only partly.
 */
#include "gui/controls/list_box.h"

#include "host/look/host_style.h"
#include "support/gui_test.h"

#include <ctime>

namespace {

/// A list of 100 x 100 pixels that fills its window. Each row is 16 pixels high.
class ListBoxTest : public GuiTest {
protected:
    // The handlers are connected after the description is loaded, so the initial selection and
    // checks are not counted. A second call in a test would connect them again and count each
    // event twice.
    void Show(const std::string& description) {
        list.LoadXmlAttributes(ParseDescription(description));
        window->SetClientControl(&list);
        window->Show();
        window->Resize({100, 100});
        for (VoNotifyEvent* event : {&list.GetSelectionEvent(), &list.GetReorderEvent()})
            event->Connect(target, [this] { ++eventCount; });
        list.GetCheckEvent().Connect(target, [this] { ++eventCount; });
        desktop.ProcessEvents();
    }
    /// Shows items with the names "0", "1" and so on.
    void ShowItems(int count, const std::string& attributes = {}) {
        std::string items;
        for (int item = 0; item < count; ++item)
            items += "<item text='" + std::to_string(item) + "'/>";
        Show("<listbox " + attributes + ">" + items + "</listbox>");
    }

    // Adds up the window's place on the desktop, the list's place in the window and the item's
    // place in the list. The offset of 40 pixels is to the right of the check box, and tests
    // subtract 32 to reach the box at x = 8. The item has to be in view.
    VoPoint GetDesktopPoint(int index) {
        const VoRect frame = desktop.GetWindowRect(*window), item = list.GetItemRect(index);
        return VoPoint{frame.left + item.left + 40, frame.top + item.top + 5} + list.GetPositionInWindow();
    }
    void Click(int index, std::uint8_t modifiers = 0) { user.Click(GetDesktopPoint(index), modifiers); }
    void Press(std::initializer_list<std::uint32_t> keys) {
        for (const std::uint32_t key : keys)
            user.Press(key);
    }
    std::string GetItemNames() {
        std::string names;
        for (int index = 0; index < list.GetItemCount(); ++index)
            names += list.GetItem(index).GetName().ToUTF8();
        return names;
    }
    std::vector<int> GetSelectedItems() {
        std::vector<int> selected;
        for (int index = 0; index < list.GetItemCount(); ++index)
            if (list.IsItemSelected(index))
                selected.push_back(index);
        return selected;
    }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoListBox& list = window->Add<VoListBox>("list");
    VoEventTarget target;
    int eventCount = 0;
};

TEST_F(ListBoxTest, SelectsByMouseWheelAndKeys) {
    ShowItems(20, "selected='2'");
    EXPECT_EQ(list.GetSelectedIndex(), 2);
    Click(4);
    EXPECT_EQ(list.GetSelectedIndex(), 4);
    EXPECT_EQ(eventCount, 1);
    // One notch is 120, so -240 moves the selection by two rows, from 4 to 6, and 119 is not
    // enough for a move.
    desktop.TurnWheel(-240);
    EXPECT_EQ(list.GetSelectedIndex(), 6);
    desktop.TurnWheel(119);
    EXPECT_EQ(list.GetSelectedIndex(), 6);

    // A page is seven rows, the partly visible one included: 19 - 7 = 12, then 5, then 0. Moving
    // down beyond the view scrolls until the selected row is the last whole one, so first is
    // selected - 5; moving up beyond it makes the selected row the first one. Left does nothing in
    // a single column.
    const struct {
        std::uint32_t key;
        int selected, first;
    } keys[] = {{kVoKeyDown, 7, 2},     {kVoKeyPageUp, 0, 0},    {kVoKeyPageUp, 0, 0},
                {kVoKeyPageDown, 7, 2}, {kVoKeyPageDown, 14, 9}, {kVoKeyPageDown, 19, 14},
                {kVoKeyPageUp, 12, 12}, {kVoKeyPageUp, 5, 5},    {kVoKeyPageUp, 0, 0},
                {kVoKeyEnd, 19, 14},    {kVoKeyDown, 19, 14},    {kVoKeyLeft, 19, 14},
                {kVoKeyHome, 0, 0}};
    for (const auto& c : keys) {
        Press({c.key});
        EXPECT_EQ(list.GetSelectedIndex(), c.selected) << c.key;
        EXPECT_EQ(list.GetFirstVisible(), c.first) << c.key;
    }
    EXPECT_TRUE(list.HasFocus());
}

TEST_F(ListBoxTest, IgnoresClicksBesideTheItems) {
    ShowItems(5, "selected='1' itemchecks='1'");
    const VoPoint empty = GetDesktopPoint(4) + VoPoint{0, 16};
    user.DoubleClick(empty);
    user.Click(empty - VoPoint{32, 0}); // at the x position of the check boxes
    EXPECT_EQ(eventCount, 0);
    list.SetColumnCount(2);
    // With two columns, item 4 is alone in the third row. The point 50 pixels to the right is in
    // the cell where an item 5 would be.
    user.Click(GetDesktopPoint(4) + VoPoint{50, 0});
    EXPECT_EQ(eventCount, 0);
    Click(4);
    EXPECT_EQ(list.GetSelectedIndex(), 4);
    EXPECT_TRUE(list.GetVisibleRows()[4].state.isSelected && list.GetVisibleRows()[4].state.isCurrent);
}

TEST_F(ListBoxTest, MovesTheSelectionThroughColumns) {
    ShowItems(20, "columncount='3'");
    Press({kVoKeyDown, kVoKeyRight});
    EXPECT_EQ(list.GetSelectedIndex(), 4);
    // Each item is now as high as its content, 12 pixels. Eight of them fit into a column.
    list.SetItemHeight(0);
    // Before, the items filled the rows, so Down added 3 and Right 1. Now they run down the
    // columns and Right adds 8: 4 becomes 12. Two steps back would give -4, which ends at 0.
    Press({kVoKeyRight});
    EXPECT_EQ(list.GetSelectedIndex(), 12);
    Press({kVoKeyLeft, kVoKeyLeft});
    EXPECT_EQ(list.GetSelectedIndex(), 0);
}

TEST_F(ListBoxTest, SelectsSeveralItems) {
    ShowItems(20, "multiselect='1'");
    EXPECT_EQ(GetSelectedItems(), (std::vector{0}));
    Click(1);
    EXPECT_TRUE(list.GetVisibleRows()[1].state.isCurrent);
    EXPECT_FALSE(list.GetVisibleRows()[1].state.isInMultiSelection);
    Click(3, kVoShiftHeld);
    Click(5, kVoControlHeld);
    EXPECT_EQ(GetSelectedItems(), (std::vector{1, 2, 3, 5}));
    EXPECT_TRUE(list.GetVisibleRows()[5].state.isCurrent &&
                list.GetVisibleRows()[5].state.isInMultiSelection);
    // Enter toggles the current item 5. It stays the start of the range, so Shift+End then selects
    // 5 to 19, which is 15 items.
    Press({kVoKeyEnter});
    EXPECT_EQ(GetSelectedItems(), (std::vector{1, 2, 3}));
    user.Press(kVoKeyEnd, kVoShiftHeld);
    EXPECT_EQ(GetSelectedItems().size(), 15u);
    EXPECT_EQ(list.GetFirstVisible(), 0) << "the start of the range stays visible";
    user.Press('A', kVoControlHeld);
    EXPECT_EQ(GetSelectedItems().size(), 20u);
    eventCount = 0;
    user.Press(kVoKeyPageDown, kVoControlHeld);
    EXPECT_EQ(GetSelectedItems().size(), 20u) << "the last item was already current";
    EXPECT_EQ(eventCount, 0);
}

TEST_F(ListBoxTest, SetSelectedMovesASelectionOfOneItem) {
    Show("<listbox multiselect='1' selected='2'><item text='a' selected='1'/><item text='b'/><item "
         "text='c'/></listbox>");
    EXPECT_EQ(GetSelectedItems(), (std::vector{0})) << "the attribute of the item decides";
    Click(1);
    list.SetSelected(2, VoNotify::kNo);
    EXPECT_EQ(GetSelectedItems(), (std::vector{2}));
    // With two items selected, SetSelected leaves the selection as it is, so 1 is not added to it.
    Click(0, kVoControlHeld);
    list.SetSelected(1, VoNotify::kNo);
    EXPECT_EQ(GetSelectedItems(), (std::vector{0, 2}));
}

TEST_F(ListBoxTest, ChecksItems) {
    Show("<listbox itemchecks='1' multiselect='1'><item text='a'/><item text='b' enabled='0'/>"
         "<item text='c' check='2'/><item text='d' hascheckbox='0'/></listbox>");
    const auto clickBox = [&](int index) {
        const VoRect box = list.GetCheckBoxRect(index);
        user.Click(GetDesktopPoint(index) + VoPoint{box.left - 40, 0});
    };
    clickBox(1);
    EXPECT_EQ(list.GetItem(1).checkState, VoCheckBoxState::kOff) << "the item is disabled";
    EXPECT_EQ(list.GetCursor({8, 20}).standard, VoStdCursor::kNo);
    clickBox(2);
    EXPECT_EQ(list.GetItem(2).checkState, VoCheckBoxState::kOff);
    EXPECT_EQ(list.GetSelectedIndex(), 0);
    EXPECT_EQ(eventCount, 1);
    desktop.PressButtonForDoubleClick(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    EXPECT_EQ(list.GetItem(2).checkState, VoCheckBoxState::kOn) << "a double click toggles the box again";
    // Turns item 2 off again, so that the click on the box of item 0 has to switch both on. The
    // disabled item 1 keeps its state.
    clickBox(2);
    list.SelectAll(true, VoNotify::kNo);
    clickBox(0);
    EXPECT_EQ(list.GetItem(0).checkState, VoCheckBoxState::kOn);
    EXPECT_EQ(list.GetItem(1).checkState, VoCheckBoxState::kOff);
    EXPECT_EQ(list.GetItem(2).checkState, VoCheckBoxState::kOn) << "all selected items get the same state";
    list.SelectAll(false, VoNotify::kNo);
    Press({kVoKeySpace});
    EXPECT_EQ(list.GetItem(0).checkState, VoCheckBoxState::kOff);
}

TEST_F(ListBoxTest, MovesDraggedItems) {
    ShowItems(6, "itemmovable='1'");
    const auto drag = [&](int from, int to) { user.Drag({GetDesktopPoint(from), GetDesktopPoint(to)}); };
    drag(2, 5);
    EXPECT_EQ(GetItemNames(), "013452");
    EXPECT_EQ(list.GetSelectedIndex(), 5);

    list.GetListOptions().isMultiSelect = true;
    // After the first drag, indices 1, 2 and 5 hold the items 1, 3 and 2. Dragging up by two rows
    // moves each as far as it can: item 2 goes from index 5 to 3, while 1 and 3 stop at the top.
    // The gap between them stays.
    Click(1);
    Click(5, kVoControlHeld);
    Click(2, kVoControlHeld);
    drag(2, 0);
    EXPECT_EQ(GetItemNames(), "130245");
    EXPECT_EQ(GetSelectedItems(), (std::vector{0, 1, 3}));
}

TEST_F(ListBoxTest, IgnoresSmallMouseMovementsInAClick) {
    ShowItems(4, "itemmovable='1'");
    // The point is on the last pixel row of item 1, y = 31, so even a move by 3 pixels enters item
    // 2. Only a move by 4 pixels starts a drag.
    const VoPoint edge = GetDesktopPoint(2) - VoPoint{0, 6};
    user.Drag({edge, edge + VoPoint{0, 3}});
    EXPECT_EQ(GetItemNames(), "0123");
    user.Drag({edge, edge + VoPoint{0, 4}, edge});
    EXPECT_EQ(GetItemNames(), "0123") << "the item was dragged back";
    user.Drag({edge, edge + VoPoint{0, 4}});
    EXPECT_EQ(GetItemNames(), "0213");
}

TEST_F(ListBoxTest, ChecksItemsWithoutMovingThem) {
    ShowItems(4, "itemmovable='1' itemchecks='1'");
    // Makes item 3 current. Clicking the box of item 1 doesn't change that, so Space toggles item
    // 3, and only once although the key repeats.
    Click(3);
    user.Drag({GetDesktopPoint(1) - VoPoint{32, 0}, GetDesktopPoint(2) - VoPoint{32, 0}});
    EXPECT_EQ(list.GetItem(1).checkState, VoCheckBoxState::kOn);
    EXPECT_EQ(GetItemNames(), "0123");
    for (const bool isRepeat : {false, true})
        desktop.PressKey(kVoKeySpace, isRepeat);
    EXPECT_EQ(list.GetItem(3).checkState, VoCheckBoxState::kOn);
}

TEST_F(ListBoxTest, LoadsTheStateOfThousandsOfItemsQuickly) {
    constexpr int kCount = 20'000;
    list.GetListOptions().isMultiSelect = list.GetListOptions().hasCheckBoxes = true;
    list.SetItems(kCount, [](int index) {
        return std::make_unique<VoListBoxItem>(VoContentDataRef({.text = VoString::FromInt64(index)}));
    });
    for (int index = 0; index < kCount; ++index)
        list.SetItemCheck(index, VoCheckBoxState::kOn, VoNotify::kNo);
    VoXMLItem state("list");
    list.SaveState(state);
    list.SetItemCheck(kCount - 1, VoCheckBoxState::kOff, VoNotify::kNo);
    const std::clock_t start = std::clock();
    list.LoadState(state);
    EXPECT_LT(std::clock() - start, CLOCKS_PER_SEC) << "loading must not search the whole list for each item";
    EXPECT_EQ(list.GetItem(kCount - 1).checkState, VoCheckBoxState::kOn);
}

TEST_F(ListBoxTest, SavesAndLoadsItsState) {
    Show("<listbox itemchecks='1' multiselect='1'><item text='a' check='2'/><item text='b' selected='1'/>"
         "<item text='c' selected='1'/><item check='1'/></listbox>");
    EXPECT_EQ(GetSelectedItems(), (std::vector{1, 2}));
    list.SetSelected(1, VoNotify::kNo);
    VoXMLItem state("list");
    EXPECT_TRUE(list.SaveState(state));
    EXPECT_EQ(state.GetAttribute("selected"), "b");

    VoListBox& other = window->Add<VoListBox>("other");
    // The same names in another order: states must be matched by name, so a gets its gray check at
    // index 2, b loses its own, and c is selected at index 0.
    other.LoadXmlAttributes(ParseDescription("<listbox itemchecks='1' multiselect='1'><item text='c'/>"
                                             "<item text='b' check='1'/><item text='a'/></listbox>"));
    other.LoadState(state);
    EXPECT_EQ(other.GetSelectedIndex(), 1);
    EXPECT_EQ(other.GetItem(1).checkState, VoCheckBoxState::kOff);
    EXPECT_EQ(other.GetItem(2).checkState, VoCheckBoxState::kGrayed);
    EXPECT_TRUE(other.IsItemSelected(0));
    EXPECT_FALSE(other.IsItemSelected(2));
}

TEST_F(ListBoxTest, KeepsTheSelectedItemWhenOthersAreRemoved) {
    ShowItems(4, "selected='2'");
    list.RemoveItemAt(0);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "2");
    // Removes the selected item itself: the next one takes over, or the previous one at the end of
    // the list.
    list.RemoveItemAt(1);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "3");
    list.RemoveItemAt(1);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "1");
    list.RemoveItemAt(0);
    EXPECT_EQ(list.GetSelectedItem(), nullptr);
}

TEST_F(ListBoxTest, DropsEventsOfRemovedItems) {
    ShowItems(3, "itemchecks='1'");
    list.SetItemCheck(0, VoCheckBoxState::kOn, VoNotify::kYes);
    list.SetItemCheck(1, VoCheckBoxState::kOn, VoNotify::kYes);
    // The two check events are still queued. The one of the removed item must be dropped, which
    // leaves one.
    list.RemoveItemAt(0);
    desktop.ProcessEvents();
    EXPECT_EQ(eventCount, 1);
    list.SetItemCheck(1, VoCheckBoxState::kOn, VoNotify::kYes);
    list.ClearItems();
    desktop.ProcessEvents();
    EXPECT_EQ(eventCount, 1);
}

TEST_F(ListBoxTest, CreatesOnlyTheItemsThatAreNeeded) {
    ShowItems(0);
    int createdCount = 0;
    list.SetItems(100'000, [&](int index) {
        ++createdCount;
        return std::make_unique<VoListBoxItem>(VoContentDataRef({.text = VoString::FromInt64(index)}));
    });
    desktop.ProcessEvents();
    // Seven rows are at least partly visible. End shows six more at the end of the list, which
    // gives 13.
    EXPECT_EQ(createdCount, 7);
    Press({kVoKeyEnd});
    EXPECT_EQ(createdCount, 13);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "99999");
    list.RemoveItemAt(0);
    EXPECT_EQ(list.GetItem(5).GetName(), "6");
}

TEST_F(ListBoxTest, RepaintsOnlyChangedItems) {
    ShowItems(20);
    // Discards what showing the window has painted. The click may repaint only the rows that lose
    // and gain the selection, 3200 pixels.
    desktop.TakePaintedRects(*window);
    Click(2);
    int paintedPixels = 0;
    for (const VoRect& rect : desktop.TakePaintedRects(*window))
        paintedPixels += rect.GetWidth() * rect.GetHeight();
    EXPECT_EQ(paintedPixels, 2 * 100 * 16);
}

TEST_F(ListBoxTest, ComputesTheColumnCountFromItsWidth) {
    // 100 / 30 gives three columns, and they aren't stretched to fill the remaining 10 pixels.
    ShowItems(20, "columnwidth='30' computecolumncount='1'");
    EXPECT_EQ(list.GetColumnCount(), 3);
    EXPECT_EQ(list.GetItemRect(1), (VoRect{30, 0, 59, 15}));
}

TEST_F(ListBoxTest, ScrollsByWholeRowsWithSeveralColumns) {
    ShowItems(40, "columncount='3'");
    // Down adds 3, a whole row, and 40 items make 14 rows. Each selected row must be entirely
    // inside the 100 pixels, not just partly.
    for (int row = 1; row < 13; ++row) {
        Press({kVoKeyDown});
        EXPECT_EQ(list.GetSelectedIndex(), 3 * row);
        EXPECT_FALSE(list.GetItemRect(list.GetSelectedIndex()).IsEmpty());
        EXPECT_LE(list.GetItemRect(list.GetSelectedIndex()).bottom, 99);
    }
}

TEST_F(ListBoxTest, RepaintsAfterLoadingItsState) {
    ShowItems(40, "itemchecks='1'");
    VoXMLItem state("list");
    list.SaveState(state);
    Press({kVoKeyEnd});
    list.SetItemCheck(39, VoCheckBoxState::kOn, VoNotify::kNo);
    desktop.ProcessEvents();
    desktop.TakePaintedRects(*window);
    // Without this attribute, loading keeps the scroll position 40 - 6 = 34, so item 39 stays in
    // view and the loss of its check mark has to cause the repaint.
    state.RemoveAttribute("selected");
    list.LoadState(state);
    EXPECT_EQ(static_cast<VoScrollBar&>(*list.Find("VScrollBar")).GetRange().position, 34);
    desktop.ProcessEvents();
    EXPECT_FALSE(desktop.TakePaintedRects(*window).empty()) << "the check mark must disappear";
}

} // namespace
