#include "gui/controls/tree_control.h"

#include "support/gui_test.h"

namespace {

/// An item whose children exist only while it is open, like the files of a folder.
class LazyItem final : public VoTreeItem {
public:
    explicit LazyItem(const VoString& name, int depth) : name_(name), depth_(depth) { ++count; }
    ~LazyItem() override { --count; }

    VoString GetName() const override { return name_; }
    VoContentDataRef GetContent() const override { return VoContentDataRef({.text = name_}); }
    bool HasChildren() const override { return depth_ > 0; }
    void CreateChildrenIfNeeded() override {
        if (!GetChildren().empty() || depth_ == 0)
            return;
        for (const char* name : {"a", "b"})
            AppendChild(std::make_unique<LazyItem>(VoString::FromLiteral(name), depth_ - 1));
    }
    void ReleaseChildren() override { ClearChildren(); }

    static inline int count = 0;

private:
    VoString name_;
    int depth_;
};

constexpr int kRowHeight = 16; // pixels

// root
//   one
//     deep
//       deeper
//   two (closed)
//     hidden
//   three
constexpr const char* kItems = "<item text='root'>"
                               "<item text='one'><item text='deep'><item text='deeper'/></item></item>"
                               "<item text='two' open='0'><item text='hidden'/></item>"
                               "<item text='three'/></item>";

class Tree : public GuiTest {
protected:
    VoTreeControl& Show(int rows, const std::string& attributes = "", const std::string& items = kItems) {
        window = MakeWindow();
        VoTreeControl& tree = window->Add<VoTreeControl>("tree");
        tree.LoadXmlAttributes(
            ParseDescription("<treecontrol " + attributes + ">" + items + "</treecontrol>"));
        window->SetClientControl(&tree);
        tree.GetSelectionEvent().Connect(*window, [this] { ++selectionCount; });
        tree.GetOpenEvent().Connect(*window, [this] { ++openCount; });
        tree.GetCheckEvent().Connect(*window, [this] { ++checkCount; });
        window->Show();
        window->SetSize({200, rows * kRowHeight});
        tree.SetFocus();
        desktop.ProcessEvents();
        return tree;
    }
    /// Returns the texts of the visible rows, with the selected one in brackets.
    static std::string DescribeRows(const VoTreeControl& tree) {
        std::string rows;
        for (const VoControlRow& row : tree.GetVisibleRows())
            rows += (rows.empty() ? "" : " ") + (row.state.isSelected && row.state.isCurrent
                                                     ? "[" + row.text.ToUTF8() + "]"
                                                     : row.text.ToUTF8());
        return rows;
    }

    std::unique_ptr<VoWindow> window;
    int selectionCount = 0;
    int openCount = 0;
    int checkCount = 0;
};

} // namespace

TEST(TreeRow, IndentsItsPartsByItsDepth) {
    VoHostPlainStyle style;
    const VoRect row = {10, 32, 200, 47};
    const VoTreeRowLayout root = VoLayOutTreeRow(row, 1, 0, style);
    EXPECT_EQ(root.lineJunction, (VoPoint{17, 39}));
    EXPECT_EQ(root.expanderRect, (VoRect{13, 35, 22, 44}));
    EXPECT_EQ(root.contentLeft, 26);
    EXPECT_TRUE(root.checkBoxRect.IsEmpty());
    const VoTreeRowLayout child = VoLayOutTreeRow(row, 2, 12, style);
    EXPECT_EQ(child.lineJunction, (VoPoint{31, 39}));
    EXPECT_EQ(child.checkBoxRect, (VoRect{40, 34, 51, 45}));
    EXPECT_EQ(child.contentLeft, 55);
}

TEST_F(Tree, MovesTheSelectionByKeysAndWheel) {
    VoTreeControl& tree = Show(3);
    EXPECT_EQ(DescribeRows(tree), "[root] one deep");
    user.Press(kVoKeyDown);
    user.Press(kVoKeyDown);
    user.Press(kVoKeyDown);
    EXPECT_EQ(DescribeRows(tree), "one deep [deeper]");
    user.Press(kVoKeyUp);
    EXPECT_EQ(DescribeRows(tree), "one [deep] deeper");
    EXPECT_EQ(selectionCount, 4);
    user.Press(kVoKeyEnd);
    EXPECT_EQ(DescribeRows(tree), "deeper two [three]");
    user.Press(kVoKeyDown);
    EXPECT_EQ(DescribeRows(tree), "deeper two [three]");
    user.Press(kVoKeyPageUp);
    EXPECT_EQ(DescribeRows(tree), "[deep] deeper two");
    user.Press(kVoKeyHome);
    selectionCount = 0;
    user.Press(kVoKeyPageUp);
    EXPECT_EQ(selectionCount, 0);
    user.Press(kVoKeyPageDown);
    EXPECT_EQ(selectionCount, 1);
    EXPECT_EQ(DescribeRows(tree), "one deep [deeper]");
    desktop.MoveMouse({1, 1});
    desktop.TurnWheel(-360);
    EXPECT_EQ(DescribeRows(tree), "deep deeper [two]"); // moves by one row, not by three
    desktop.TurnWheel(119);
    EXPECT_EQ(DescribeRows(tree), "deep deeper [two]");
}

TEST_F(Tree, OpensAndClosesItems) {
    VoTreeControl& tree = Show(8);
    user.Click({100, 3 * kRowHeight});
    EXPECT_EQ(DescribeRows(tree), "root one deep [deeper] two three");
    user.Click({20, kRowHeight}); // closes "one", which contains the selected item
    EXPECT_EQ(DescribeRows(tree), "root [one] two three");
    EXPECT_EQ(openCount, 1);
    user.Press(kVoKeySpace);
    EXPECT_EQ(DescribeRows(tree), "root [one] deep deeper two three");
    user.DoubleClick({100, 4 * kRowHeight});
    EXPECT_EQ(DescribeRows(tree), "root one deep deeper [two] hidden three");
    user.DoubleClick({20, kRowHeight}); // each of the two clicks toggles the item
    EXPECT_EQ(DescribeRows(tree), "root one deep deeper [two] hidden three");
    EXPECT_EQ(openCount, 5);
    user.Press(kVoKeyEnd);
    user.Press(kVoKeyEnter); // the item has no children
    EXPECT_EQ(openCount, 5);
    EXPECT_EQ(desktop.GetCursor().standard, VoStdCursor::kLink);
}

TEST_F(Tree, ChecksItems) {
    VoTreeControl& tree = Show(4, "itemchecks='1'",
                               "<item text='root' check='2'><item text='off' enabled='0' check='7'/>"
                               "<item text='plain' hascheckbox='0'/></item>");
    VoTreeItem& root = *tree.GetRoot();
    VoTreeItem& disabled = *root.GetChildren()[0];
    EXPECT_EQ(disabled.checkState, VoCheckBoxState::kGrayed);
    user.Click({20, 5});
    EXPECT_EQ(root.checkState, VoCheckBoxState::kOff);
    user.Press(kVoKeySpace);
    EXPECT_EQ(root.checkState, VoCheckBoxState::kOn);
    user.Click({34, kRowHeight + 5});
    EXPECT_EQ(disabled.checkState, VoCheckBoxState::kGrayed);
    EXPECT_EQ(checkCount, 2);
    user.Click({34, 2 * kRowHeight + 5});
    EXPECT_EQ(DescribeRows(tree), "root off [plain]");
}

TEST_F(Tree, CanHideItsRoot) {
    VoTreeControl& tree = Show(2, "showroot='0'");
    EXPECT_EQ(DescribeRows(tree), "[one] deep");
    user.Press(kVoKeyUp);
    EXPECT_EQ(tree.GetSelectedItem(), tree.GetRoot());
    EXPECT_EQ(DescribeRows(tree), "one deep");
    user.Press(kVoKeyDown);
    EXPECT_EQ(DescribeRows(tree), "[one] deep");
    user.Press(kVoKeyDown);
    user.Press(kVoKeyPageUp);
    EXPECT_EQ(DescribeRows(tree), "[one] deep") << "the selection stops at the first visible row";
}

TEST_F(Tree, DropsRemovedItemsAndTheirEvents) {
    VoTreeControl& tree = Show(3);
    int eventCount = 0;
    tree.GetOpenEvent().Connect(*window, [&] { ++eventCount; });
    user.Press(kVoKeyEnd);
    VoTreeItem& three = *tree.GetSelectedItem();
    VoTreeItem& one = *tree.GetRoot()->GetChildren()[0];
    tree.ToggleOpen(one);
    tree.RemoveItem(one, VoNotify::kNo); // also removes the event that `ToggleOpen` has posted
    desktop.ProcessEvents();
    EXPECT_EQ(eventCount, 0);
    tree.RemoveItem(three, VoNotify::kNo);
    EXPECT_EQ(DescribeRows(tree), "root [two]");
    tree.SetRoot(nullptr);
    EXPECT_EQ(tree.GetSelectedItem(), nullptr);
    for (const std::uint32_t key : {kVoKeyUp, kVoKeyEnter, kVoKeyPageDown, kVoKeyEnd})
        user.Press(key);
    EXPECT_EQ(DescribeRows(tree), "");
}

TEST_F(Tree, CreatesItemsWhenTheirParentOpens) {
    VoTreeControl& tree = Show(8);
    tree.SetRoot(std::make_unique<LazyItem>("made", 3));
    EXPECT_EQ(LazyItem::count, 1);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(DescribeRows(tree), "[made] a b");
    user.Press(kVoKeyDown);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(DescribeRows(tree), "made [a] a b b");

    VoXMLItem state;
    tree.SaveState(state);
    user.Press(kVoKeyHome);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(LazyItem::count, 1);
    tree.LoadState(state);
    EXPECT_EQ(DescribeRows(tree), "made [a] a b b");
    EXPECT_EQ(LazyItem::count, 5);
}

TEST_F(Tree, SavesOpenCheckedAndSelectedItems) {
    VoXMLItem state;
    {
        VoTreeControl& tree = Show(2, "itemchecks='1'");
        user.Click({20, 5}); // checks the root
        user.Press(kVoKeyEnd);
        user.Press(kVoKeyUp);
        user.Press(kVoKeyUp);
        tree.ToggleCheck(*tree.GetRoot()->GetChildren()[1]->GetChildren()[0]); // the item "hidden"
        EXPECT_EQ(DescribeRows(tree), "[deeper] two");
        EXPECT_TRUE(tree.SaveState(state));
    }
    VoTreeControl& tree = Show(2, "itemchecks='1'");
    tree.ToggleOpen(*tree.GetRoot());
    tree.LoadState(state);
    EXPECT_EQ(DescribeRows(tree), "[deeper] two");
    EXPECT_EQ(tree.GetRoot()->checkState, VoCheckBoxState::kOn);
    EXPECT_FALSE(tree.GetRoot()->GetChildren()[1]->isOpen);
    EXPECT_EQ(tree.GetRoot()->GetChildren()[1]->GetChildren()[0]->checkState, VoCheckBoxState::kOn);

    // If an item on the saved path no longer exists, its parent is selected.
    tree.RemoveItem(*tree.GetRoot()->GetChildren()[0]->GetChildren()[0], VoNotify::kNo);
    tree.LoadState(state);
    EXPECT_EQ(tree.GetSelectedItem()->GetName(), "one");
}

TEST(TreeItem, IsFoundByItsExactNameBeforeSimilarNames) {
    VoTreeControlItem root;
    for (const char16_t* name : {u"Ete", u"\u00c9t\u00e9"})
        root.AppendChild(
            std::make_unique<VoTreeControlItem>(VoContentDataRef({.text = VoString::FromWide(name)})));
    EXPECT_EQ(root.FindChild(VoString::FromWide(u"\u00c9t\u00e9")), root.GetChildren()[1].get());
    EXPECT_EQ(root.FindChild("ete"), root.GetChildren()[0].get());
    EXPECT_EQ(root.FindChild(""), nullptr);
}
