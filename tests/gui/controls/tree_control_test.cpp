#include "gui/controls/tree_control.h"

#include "support/gui_test.h"

namespace {

/// Items that exist only while they are open, like those of a folder.
class MadeItem final : public VoTreeItem {
public:
    explicit MadeItem(const VoString& name, int depth) : name_(name), depth_(depth) { ++count; }
    ~MadeItem() override { --count; }

    VoString GetName() const override { return name_; }
    VoContentDataRef GetContent() const override { return VoContentDataRef({.text = name_}); }
    bool HasChildren() const override { return depth_ > 0; }
    void EnsureChildren() override {
        if (!GetChildren().empty() || depth_ == 0)
            return;
        for (const char* name : {"a", "b"})
            Append(std::make_unique<MadeItem>(VoString::FromLiteral(name), depth_ - 1));
    }
    void ReleaseChildren() override { ClearChildren(); }

    static inline int count = 0;

private:
    VoString name_;
    int depth_;
};

constexpr int kRow = 16; // pixels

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
        tree.LoadXmlAttributes(Described("<treecontrol " + attributes + ">" + items + "</treecontrol>"));
        window->SetClientControl(&tree);
        tree.GetSelectionEvent().Connect(*window, [this] { ++selections; });
        tree.GetOpenEvent().Connect(*window, [this] { ++openings; });
        tree.GetCheckEvent().Connect(*window, [this] { ++checks; });
        window->Show();
        window->SetSize({200, rows * kRow});
        tree.SetFocus();
        desktop.Settle();
        return tree;
    }
    /// The rows in view, the selected one in brackets.
    static std::string View(const VoTreeControl& tree) {
        std::string view;
        for (const VoControlRow& row : tree.GetRows())
            view += (view.empty() ? "" : " ") + (row.state.isSelected && row.state.isCurrent
                                                     ? "[" + row.text.ToUTF8() + "]"
                                                     : row.text.ToUTF8());
        return view;
    }

    std::unique_ptr<VoWindow> window;
    int selections = 0;
    int openings = 0;
    int checks = 0;
};

} // namespace

TEST(TreeRow, HasItsPartsInTheColumnsOfItsDepth) {
    VoHostPlainStyle style;
    const VoRect row = {10, 32, 200, 47};
    const VoTreeRowLayout root = VoLayOutTreeRow(row, 1, 0, style);
    EXPECT_EQ(root.lines, (VoPoint{17, 39}));
    EXPECT_EQ(root.expander, (VoRect{13, 35, 22, 44}));
    EXPECT_EQ(root.content, 26);
    EXPECT_TRUE(root.checkBox.IsEmpty());
    const VoTreeRowLayout child = VoLayOutTreeRow(row, 2, 12, style);
    EXPECT_EQ(child.lines, (VoPoint{31, 39}));
    EXPECT_EQ(child.checkBox, (VoRect{40, 34, 51, 45}));
    EXPECT_EQ(child.content, 55);
}

TEST_F(Tree, MovesByKeys) {
    VoTreeControl& tree = Show(3);
    EXPECT_EQ(View(tree), "[root] one deep");
    hands.Press(kVoKeyDown);
    hands.Press(kVoKeyDown);
    hands.Press(kVoKeyDown);
    EXPECT_EQ(View(tree), "one deep [deeper]");
    hands.Press(kVoKeyUp);
    EXPECT_EQ(View(tree), "one [deep] deeper");
    EXPECT_EQ(selections, 4);
    hands.Press(kVoKeyEnd);
    EXPECT_EQ(View(tree), "deeper two [three]");
    hands.Press(kVoKeyDown);
    EXPECT_EQ(View(tree), "deeper two [three]");
    hands.Press(kVoKeyPageUp);
    EXPECT_EQ(View(tree), "[deep] deeper two");
    hands.Press(kVoKeyHome);
    selections = 0;
    hands.Press(kVoKeyPageUp);
    EXPECT_EQ(selections, 0);
    hands.Press(kVoKeyPageDown);
    EXPECT_EQ(selections, 1);
    EXPECT_EQ(View(tree), "one deep [deeper]");
    desktop.MoveMouse({1, 1});
    desktop.TurnWheel(-360);
    EXPECT_EQ(View(tree), "deep deeper [two]"); // one row, however far
    desktop.TurnWheel(119);
    EXPECT_EQ(View(tree), "deep deeper [two]");
}

TEST_F(Tree, OpensAndCloses) {
    VoTreeControl& tree = Show(8);
    hands.Click({100, 3 * kRow});
    EXPECT_EQ(View(tree), "root one deep [deeper] two three");
    hands.Click({20, kRow}); // the box before "one", in whose branch the selection lies
    EXPECT_EQ(View(tree), "root [one] two three");
    EXPECT_EQ(openings, 1);
    hands.Press(kVoKeySpace);
    EXPECT_EQ(View(tree), "root [one] deep deeper two three");
    hands.DoubleClick({100, 4 * kRow});
    EXPECT_EQ(View(tree), "root one deep deeper [two] hidden three");
    hands.DoubleClick({20, kRow}); // toggles twice
    EXPECT_EQ(View(tree), "root one deep deeper [two] hidden three");
    EXPECT_EQ(openings, 5);
    hands.Press(kVoKeyEnd);
    hands.Press(kVoKeyEnter); // has no children
    EXPECT_EQ(openings, 5);
    EXPECT_EQ(desktop.GetCursor().standard, VoStdCursor::kLink);
}

TEST_F(Tree, ChecksItems) {
    VoTreeControl& tree = Show(4, "itemchecks='1'",
                               "<item text='root' check='2'><item text='off' enabled='0' check='7'/>"
                               "<item text='plain' hascheckbox='0'/></item>");
    VoTreeItem& root = *tree.GetRoot();
    VoTreeItem& disabled = *root.GetChildren()[0];
    EXPECT_EQ(disabled.check, VoCheckBoxState::kGrayed);
    hands.Click({20, 5});
    EXPECT_EQ(root.check, VoCheckBoxState::kOff);
    hands.Press(kVoKeySpace);
    EXPECT_EQ(root.check, VoCheckBoxState::kOn);
    hands.Click({34, kRow + 5});
    EXPECT_EQ(disabled.check, VoCheckBoxState::kGrayed);
    EXPECT_EQ(checks, 2);
    hands.Click({34, 2 * kRow + 5});
    EXPECT_EQ(View(tree), "root off [plain]");
}

TEST_F(Tree, HidesItsRoot) {
    VoTreeControl& tree = Show(2, "showroot='0'");
    EXPECT_EQ(View(tree), "[one] deep");
    hands.Press(kVoKeyUp);
    EXPECT_EQ(tree.GetSelected(), tree.GetRoot());
    EXPECT_EQ(View(tree), "one deep");
    hands.Press(kVoKeyDown);
    EXPECT_EQ(View(tree), "[one] deep");
    hands.Press(kVoKeyDown);
    hands.Press(kVoKeyPageUp);
    EXPECT_EQ(View(tree), "[one] deep") << "no further than the first row";
}

TEST_F(Tree, ForgetsItemsThatEnd) {
    VoTreeControl& tree = Show(3);
    int heard = 0;
    tree.GetOpenEvent().Connect(*window, [&] { ++heard; });
    hands.Press(kVoKeyEnd);
    VoTreeItem& three = *tree.GetSelected();
    VoTreeItem& one = *tree.GetRoot()->GetChildren()[0];
    tree.ToggleOpen(one);
    tree.RemoveItem(one, VoNotify::kNo); // what it posted goes, too
    desktop.Settle();
    EXPECT_EQ(heard, 0);
    tree.RemoveItem(three, VoNotify::kNo);
    EXPECT_EQ(View(tree), "root [two]");
    tree.SetRoot(nullptr);
    EXPECT_EQ(tree.GetSelected(), nullptr);
    for (const std::uint32_t key : {kVoKeyUp, kVoKeyEnter, kVoKeyPageDown, kVoKeyEnd})
        hands.Press(key);
    EXPECT_EQ(View(tree), "");
}

TEST_F(Tree, MakesItemsWhenTheyAreNeeded) {
    VoTreeControl& tree = Show(8);
    tree.SetRoot(std::make_unique<MadeItem>("made", 3));
    EXPECT_EQ(MadeItem::count, 1);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(View(tree), "[made] a b");
    hands.Press(kVoKeyDown);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(View(tree), "made [a] a b b");

    VoXMLItem state;
    tree.SaveState(state);
    hands.Press(kVoKeyHome);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(MadeItem::count, 1);
    tree.LoadState(state);
    EXPECT_EQ(View(tree), "made [a] a b b");
    EXPECT_EQ(MadeItem::count, 5);
}

TEST_F(Tree, KeepsWhatIsOpenCheckedAndSelected) {
    VoXMLItem state;
    {
        VoTreeControl& tree = Show(2, "itemchecks='1'");
        hands.Click({20, 5}); // check the root
        hands.Press(kVoKeyEnd);
        hands.Press(kVoKeyUp);
        hands.Press(kVoKeyUp);
        tree.ToggleCheck(*tree.GetRoot()->GetChildren()[1]->GetChildren()[0]); // hidden
        EXPECT_EQ(View(tree), "[deeper] two");
        EXPECT_TRUE(tree.SaveState(state));
    }
    VoTreeControl& tree = Show(2, "itemchecks='1'");
    tree.ToggleOpen(*tree.GetRoot());
    tree.LoadState(state);
    EXPECT_EQ(View(tree), "[deeper] two");
    EXPECT_EQ(tree.GetRoot()->check, VoCheckBoxState::kOn);
    EXPECT_FALSE(tree.GetRoot()->GetChildren()[1]->isOpen);
    EXPECT_EQ(tree.GetRoot()->GetChildren()[1]->GetChildren()[0]->check, VoCheckBoxState::kOn);

    // The path ends where items are gone.
    tree.RemoveItem(*tree.GetRoot()->GetChildren()[0]->GetChildren()[0], VoNotify::kNo);
    tree.LoadState(state);
    EXPECT_EQ(tree.GetSelected()->GetName(), "one");
}

TEST(TreeItem, IsFoundByItsExactNameFirst) {
    VoTreeControlItem root;
    for (const char16_t* name : {u"Ete", u"\u00c9t\u00e9"})
        root.Append(
            std::make_unique<VoTreeControlItem>(VoContentDataRef({.text = VoString::FromWide(name)})));
    EXPECT_EQ(root.FindChild(VoString::FromWide(u"\u00c9t\u00e9")), root.GetChildren()[1].get());
    EXPECT_EQ(root.FindChild("ete"), root.GetChildren()[0].get());
    EXPECT_EQ(root.FindChild(""), nullptr);
}
