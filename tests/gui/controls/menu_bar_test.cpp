/*
 * Drives a menu bar with simulated mouse and key input and observes it from outside: by the number
 * of visible windows, the selected index and the list of chosen commands. The fixture builds a
 * window from a description and records each menu event, with -1 for an event that carries no
 * item. One visible window means that no menu is open; each open menu or submenu adds one. Input
 * is followed by event processing, because the checks rely on its effects being complete.
 */
#include "gui/controls/menu_bar.h"

#include "support/gui_test.h"

namespace {

TEST(MenuBarGeometryTest, LetsNeighborsOverlap) {
    constexpr int kWidths[] = {30, 40, 50};
    constexpr VoMenuBarItemSpacing kSpace = {4, 4, 2};
    EXPECT_EQ(VoGetMenuBarItemColumns(kWidths, 0, kSpace).first, 0);
    // An item is as wide as its content plus 4 + 4, and the next one starts 2 pixels before its
    // end: 30 + 8 - 2 = 36, then 36 + 40 + 8 - 2 = 82. The last column is inclusive: 82 + 50 + 8 -
    // 1 = 139.
    EXPECT_EQ(VoGetMenuBarItemColumns(kWidths, 1, kSpace).first, 36);
    EXPECT_EQ(VoGetMenuBarItemColumns(kWidths, 2, kSpace).first, 82);
    EXPECT_EQ(VoGetMenuBarItemColumns(kWidths, 2, kSpace).last, 139);
}

/// A menu bar above an empty window. Its items are "File" (27 pixels wide), "Help" (27 pixels wide, without a
/// menu) and "Edit".
class MenuBarTest : public GuiTest {
protected:
    MenuBarTest() {
        window->LoadXmlAttributes(
            ParseDescription("<window><top><menubar id='bar'><item text='File'><item text='Open' id='1'/>"
                             "<item text='More'><item text='Deep' id='2'/></item></item><item text='Help'/>"
                             "<item text='Edit'><item text='Copy' id='3'/></item></menubar></top>"
                             "<edit id='edit' posx='50' posy='50' sizex='50' sizey='20'/></window>"));
        GetMenuBar().GetMenuEvent().AddHandler({&target, [this](VoOnMenuParams& params) {
                                                    // An entry of the bar that has no menu reports an
                                                    // event without an item, which is recorded as -1.
                                                    chosenCommands.push_back(
                                                        params.item ? params.item->GetCommand() : -1);
                                                }});
        window->Show();
        window->Resize({300, 200});
        desktop.ProcessEvents();
    }
    // The cast is unchecked, so the id must belong to a menu bar in the description. It also needs
    // a living window, so don't call this after a test has reset `window`.
    VoMenuBar& GetMenuBar() { return static_cast<VoMenuBar&>(*window->Find("bar")); }
    // Dereferences the menu of the entry, so it must not be called for "Help" (index 1), which has
    // none.
    VoMenu& GetMenu(int entry) { return *GetMenuBar().GetItem(entry).GetMenu(); }

    // Points are relative to the window, whereas the desktop expects its own coordinates.
    void MoveMouse(VoPoint point) {
        desktop.MoveMouse(window->GetPosition() + point);
        desktop.ProcessEvents();
    }
    void Click(VoPoint point) { user.Click(window->GetPosition() + point); }
    std::size_t CountWindows() { return desktop.GetVisibleWindows().size(); }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoEventTarget target;
    std::vector<int> chosenCommands;
};

constexpr VoPoint kFile = {5, 5}, kHelp = {40, 5}, kEdit = {70, 5}, kEmptyArea = {250, 150};

TEST_F(MenuBarTest, OpensMenusBelowItsItems) {
    // Hovering only selects an item while no menu is open. After the click below, hovering also
    // switches from one open menu to another.
    MoveMouse(kEdit);
    EXPECT_EQ(GetMenuBar().GetSelectedIndex(), 2);
    EXPECT_EQ(CountWindows(), 1u);
    Click(kEdit);
    const VoRect menu = desktop.GetWindowRect(GetMenu(2)), frame = desktop.GetWindowRect(*window);
    EXPECT_EQ(menu.left, frame.left + GetMenuBar().GetItemRect(2).left);
    EXPECT_EQ(menu.top, frame.top + GetMenuBar().GetCurrentSize().y);
    MoveMouse(kFile);
    EXPECT_TRUE(GetMenu(0).IsWindowVisible());
    EXPECT_FALSE(GetMenu(2).IsWindowVisible());
    // A click on the item whose menu is open closes that menu, so the next click opens it again.
    Click(kFile);
    EXPECT_EQ(CountWindows(), 1u);

    Click(kFile);
    Click({10, GetMenuBar().GetCurrentSize().y + 5});
    EXPECT_EQ(chosenCommands, (std::vector{1}));
    EXPECT_EQ(GetMenuBar().GetSelectedIndex(), -1);
    Click(kHelp);
    EXPECT_EQ(chosenCommands, (std::vector{1, -1}));
    EXPECT_EQ(CountWindows(), 1u);
}

TEST_F(MenuBarTest, ChoosesTheItemWhereTheButtonIsReleased) {
    MoveMouse(kFile);
    desktop.PressButton(VoClick::kLeft);
    // The point has the x position of "Edit" but lies below the bar, so the menu of "File" must
    // stay open while the button is held.
    MoveMouse({70, GetMenuBar().GetCurrentSize().y + 5}); // below another item, to the right of the menu
    EXPECT_TRUE(GetMenu(0).IsWindowVisible());
    MoveMouse({10, GetMenuBar().GetCurrentSize().y + 5});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(chosenCommands, (std::vector{1}));
    EXPECT_EQ(CountWindows(), 1u);
}

TEST_F(MenuBarTest, IgnoresSmallMouseMovementsInAClick) {
    desktop.SetWorkAreas({{0, 0, 79, 20}}); // no space below or beside the item, so the menu covers it
    MoveMouse(kFile);
    desktop.PressButton(VoClick::kLeft);
    // The menu has to be open before the mouse moves. The release then happens over the menu and
    // could choose "Open" if a movement of one pixel counted as dragging.
    desktop.ProcessEvents();
    MoveMouse(kFile + VoPoint{1, 0});
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(chosenCommands, std::vector<int>());
    EXPECT_TRUE(GetMenu(0).IsWindowVisible());
}

TEST_F(MenuBarTest, ClosesItsMenuByADoubleClick) {
    Click(kFile);
    EXPECT_EQ(CountWindows(), 2u);
    desktop.PressButtonForDoubleClick(VoClick::kLeft);
    desktop.ReleaseButton(VoClick::kLeft);
    desktop.ProcessEvents();
    EXPECT_EQ(CountWindows(), 1u);
}

TEST_F(MenuBarTest, IsUsedByKeys) {
    GetMenuBar().SetFocus();
    EXPECT_EQ(GetMenuBar().GetSelectedIndex(), 0);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(CountWindows(), 2u);
    user.Press(kVoKeyRight);
    EXPECT_EQ(CountWindows(), 1u) << "this item has no menu";
    user.Press(kVoKeyRight);
    // The selection is already at "Edit", the last item, and stays there; wrapping around would
    // show the menu of "File". The menu opened without Enter, although "Help" in between has none.
    user.Press(kVoKeyRight);
    EXPECT_TRUE(GetMenu(2).IsWindowVisible());
    user.Press(kVoKeyEscape);
    EXPECT_EQ(CountWindows(), 1u);
    // Escape closes the menu but keeps the item selected, so that Enter can open it again.
    EXPECT_EQ(GetMenuBar().GetSelectedIndex(), 2);
    user.Press(kVoKeyEnter);
    user.Press(kVoKeyLeft);
    user.Press(kVoKeyLeft);
    // "Open" is selected when the menu appears. Down goes to "More" and opens its submenu, Right
    // enters it at "Deep", and Enter chooses command 2.
    user.Press(kVoKeyDown);
    user.Press(kVoKeyRight);
    user.Press(kVoKeyEnter);
    EXPECT_EQ(chosenCommands, (std::vector{2}));

    GetMenuBar().SelectItem(0);
    user.Press(kVoKeyEnter);
    user.Press(kVoKeyDown);
    user.Press(kVoKeyRight);
    user.Press(kVoKeyRight);
    EXPECT_EQ(GetMenuBar().GetSelectedIndex(), 1)
        << "the right arrow key leaves the submenu for the next item";
    user.Press(kVoKeyEnter);
    EXPECT_EQ(chosenCommands, (std::vector{2, -1})) << "an item without a menu is a command";
}

TEST_F(MenuBarTest, ClosesItsMenusByAClickOutside) {
    // The second round also shows that the bar can open its menu again after the first click
    // outside.
    for (const VoPoint point : {kEmptyArea, VoPoint{60, 80}}) {
        Click(kFile);
        EXPECT_EQ(CountWindows(), 2u);
        Click(point);
        EXPECT_EQ(CountWindows(), 1u);
        MoveMouse(kEdit);
        EXPECT_EQ(CountWindows(), 1u) << "hovering must no longer open menus";
    }
}

TEST_F(MenuBarTest, ClosesItsMenusWhenTheApplicationIsDeactivated) {
    Click(kFile);
    user.Press(kVoKeyDown); // selects "More", which opens its submenu
    desktop.SetApplicationActive(false);
    desktop.ProcessEvents();
    EXPECT_EQ(CountWindows(), 1u);
    EXPECT_FALSE(window->IsActive());
    desktop.SetApplicationActive(true);
    EXPECT_TRUE(window->IsActive());
}

TEST_F(MenuBarTest, SurvivesTheDestructionOfAMenuThatItDoesNotOwn) {
    auto menu = std::make_unique<VoMenu>();
    VoMenuBarItem& entry = GetMenuBar().AddItem(VoContentDataRef({.text = VoString("Other")}), *menu);
    // The new item needs a layout before a click at x = 100 can reach it.
    window->UpdateLayout();
    Click({100, 5});
    EXPECT_EQ(CountWindows(), 2u);
    // The menu is destroyed while it is open. The entry must then forget it and act like an item
    // without a menu, so the next click reports -1.
    menu = nullptr;
    EXPECT_EQ(entry.GetMenu(), nullptr);
    Click({100, 5});
    EXPECT_EQ(chosenCommands, (std::vector{-1}));
}

TEST_F(MenuBarTest, CanBeDestroyedWithAnOpenMenu) {
    Click(kFile);
    user.Press(kVoKeyDown);
    EXPECT_EQ(CountWindows(), 3u);
    // Destroys the bar together with the window while the menu and its submenu are open, which
    // must remove all three windows.
    window = nullptr;
    EXPECT_EQ(CountWindows(), 0u);
}

} // namespace
