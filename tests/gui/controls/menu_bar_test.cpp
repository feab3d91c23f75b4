#include "gui/controls/menu_bar.h"

#include "support/gui_test.h"

namespace {

TEST(MenuBarGeometryTest, LetsNeighboursOverlap) {
    constexpr int kWidths[] = {30, 40, 50};
    constexpr VoEntrySpace kSpace = {4, 4, 2};
    EXPECT_EQ(VoPlaceEntry(kWidths, 0, kSpace).first, 0);
    EXPECT_EQ(VoPlaceEntry(kWidths, 1, kSpace).first, 36);
    EXPECT_EQ(VoPlaceEntry(kWidths, 2, kSpace).first, 82);
    EXPECT_EQ(VoPlaceEntry(kWidths, 2, kSpace).last, 139);
}

/// Entries "File" (27 wide), "Help" (27 wide, no menu) and "Edit", over an empty window.
class MenuBarTest : public GuiTest {
protected:
    MenuBarTest() {
        window->LoadXmlAttributes(
            Described("<window><top><menubar id='bar'><item text='File'><item text='Open' id='1'/>"
                      "<item text='More'><item text='Deep' id='2'/></item></item><item text='Help'/>"
                      "<item text='Edit'><item text='Copy' id='3'/></item></menubar></top>"
                      "<edit id='edit' posx='50' posy='50' sizex='50' sizey='20'/></window>"));
        bar().GetMenuEvent().AddHandler({&target, [this](VoOnMenuParams& params) {
                                             chosen.push_back(params.item ? params.item->GetCommand() : -1);
                                         }});
        window->Show();
        window->Resize({300, 200});
        desktop.Settle();
    }
    VoMenuBar& bar() { return static_cast<VoMenuBar&>(*window->Find("bar")); }
    VoMenu& MenuOf(int entry) { return *bar().GetItem(entry).GetMenu(); }

    void Move(VoPoint place) {
        desktop.MoveMouse(window->GetPosition() + place);
        desktop.Settle();
    }
    void Click(VoPoint place) { hands.Click(window->GetPosition() + place); }
    std::size_t CountWindows() { return desktop.GetShownWindows().size(); }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoEventTarget target;
    std::vector<int> chosen;
};

constexpr VoPoint kFile = {5, 5}, kHelp = {40, 5}, kEdit = {70, 5}, kNowhere = {250, 150};

TEST_F(MenuBarTest, OpensMenusBelowItsEntries) {
    Move(kEdit);
    EXPECT_EQ(bar().GetSelected(), 2);
    EXPECT_EQ(CountWindows(), 1u);
    Click(kEdit);
    const VoRect menu = desktop.GetWindowRect(MenuOf(2)), frame = desktop.GetWindowRect(*window);
    EXPECT_EQ(menu.left, frame.left + bar().GetItemRect(2).left);
    EXPECT_EQ(menu.top, frame.top + bar().GetShownSize().y);
    Move(kFile);
    EXPECT_TRUE(MenuOf(0).IsWindowVisible());
    EXPECT_FALSE(MenuOf(2).IsWindowVisible());
    Click(kFile);
    EXPECT_EQ(CountWindows(), 1u);

    Click(kFile);
    Click({10, bar().GetShownSize().y + 5});
    EXPECT_EQ(chosen, (std::vector{1}));
    EXPECT_EQ(bar().GetSelected(), -1);
    Click(kHelp);
    EXPECT_EQ(chosen, (std::vector{1, -1}));
    EXPECT_EQ(CountWindows(), 1u);
}

TEST_F(MenuBarTest, ChoosesWhereAHeldButtonIsReleased) {
    Move(kFile);
    desktop.PressButton(VoClick::kLeft);
    Move({70, bar().GetShownSize().y + 5}); // below another entry, beside the menu
    EXPECT_TRUE(MenuOf(0).IsWindowVisible());
    Move({10, bar().GetShownSize().y + 5});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(chosen, (std::vector{1}));
    EXPECT_EQ(CountWindows(), 1u);
}

TEST_F(MenuBarTest, TakesNoTremorForAChoice) {
    desktop.SetWorkAreas({{0, 0, 1919, 30}}); // no room below the bar: the menu lies over it
    Move(kFile);
    desktop.PressButton(VoClick::kLeft);
    desktop.Settle();
    Move(kFile + VoPoint{1, 0});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(chosen, std::vector<int>());
    EXPECT_TRUE(MenuOf(0).IsWindowVisible());
}

TEST_F(MenuBarTest, ClosesItsMenuByAQuickSecondClick) {
    Click(kFile);
    EXPECT_EQ(CountWindows(), 2u);
    desktop.DoubleClickButton(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.Settle();
    EXPECT_EQ(CountWindows(), 1u);
}

TEST_F(MenuBarTest, WorksByKeys) {
    bar().SetFocus();
    EXPECT_EQ(bar().GetSelected(), 0);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(CountWindows(), 2u);
    hands.Press(kVoKeyRight);
    EXPECT_EQ(CountWindows(), 1u) << "an entry without a menu";
    hands.Press(kVoKeyRight);
    hands.Press(kVoKeyRight);
    EXPECT_TRUE(MenuOf(2).IsWindowVisible());
    hands.Press(kVoKeyEscape);
    EXPECT_EQ(CountWindows(), 1u);
    EXPECT_EQ(bar().GetSelected(), 2);
    hands.Press(kVoKeyEnter);
    hands.Press(kVoKeyLeft);
    hands.Press(kVoKeyLeft);
    hands.Press(kVoKeyDown);
    hands.Press(kVoKeyRight);
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(chosen, (std::vector{2}));

    bar().SelectItem(0);
    hands.Press(kVoKeyEnter);
    hands.Press(kVoKeyDown);
    hands.Press(kVoKeyRight);
    hands.Press(kVoKeyRight);
    EXPECT_EQ(bar().GetSelected(), 1) << "from a submenu to the next entry";
    hands.Press(kVoKeyEnter);
    EXPECT_EQ(chosen, (std::vector{2, -1})) << "an entry without a menu is a command";
}

TEST_F(MenuBarTest, ClosesItsMenusWhenSomethingElseIsClicked) {
    for (const VoPoint place : {kNowhere, VoPoint{60, 80}}) {
        Click(kFile);
        EXPECT_EQ(CountWindows(), 2u);
        Click(place);
        EXPECT_EQ(CountWindows(), 1u);
        Move(kEdit);
        EXPECT_EQ(CountWindows(), 1u) << "entries open no menus any more";
    }
}

TEST_F(MenuBarTest, ClosesItsMenusWhenThePersonGoesToAnotherProgram) {
    Click(kFile);
    hands.Press(kVoKeyDown); // with a submenu
    desktop.SetInFront(false);
    desktop.Settle();
    EXPECT_EQ(CountWindows(), 1u);
    EXPECT_FALSE(window->IsActive());
    desktop.SetInFront(true);
    EXPECT_TRUE(window->IsActive());
}

TEST_F(MenuBarTest, OutlivesMenusOfOthers) {
    auto menu = std::make_unique<VoMenu>();
    VoMenuBarItem& entry = bar().AddItem(VoContentDataRef({.text = VoString("Other")}), *menu);
    window->UpdateLayout();
    Click({100, 5});
    EXPECT_EQ(CountWindows(), 2u);
    menu = nullptr;
    EXPECT_EQ(entry.GetMenu(), nullptr);
    Click({100, 5});
    EXPECT_EQ(chosen, (std::vector{-1}));
}

TEST_F(MenuBarTest, MayEndWithAMenuOpen) {
    Click(kFile);
    hands.Press(kVoKeyDown);
    EXPECT_EQ(CountWindows(), 3u);
    window = nullptr;
    EXPECT_EQ(CountWindows(), 0u);
}

} // namespace
