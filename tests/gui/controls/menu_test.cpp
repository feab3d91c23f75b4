/*
 * Runs a popup menu modally and checks its result, its chosen command and its place on the screen.
 * `ShowModal` doesn't return until the menu closes, so each test hands over its input beforehand
 * as a list of actions that run while the menu is open. A result of 1 comes with the chosen
 * command and 2 with -1 for a canceled menu. The same menu object is shown repeatedly within a
 * test, so its selection carries over from one call to the next. Rows are 16 pixels high unless a
 * test sets another height.
 */
#include "gui/controls/menu.h"

#include "gui/controls/button.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

namespace {

class MenuTest : public GuiTest {
protected:
    MenuTest() {
        window->Show();
        window->Resize({300, 200});
        desktop.ProcessEvents();
        menu.LoadXmlAttributes(ParseDescription(
            "<menu><item text='Cut' id='10'/><item text='Off' id='11'/>"
            "<item text='More'><item text='Up' id='20'/><item text='Down' id='21'/></item></menu>"));
        // Keeps "Off" in the menu as an item that can be clicked but not chosen.
        menu.GetItem(1).isEnabled = false;
    }

    /// Shows the menu with its corner at (50, 60) and executes the actions. Returns the result of `ShowModal`
    /// and the chosen command.
    std::pair<int, int> ShowMenu(std::vector<std::function<void()>> actions, VoPoint point = {50, 60}) {
        // The menu opens at the mouse, so the mouse must be in place before it is shown.
        desktop.MoveMouse(point);
        // Needs a name: a temporary object would be destroyed before `ShowModal` starts, and the
        // actions with it.
        const DesktopActions input(desktop, std::move(actions));
        const int result = menu.ShowModal(window.get());
        return {result, menu.GetChosenCommand()};
    }
    /// Makes the test fail. As the last action, it only runs if no earlier action has closed the menu.
    static void FailIfStillOpen() { ADD_FAILURE() << "the menu is still open"; }
    // The key is captured by value because the action runs long after this method has returned.
    std::function<void()> PressKey(std::uint32_t key) {
        return [this, key] { user.Press(key); };
    }
    // Takes desktop coordinates, not positions within the window or the menu. With the menu at
    // (50, 60), y = 65 is in the first row, 65 + 16 in the second and 65 + 32 in the third.
    std::function<void()> Click(VoPoint point) {
        return [this, point] { user.Click(point); };
    }
    // The newest window comes last, so this is the submenu if one is open and otherwise the menu.
    // At least one window must be visible.
    VoRect GetTopWindow() { return desktop.GetWindowRect(*desktop.GetVisibleWindows().back()); }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoMenu menu;
};

constexpr std::pair kCanceled = {2, -1};

TEST_F(MenuTest, ReturnsTheChosenCommand) {
    EXPECT_EQ(ShowMenu({Click({60, 65})}), std::pair(1, 10));
    EXPECT_EQ(ShowMenu({PressKey(kVoKeyEnter)}), std::pair(1, 10));
    EXPECT_EQ(ShowMenu({PressKey(kVoKeyEscape), FailIfStillOpen}), kCanceled);
    // The click on "Off" leaves the menu open, and only Escape ends it.
    EXPECT_EQ(ShowMenu({Click({60, 65 + 16}), PressKey(kVoKeyEscape)}), kCanceled)
        << "disabled items can't be chosen";
    EXPECT_EQ(ShowMenu({}), kCanceled) << "without input, the menu must close";
    EXPECT_EQ(desktop.GetVisibleWindows().size(), 1u);
    EXPECT_EQ(desktop.GetActiveWindow(), window.get());
}

TEST_F(MenuTest, OpensAtTheMouseOrBelowItsOwner) {
    auto& button = window->Add<VoButton>("button");
    button.SetSize({80, 20});
    desktop.ProcessEvents();
    const VoRect windowRect = desktop.GetWindowRect(*window);
    for (const VoPoint mouse :
         {VoPoint{windowRect.left + 200, windowRect.top + 150}, {windowRect.left + 3, windowRect.top + 4}}) {
        desktop.MoveMouse(mouse);
        const bool isOver = button.GetOwnRect().Contains(mouse - VoPoint{windowRect.left, windowRect.top});
        // The button fills the upper left 80 by 20 pixels of the window. The mouse at (200, 150)
        // is outside, so the menu opens at the lower left corner of the button, 20 pixels down.
        // The mouse at (3, 4) is inside, so the menu opens right there.
        const VoPoint point = isOver ? mouse : VoPoint{windowRect.left, windowRect.top + 20};
        const DesktopActions input(desktop, {[&] {
                                       const VoRect shown = desktop.GetWindowRect(menu);
                                       EXPECT_EQ((VoPoint{shown.left, shown.top}), point);
                                   }});
        menu.ShowModal(&button);
    }
}

TEST_F(MenuTest, ClosesByAClickOutside) {
    EXPECT_EQ(ShowMenu({Click({5, 5}), FailIfStillOpen}), kCanceled);
    EXPECT_EQ(ShowMenu({Click({1500, 900}), FailIfStillOpen}), kCanceled);
    // Hovering over "More" opens its submenu, so the click must close two menus.
    EXPECT_EQ(ShowMenu({[&] {
                            desktop.MoveMouse({60, 65 + 32});
                        },
                        Click({5, 5}), FailIfStillOpen}),
              kCanceled)
        << "while a submenu is open";
    EXPECT_EQ(desktop.GetVisibleWindows().size(), 1u);
}

TEST_F(MenuTest, OpensSubmenus) {
    const auto expectWindowCount = [&](std::size_t windowCount) {
        // The count is copied because the parameter is gone when the action runs. A reference to
        // it would dangle.
        return [&, windowCount] { EXPECT_EQ(desktop.GetVisibleWindows().size(), windowCount); };
    };
    VoRect menuRect, submenuRect;
    // The rectangles are taken while both menus are open; they are compared after `ShowMenu` has
    // returned, when neither is visible.
    const auto measure = [&] {
        menuRect = desktop.GetWindowRect(menu);
        submenuRect = GetTopWindow();
    };
    const VoPoint submenuItem = {60, 65 + 32};
    EXPECT_EQ(
        ShowMenu({[&] { desktop.MoveMouse(submenuItem); }, expectWindowCount(3), measure, PressKey(kVoKeyUp),
                  PressKey(kVoKeyUp), expectWindowCount(2), PressKey(kVoKeyDown), PressKey(kVoKeyDown),
                  expectWindowCount(3), PressKey(kVoKeyRight), PressKey(kVoKeyDown), PressKey(kVoKeyEnter)}),
        std::pair(1, 21));
    // The right edge is inclusive, so + 1 places the submenu beside the menu without a gap. Its
    // top is level with the third row.
    EXPECT_EQ(submenuRect.left, menuRect.right + 1);
    EXPECT_EQ(submenuRect.top, menuRect.top + 2 * menu.GetItemHeight());

    // Clicking an item with a submenu opens it instead of ending the menu. Left closes only the
    // submenu, and the keys then work in the menu again.
    EXPECT_EQ(ShowMenu({Click(submenuItem), expectWindowCount(3), PressKey(kVoKeyRight), PressKey(kVoKeyLeft),
                        expectWindowCount(2), PressKey(kVoKeyUp), PressKey(kVoKeyUp), PressKey(kVoKeyEnter)}),
              std::pair(1, 10));
    EXPECT_EQ(ShowMenu({Click(submenuItem), PressKey(kVoKeyRight), PressKey(kVoKeyEscape), FailIfStillOpen}),
              kCanceled)
        << "Escape closes all menus";
    EXPECT_EQ(desktop.GetVisibleWindows().size(), 1u);
}

TEST_F(MenuTest, StaysOnItsScreen) {
    VoRect point;
    // A menu with its corner at (1910, 1070) would leave the screen of 1920 by 1080 pixels, so it
    // is moved back until it ends at the last pixel.
    ShowMenu({[&] { point = GetTopWindow(); }}, {1910, 1070});
    EXPECT_EQ(point.right, 1919);
    EXPECT_EQ(point.bottom, 1079);

    VoRect menuRect, submenuRect;
    ShowMenu({[&] {
                  desktop.MoveMouse({1910, 65 + 32});
              },
              [&] {
                  menuRect = desktop.GetWindowRect(menu);
                  submenuRect = GetTopWindow();
              }},
             {1910, 60});
    EXPECT_EQ(menuRect.right, 1919);
    EXPECT_EQ(submenuRect.right, menuRect.left - 1) << "the submenu opens on the other side";

    desktop.SetWorkAreas({{0, 0, 999, 599}});
    menu.ClearItems();
    for (int command = 0; command < 70; ++command)
        menu.AddItem(VoContentDataRef({.text = VoString("Item")}), command);
    menu.SetItemHeight(20);
    ShowMenu({[&] { point = GetTopWindow(); }});
    // A column has room for 600 / 20 = 30 rows, so 70 items need three columns. Spread over them
    // they take 24 rows, which gives a height of 24 * 20 = 480.
    EXPECT_EQ(menu.GetColumnCount(), 3);
    EXPECT_EQ(point.GetHeight(), 480);

    // The area is now too narrow for more columns, so the menu gets a scroll bar. Its height is 30
    // full rows, 600 of the 610 pixels.
    desktop.SetWorkAreas({{0, 0, 99, 609}});
    menu.Find("VScrollBar")->SetSize({10, 0}); // the style of the tests has no width for it
    EXPECT_EQ(ShowMenu({[&] {
                            point = GetTopWindow();
                            user.Click({point.right - 4, 590}); // the scroll bar
                        },
                        [&] {
                            // y = 590 is in the last of the 30 rows. Command 68 there means that
                            // the click on the scroll bar made item 39 the first visible one: 39 +
                            // 29 = 68.
                            user.Click({point.left + 10, 590});
                        }}),
              std::pair(1, 68))
        << "the mouse reaches the last row of a menu that is too long";
    EXPECT_EQ(point.GetHeight(), 600);
}

TEST_F(MenuTest, MovesThroughColumnsByKeys) {
    menu.ClearItems();
    for (int command = 0; command < 7; ++command)
        menu.AddItem(VoContentDataRef({.text = VoString("Item")}), command);
    // The items form the rows 0 1 2, 3 4 5 and 6, so moving up from item 5 leads to item 2.
    menu.SetColumnCount(3);
    menu.SetSelected(3, VoNotify::kNo);
    EXPECT_EQ(ShowMenu({PressKey(kVoKeyEnter)}), std::pair(1, 3)) << "the old selection is kept";
    EXPECT_EQ(ShowMenu({PressKey(kVoKeyLeft), PressKey(kVoKeyRight), PressKey(kVoKeyRight),
                        PressKey(kVoKeyRight), PressKey(kVoKeyEnter)}),
              std::pair(1, 5))
        << "the selection stops at the last column";
    EXPECT_EQ(
        ShowMenu({[&] { desktop.PressKey(kVoKeyEnter, true); }, PressKey(kVoKeyUp), PressKey(kVoKeyEnter)}),
        std::pair(1, 2))
        << "repetitions of the key that opened the menu are ignored";
    EXPECT_EQ(ShowMenu({PressKey(kVoKeyPageDown), PressKey(kVoKeyEnter)}), std::pair(1, 6));
    EXPECT_EQ(ShowMenu({PressKey(kVoKeyPageUp), PressKey(kVoKeyEnter)}), std::pair(1, 0));
}

TEST_F(MenuTest, IgnoresAMouseThatDoesNotMove) {
    menu.SetSelected(2, VoNotify::kNo);
    const VoPoint first = {60, 65};
    EXPECT_EQ(ShowMenu({[&] {
                            // Moves the menu so that its first row lies under the resting mouse,
                            // then reports the same mouse position again. If that counted as a
                            // movement, "Cut" would be selected and Right would not enter the
                            // submenu of "More".
                            menu.SetWindowPosition({50, 60}), desktop.MoveMouse(first);
                        },
                        PressKey(kVoKeyRight), PressKey(kVoKeyEnter)},
                       first),
              std::pair(1, 20))
        << "the keys must start at the third item";
}

TEST_F(MenuTest, ClosesIfItsOwnerIsDestroyed) {
    EXPECT_EQ(ShowMenu({[&] {
                            desktop.MoveMouse({60, 65 + 32});
                        },
                        [&] { window = nullptr; }, FailIfStillOpen}),
              kCanceled);
    EXPECT_TRUE(desktop.GetVisibleWindows().empty());
}

} // namespace
