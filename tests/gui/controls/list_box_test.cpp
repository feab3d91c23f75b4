#include "gui/controls/list_box.h"

#include "host/look/host_style.h"
#include "support/gui_test.h"

namespace {

/// A list of 100 x 100 pixels with rows 16 high, which stands alone in its window.
class ListBoxTest : public GuiTest {
protected:
    void Show(const std::string& description) {
        list.LoadXmlAttributes(Described(description));
        window->SetClientControl(&list);
        window->Show();
        window->Resize({100, 100});
        for (VoNotifyEvent* event : {&list.GetSelectionEvent(), &list.GetReorderEvent()})
            event->Connect(target, [this] { ++notices; });
        list.GetCheckEvent().Connect(target, [this] { ++notices; });
        desktop.Settle();
    }
    /// Items named "0", "1" and so on.
    void ShowItems(int count, const std::string& attributes = {}) {
        std::string items;
        for (int item = 0; item < count; ++item)
            items += "<item text='" + std::to_string(item) + "'/>";
        Show("<listbox " + attributes + ">" + items + "</listbox>");
    }

    VoPoint GetPlaceOf(int index) {
        const VoRect frame = desktop.GetWindowRect(*window), item = list.GetItemRect(index);
        return VoPoint{frame.left + item.left + 40, frame.top + item.top + 5} + list.GetPositionInWindow();
    }
    void Click(int index, std::uint8_t modifiers = 0) { hands.Click(GetPlaceOf(index), modifiers); }
    void Press(std::initializer_list<std::uint32_t> keys) {
        for (const std::uint32_t key : keys)
            hands.Press(key);
    }
    std::string GetNames() {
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
    int notices = 0;
};

TEST_F(ListBoxTest, SelectsByMouseWheelAndKeys) {
    ShowItems(20, "selected='2'");
    EXPECT_EQ(list.GetSelected(), 2);
    Click(4);
    EXPECT_EQ(list.GetSelected(), 4);
    EXPECT_EQ(notices, 1);
    desktop.TurnWheel(-240);
    EXPECT_EQ(list.GetSelected(), 6);
    desktop.TurnWheel(119);
    EXPECT_EQ(list.GetSelected(), 6);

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
        EXPECT_EQ(list.GetSelected(), c.selected) << c.key;
        EXPECT_EQ(list.GetFirstVisible(), c.first) << c.key;
    }
    EXPECT_TRUE(list.HasFocus());
}

TEST_F(ListBoxTest, SelectsNothingWhereItemsLeaveRoom) {
    ShowItems(5, "selected='1' itemchecks='1'");
    const VoPoint empty = GetPlaceOf(4) + VoPoint{0, 16};
    hands.DoubleClick(empty);
    hands.Click(empty - VoPoint{32, 0}); // where its check box would be
    EXPECT_EQ(notices, 0);
    list.SetColumnCount(2);
    hands.Click(GetPlaceOf(4) + VoPoint{50, 0});
    EXPECT_EQ(notices, 0);
    Click(4);
    EXPECT_EQ(list.GetSelected(), 4);
    EXPECT_TRUE(list.GetRows()[4].state.isSelected && list.GetRows()[4].state.isCurrent);
}

TEST_F(ListBoxTest, MovesThroughColumns) {
    ShowItems(20, "columncount='3'");
    Press({kVoKeyDown, kVoKeyRight});
    EXPECT_EQ(list.GetSelected(), 4);
    list.SetItemHeight(0); // contents 12 high: eight of them in a column
    Press({kVoKeyRight});
    EXPECT_EQ(list.GetSelected(), 12);
    Press({kVoKeyLeft, kVoKeyLeft});
    EXPECT_EQ(list.GetSelected(), 0);
}

TEST_F(ListBoxTest, SelectsSeveralItems) {
    ShowItems(20, "multiselect='1'");
    EXPECT_EQ(GetSelectedItems(), (std::vector{0}));
    Click(1);
    EXPECT_TRUE(list.GetRows()[1].state.isCurrent);
    EXPECT_FALSE(list.GetRows()[1].state.isOneOfSeveral);
    Click(3, kVoShiftHeld);
    Click(5, kVoControlHeld);
    EXPECT_EQ(GetSelectedItems(), (std::vector{1, 2, 3, 5}));
    EXPECT_TRUE(list.GetRows()[5].state.isCurrent && list.GetRows()[5].state.isOneOfSeveral);
    Press({kVoKeyEnter});
    EXPECT_EQ(GetSelectedItems(), (std::vector{1, 2, 3}));
    hands.Press(kVoKeyEnd, kVoShiftHeld);
    EXPECT_EQ(GetSelectedItems().size(), 15u);
    EXPECT_EQ(list.GetFirstVisible(), 0) << "where the range began stays in view";
    hands.Press('A', kVoControlHeld);
    EXPECT_EQ(GetSelectedItems().size(), 20u);
    notices = 0;
    hands.Press(kVoKeyPageDown, kVoControlHeld);
    EXPECT_EQ(GetSelectedItems().size(), 20u) << "it was at the end";
    EXPECT_EQ(notices, 0);
}

TEST_F(ListBoxTest, TakesALoneMarkToTheItemThatAProgramSelects) {
    Show("<listbox multiselect='1' selected='2'><item text='a' selected='1'/><item text='b'/><item "
         "text='c'/></listbox>");
    EXPECT_EQ(GetSelectedItems(), (std::vector{0})) << "as it is described";
    Click(1);
    list.SetSelected(2, VoNotify::kNo);
    EXPECT_EQ(GetSelectedItems(), (std::vector{2}));
    Click(0, kVoControlHeld);
    list.SetSelected(1, VoNotify::kNo);
    EXPECT_EQ(GetSelectedItems(), (std::vector{0, 2}));
}

TEST_F(ListBoxTest, ChecksItems) {
    Show("<listbox itemchecks='1' multiselect='1'><item text='a'/><item text='b' enabled='0'/>"
         "<item text='c' check='2'/><item text='d' hascheckbox='0'/></listbox>");
    const auto clickBox = [&](int index) {
        const VoRect box = list.GetCheckBoxRect(index);
        hands.Click(GetPlaceOf(index) + VoPoint{box.left - 40, 0});
    };
    clickBox(1);
    EXPECT_EQ(list.GetItem(1).check, VoCheckBoxState::kOff) << "disabled";
    EXPECT_EQ(list.GetCursor({8, 20}).standard, VoStdCursor::kNo);
    clickBox(2);
    EXPECT_EQ(list.GetItem(2).check, VoCheckBoxState::kOff);
    EXPECT_EQ(list.GetSelected(), 0);
    EXPECT_EQ(notices, 1);
    desktop.DoubleClickButton(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    EXPECT_EQ(list.GetItem(2).check, VoCheckBoxState::kOn) << "however soon it is clicked again";
    clickBox(2);
    list.SelectAll(true, VoNotify::kNo);
    clickBox(0);
    EXPECT_EQ(list.GetItem(0).check, VoCheckBoxState::kOn);
    EXPECT_EQ(list.GetItem(1).check, VoCheckBoxState::kOff);
    EXPECT_EQ(list.GetItem(2).check, VoCheckBoxState::kOn) << "all that are selected change alike";
    list.SelectAll(false, VoNotify::kNo);
    Press({kVoKeySpace});
    EXPECT_EQ(list.GetItem(0).check, VoCheckBoxState::kOff);
}

TEST_F(ListBoxTest, LetsItemsBeDragged) {
    ShowItems(6, "itemmovable='1'");
    const auto drag = [&](int from, int to) { hands.Drag({GetPlaceOf(from), GetPlaceOf(to)}); };
    drag(2, 5);
    EXPECT_EQ(GetNames(), "013452");
    EXPECT_EQ(list.GetSelected(), 5);

    list.ListOptions().isMultiSelect = true;
    Click(1);
    Click(5, kVoControlHeld);
    Click(2, kVoControlHeld);
    drag(2, 0);
    EXPECT_EQ(GetNames(), "130245");
    EXPECT_EQ(GetSelectedItems(), (std::vector{0, 1, 3}));
}

TEST_F(ListBoxTest, DragsNothingWhereAHandTremblesInAClick) {
    ShowItems(4, "itemmovable='1'");
    const VoPoint edge = GetPlaceOf(2) - VoPoint{0, 6};
    hands.Drag({edge, edge + VoPoint{0, 3}});
    EXPECT_EQ(GetNames(), "0123");
    hands.Drag({edge, edge + VoPoint{0, 4}, edge});
    EXPECT_EQ(GetNames(), "0123") << "back where it was";
    hands.Drag({edge, edge + VoPoint{0, 4}});
    EXPECT_EQ(GetNames(), "0213");
}

TEST_F(ListBoxTest, ChecksWithoutMovingAnything) {
    ShowItems(4, "itemmovable='1' itemchecks='1'");
    Click(3);
    hands.Drag({GetPlaceOf(1) - VoPoint{32, 0}, GetPlaceOf(2) - VoPoint{32, 0}});
    EXPECT_EQ(list.GetItem(1).check, VoCheckBoxState::kOn);
    EXPECT_EQ(GetNames(), "0123");
    for (const bool isRepeat : {false, true, true})
        desktop.PressKey(kVoKeySpace, isRepeat);
    EXPECT_EQ(list.GetItem(3).check, VoCheckBoxState::kOn);
}

TEST_F(ListBoxTest, KeepsTheStateOfThousandsOfRows) {
    constexpr int kCount = 20'000;
    list.ListOptions().isMultiSelect = list.ListOptions().hasItemChecks = true;
    list.SetItems(kCount, [](int index) {
        return std::make_unique<VoListBoxItem>(VoContentDataRef({.text = VoString::FromInt64(index)}));
    });
    for (int index = 0; index < kCount; ++index)
        list.SetItemCheck(index, VoCheckBoxState::kOn, VoNotify::kNo);
    VoXMLItem state("list");
    list.SaveState(state);
    list.SetItemCheck(kCount - 1, VoCheckBoxState::kOff, VoNotify::kNo);
    list.LoadState(state); // takes seconds when each is looked for among all
    EXPECT_EQ(list.GetItem(kCount - 1).check, VoCheckBoxState::kOn);
}

TEST_F(ListBoxTest, KeepsItsState) {
    Show("<listbox itemchecks='1' multiselect='1'><item text='a' check='2'/><item text='b' selected='1'/>"
         "<item text='c' selected='1'/><item check='1'/></listbox>");
    EXPECT_EQ(GetSelectedItems(), (std::vector{1, 2}));
    list.SetSelected(1, VoNotify::kNo);
    VoXMLItem state("list");
    EXPECT_TRUE(list.SaveState(state));
    EXPECT_EQ(state.GetAttribute("selected"), "b");

    VoListBox& other = window->Add<VoListBox>("other");
    other.LoadXmlAttributes(Described("<listbox itemchecks='1' multiselect='1'><item text='c'/>"
                                      "<item text='b' check='1'/><item text='a'/></listbox>"));
    other.LoadState(state);
    EXPECT_EQ(other.GetSelected(), 1);
    EXPECT_EQ(other.GetItem(1).check, VoCheckBoxState::kOff);
    EXPECT_EQ(other.GetItem(2).check, VoCheckBoxState::kGrayed);
    EXPECT_TRUE(other.IsItemSelected(0));
    EXPECT_FALSE(other.IsItemSelected(2));
}

TEST_F(ListBoxTest, StaysWithItsItemWhenOthersGo) {
    ShowItems(4, "selected='2'");
    list.RemoveItemAt(0);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "2");
    list.RemoveItemAt(1);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "3");
    list.RemoveItemAt(1);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "1");
    list.RemoveItemAt(0);
    EXPECT_EQ(list.GetSelectedItem(), nullptr);
}

TEST_F(ListBoxTest, ForgetsNoticesOfItemsThatEnd) {
    ShowItems(3, "itemchecks='1'");
    list.SetItemCheck(0, VoCheckBoxState::kOn, VoNotify::kYes);
    list.SetItemCheck(1, VoCheckBoxState::kOn, VoNotify::kYes);
    list.RemoveItemAt(0);
    desktop.Settle();
    EXPECT_EQ(notices, 1);
    list.SetItemCheck(1, VoCheckBoxState::kOn, VoNotify::kYes);
    list.ClearItems();
    desktop.Settle();
    EXPECT_EQ(notices, 1);
}

TEST_F(ListBoxTest, MakesItemsWhenTheyAreNeeded) {
    ShowItems(0);
    int made = 0;
    list.SetItems(100'000, [&](int index) {
        ++made;
        return std::make_unique<VoListBoxItem>(VoContentDataRef({.text = VoString::FromInt64(index)}));
    });
    desktop.Settle();
    EXPECT_EQ(made, 7);
    Press({kVoKeyEnd});
    EXPECT_EQ(made, 13);
    EXPECT_EQ(list.GetSelectedItem()->GetName(), "99999");
    list.RemoveItemAt(0);
    EXPECT_EQ(list.GetItem(5).GetName(), "6");
}

TEST_F(ListBoxTest, PaintsOnlyWhatChanged) {
    ShowItems(20);
    desktop.TakeChanges(*window);
    Click(2);
    int painted = 0;
    for (const VoRect& part : desktop.TakeChanges(*window))
        painted += part.GetWidth() * part.GetHeight();
    EXPECT_EQ(painted, 2 * 100 * 16);
}

TEST_F(ListBoxTest, FitsAsManyColumnsAsThereIsRoomFor) {
    ShowItems(20, "columnwidth='30' computecolumncount='1'");
    EXPECT_EQ(list.GetColumnCount(), 3);
    EXPECT_EQ(list.GetItemRect(1), (VoRect{30, 0, 59, 15}));
}

TEST_F(ListBoxTest, ScrollsWholeRowsOfSeveralColumns) {
    ShowItems(40, "columncount='3'");
    for (int row = 1; row < 13; ++row) {
        Press({kVoKeyDown});
        EXPECT_EQ(list.GetSelected(), 3 * row);
        EXPECT_FALSE(list.GetItemRect(list.GetSelected()).IsEmpty());
        EXPECT_LE(list.GetItemRect(list.GetSelected()).bottom, 99);
    }
}

TEST_F(ListBoxTest, ShowsTheStateThatItLoads) {
    ShowItems(40, "itemchecks='1'");
    VoXMLItem state("list");
    list.SaveState(state);
    Press({kVoKeyEnd});
    list.SetItemCheck(39, VoCheckBoxState::kOn, VoNotify::kNo);
    desktop.Settle();
    desktop.TakeChanges(*window);
    state.RemoveAttribute("selected");
    list.LoadState(state);
    EXPECT_EQ(static_cast<VoScrollBar&>(*list.Find("VScrollBar")).GetRange().position, 34);
    desktop.Settle();
    EXPECT_FALSE(desktop.TakeChanges(*window).empty()) << "the check has gone";
}

} // namespace
