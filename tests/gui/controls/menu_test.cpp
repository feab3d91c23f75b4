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
        desktop.Settle();
        menu.LoadXmlAttributes(Described(
            "<menu><item text='Cut' id='10'/><item text='Off' id='11'/>"
            "<item text='More'><item text='Up' id='20'/><item text='Down' id='21'/></item></menu>"));
        menu.GetItem(1).isEnabled = false;
    }

    /// The answer of the menu, shown with its corner at (50, 60), and the command that was chosen.
    std::pair<int, int> Run(std::vector<std::function<void()>> actions, VoPoint place = {50, 60}) {
        desktop.MoveMouse(place);
        const DesktopActions input(desktop, std::move(actions));
        const int answer = menu.ShowModal(window.get());
        return {answer, menu.GetChosenCommand()};
    }
    std::function<void()> Key(std::uint32_t key) {
        return [this, key] { hands.Press(key); };
    }
    std::function<void()> Click(VoPoint place) {
        return [this, place] { hands.Click(place); };
    }
    VoRect GetTopWindow() { return desktop.GetWindowRect(*desktop.GetShownWindows().back()); }

    std::unique_ptr<VoWindow> window = MakeWindow();
    VoMenu menu;
};

constexpr std::pair kNothing = {2, -1};

TEST_F(MenuTest, AnswersWhatWasChosen) {
    EXPECT_EQ(Run({Click({60, 65})}), std::pair(1, 10));
    EXPECT_EQ(Run({Key(kVoKeyEnter)}), std::pair(1, 10));
    EXPECT_EQ(Run({Key(kVoKeyEscape)}), kNothing);
    EXPECT_EQ(Run({Click({60, 65 + 16}), Key(kVoKeyEscape)}), kNothing) << "a disabled item";
    EXPECT_EQ(Run({}), kNothing) << "nobody is there";
    EXPECT_EQ(desktop.GetShownWindows().size(), 1u);
    EXPECT_EQ(desktop.GetActiveWindow(), window.get());
}

TEST_F(MenuTest, OpensBelowAControlThatIsUsedByKeyboard) {
    auto& button = window->Add<VoButton>("button");
    button.SetSize({80, 20});
    desktop.Settle();
    const VoRect around = desktop.GetWindowRect(*window);
    for (const VoPoint mouse :
         {VoPoint{around.left + 200, around.top + 150}, {around.left + 3, around.top + 4}}) {
        desktop.MoveMouse(mouse);
        const bool isOver = button.GetOwnRect().Contains(mouse - VoPoint{around.left, around.top});
        const VoPoint place = isOver ? mouse : VoPoint{around.left, around.top + 20};
        const DesktopActions input(desktop, {[&] {
                                       const VoRect shown = desktop.GetWindowRect(menu);
                                       EXPECT_EQ((VoPoint{shown.left, shown.top}), place);
                                   }});
        menu.ShowModal(&button);
    }
}

TEST_F(MenuTest, EndsWhenSomethingElseIsClicked) {
    EXPECT_EQ(Run({Click({5, 5})}), kNothing);
    EXPECT_EQ(Run({Click({1500, 900})}), kNothing);
    EXPECT_EQ(Run({[&] {
                       desktop.MoveMouse({60, 65 + 32});
                   },
                   Click({5, 5})}),
              kNothing)
        << "a submenu is open";
    EXPECT_EQ(desktop.GetShownWindows().size(), 1u);
}

TEST_F(MenuTest, OpensSubmenus) {
    const auto look = [&](std::size_t windowCount) {
        return [&, windowCount] { EXPECT_EQ(desktop.GetShownWindows().size(), windowCount); };
    };
    VoRect own, below;
    const auto measure = [&] {
        own = desktop.GetWindowRect(menu);
        below = GetTopWindow();
    };
    const VoPoint more = {60, 65 + 32};
    EXPECT_EQ(
        Run({[&] { desktop.MoveMouse(more); }, look(3), measure, Key(kVoKeyUp), Key(kVoKeyUp), look(2),
             Key(kVoKeyDown), Key(kVoKeyDown), look(3), Key(kVoKeyRight), Key(kVoKeyDown), Key(kVoKeyEnter)}),
        std::pair(1, 21));
    EXPECT_EQ(below.left, own.right + 1);
    EXPECT_EQ(below.top, own.top + 2 * menu.GetItemHeight());

    EXPECT_EQ(Run({Click(more), look(3), Key(kVoKeyRight), Key(kVoKeyLeft), look(2), Key(kVoKeyUp),
                   Key(kVoKeyUp), Key(kVoKeyEnter)}),
              std::pair(1, 10));
    EXPECT_EQ(Run({Click(more), Key(kVoKeyRight), Key(kVoKeyEscape)}), kNothing) << "all of them close";
    EXPECT_EQ(desktop.GetShownWindows().size(), 1u);
}

TEST_F(MenuTest, StaysOnItsScreen) {
    VoRect place;
    Run({[&] { place = GetTopWindow(); }}, {1910, 1070});
    EXPECT_EQ(place.right, 1919);
    EXPECT_EQ(place.bottom, 1079);

    VoRect own, below;
    Run({[&] {
             desktop.MoveMouse({1910, 65 + 32});
         },
         [&] {
             own = desktop.GetWindowRect(menu);
             below = GetTopWindow();
         }},
        {1910, 60});
    EXPECT_EQ(own.right, 1919);
    EXPECT_EQ(below.right, own.left - 1) << "a submenu finds its room on the other side";

    desktop.SetWorkAreas({{0, 0, 999, 599}});
    menu.ClearItems();
    for (int command = 0; command < 70; ++command)
        menu.AddItem(VoContentDataRef({.text = VoString("Item")}), command);
    menu.SetItemHeight(20);
    Run({[&] { place = GetTopWindow(); }});
    EXPECT_EQ(menu.GetColumnCount(), 3);
    EXPECT_EQ(place.GetHeight(), 480);
}

TEST_F(MenuTest, IsUsedByKeysInAllItsColumns) {
    menu.ClearItems();
    for (int command = 0; command < 7; ++command)
        menu.AddItem(VoContentDataRef({.text = VoString("Item")}), command);
    menu.SetColumnCount(3);
    menu.SetSelected(3, VoNotify::kNo);
    EXPECT_EQ(Run({Key(kVoKeyEnter)}), std::pair(1, 3)) << "what was selected before";
    EXPECT_EQ(Run({Key(kVoKeyLeft), Key(kVoKeyRight), Key(kVoKeyRight), Key(kVoKeyRight), Key(kVoKeyEnter)}),
              std::pair(1, 5))
        << "no further than the last column";
    EXPECT_EQ(Run({[&] { desktop.PressKey(kVoKeyEnter, true); }, Key(kVoKeyUp), Key(kVoKeyEnter)}),
              std::pair(1, 2))
        << "the key that opened the menu is still held";
    EXPECT_EQ(Run({Key(kVoKeyPageDown), Key(kVoKeyEnter)}), std::pair(1, 6));
    EXPECT_EQ(Run({Key(kVoKeyPageUp), Key(kVoKeyEnter)}), std::pair(1, 0));
}

TEST_F(MenuTest, SelectsNothingUnderAMouseThatRests) {
    menu.SetSelected(2, VoNotify::kNo);
    const VoPoint first = {60, 65};
    EXPECT_EQ(Run({[&] {
                       menu.SetWindowPosition({50, 60}), desktop.MoveMouse(first);
                   },
                   Key(kVoKeyUp), Key(kVoKeyUp), Key(kVoKeyEnter)},
                  first),
              std::pair(1, 10))
        << "from the third item, not from the first";
}

TEST_F(MenuTest, MayLoseItsOwner) {
    EXPECT_EQ(Run({[&] { desktop.MoveMouse({60, 65 + 32}); }, [&] { window = nullptr; }}), kNothing);
    EXPECT_TRUE(desktop.GetShownWindows().empty());
}

} // namespace
