/*
 * Checks splitters, tab sets and zoomers: how they divide their pixels, react to input, and save
 * and load their state. ShowControl adds a control as the client of the fixture's window, connects
 * its change event to changeCount and runs the layout, so tests can compare exact rectangles right
 * away. The last test uses windows of its own and checks that a drag ends when a modal dialog gets
 * the button's release.
 */
#include "gui/controls/scroll_bar.h"
#include "gui/controls/splitter.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/zoomer.h"
#include "support/desktop_actions.h"
#include "support/gui_test.h"

#include <cmath>
#include <sstream>

namespace {

class Containers : public GuiTest {
protected:
    /// Creates a control that fills the window.
    template <class Control, class... Arguments>
    Control& ShowControl(VoPoint size, Arguments&&... arguments) {
        Control& control = window->Add<Control>("control", std::forward<Arguments>(arguments)...);
        // Without this, the detected minimal size could keep the window from getting exactly the
        // size that the rectangles in the tests rely on.
        window->GetOptions().autoDetectMinimalSize = false;
        window->SetClientControl(&control);
        control.GetLayoutHints().stretchFactor = {100, 100};
        control.GetChangeEvent().Connect(*window, [this] { ++changeCount; });
        control.UpdateMinimalSize(); // includes the children that the control has created itself
        window->SetSize(size);
        window->Show();
        desktop.ProcessEvents();
        return control;
    }

    std::unique_ptr<VoWindow> window = MakeWindow();
    int changeCount = 0;
};

std::string Join(const VoVector<int>& numbers) {
    std::ostringstream text;
    for (const int number : numbers)
        text << number << " ";
    return text.str();
}

} // namespace

TEST(Splitter, DistributesAndMovesPixelsExactly) {
    struct Case {
        int length;
        VoVector<int> sizes, minima;
        const char* result;
    };
    // Sizes are scaled in proportion: 300 pixels for 300 and 100 give 225 and 75. What rounding
    // leaves goes to the last part, as in 33, 33, 34. A minimum takes pixels from the other part,
    // so 90 and 10 become 70 and 30. Minima that don't fit together are ignored, as in 10 and 10,
    // while a negative length still leaves each part its minimum of 1.
    const Case cases[] = {
        {300, {100, 100}, {1, 1}, "150 150 "},    {300, {300, 100}, {1, 1}, "225 75 "},
        {100, {1, 1, 1}, {1, 1, 1}, "33 33 34 "}, {100, {90, 10}, {1, 30}, "70 30 "},
        {20, {10, 10}, {50, 50}, "10 10 "},       {-5, {10, 10}, {1, 1}, "1 1 "},
        {100, {0, 0}, {1, 1}, "50 50 "},          {1000, {kVoMaxExtent, kVoMaxExtent}, {1, 1}, "500 500 "},
    };
    for (Case test : cases) {
        VoDistributeSplitterSizes(test.length, test.sizes, test.minima);
        EXPECT_EQ(Join(test.sizes), test.result) << test.length;
    }
    VoVector<int> sizes = {50, 50, 50};
    const VoVector<int> minima = {10, 20, 10};
    // The middle part can only give 50 - 20 = 30 pixels, so the first grows to 80 and the third is
    // not touched. Moving the second bar back then changes nothing, because the middle part has no
    // pixels left to give.
    VoMoveSplitterBar(0, 500, sizes, minima);
    EXPECT_EQ(Join(sizes), "80 20 50 ") << "the next part keeps its minimal size";
    VoMoveSplitterBar(1, -500, sizes, minima);
    EXPECT_EQ(Join(sizes), "80 20 50 ");
}

TEST_F(Containers, SplittersResizeTheirCells) {
    VoSplitter& splitter = ShowControl<VoSplitter>({204, 204});
    splitter.LoadXmlAttributes(ParseDescription("<s columns='2' rows='2'><control id='a'/><control id='b'/>"
                                                "<control id='c'/></s>"));
    splitter.UpdateLayout();
    // A bar is 4 pixels thick, so each cell gets (204 - 4) / 2 = 100 pixels. The drag by 50 and
    // -50 moves the left edge of b from 104 to 154 and its bottom from 99 to 49.
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{104, 0, 203, 99}));
    EXPECT_EQ(splitter.Find("c")->GetRect(), (VoRect{0, 104, 99, 203}));
    user.Drag({{101, 102}, {151, 52}});
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{154, 0, 203, 49}))
        << "a drag at the crossing moves both bars";
    VoXMLItem state("state");
    splitter.SaveState(state);
    splitter.LoadState(ParseDescription("<s columns0='-7' row0='2147483647'/>"));
    splitter.UpdateLayout();
    splitter.LoadState(state);
    splitter.UpdateLayout();
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{154, 0, 203, 49}));
    // Narrowing in steps of one pixel would add up rounding errors if each layout started from the
    // squeezed sizes instead of the dragged ones.
    for (int width = 204; width > 60; --width)
        window->SetSize({width, 204});
    window->SetSize({204, 204});
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{154, 0, 203, 49})) << "the dragged size is restored";
    splitter.Remove(*splitter.Find("b"));
    splitter.UpdateLayout();
}

TEST_F(Containers, SplittersApplyALoadedStateAtOnce) {
    VoSplitter& splitter = ShowControl<VoSplitter>({204, 100});
    splitter.LoadXmlAttributes(ParseDescription("<s columns='2'><control id='a'/><control/></s>"));
    // No UpdateLayout or ProcessEvents follows, so loading itself must move the cells: 150 + 4 +
    // 50 pixels fill the width of 204.
    window->LoadState(ParseDescription("<w><control columns0='150' columns1='50'/></w>"));
    EXPECT_EQ(splitter.Find("a")->GetRect(), (VoRect{0, 0, 149, 99}));
}

TEST_F(Containers, SplittersShrinkToTheirMinimalSizeAgain) {
    window->LoadXmlAttributes(ParseDescription("<w><vertical><splitter columns='2'>"
                                               "<panel minclientsizex='50'/><panel minclientsizex='50'/>"
                                               "</splitter></vertical></w>"));
    window->Show();
    window->Resize({900, 300});
    desktop.ProcessEvents();
    window->ResetStyleSizes(); // happens whenever a control is added to the window
    window->Resize({1, 1});
    // Two panels of 50 pixels and a bar of 4 give 104. The sizes from the time when the window was
    // 900 pixels wide must not count as minima.
    EXPECT_EQ(window->GetSize().x, 104);
}

TEST_F(Containers, TabsShowTheirPagesAndScroll) {
    VoTabSet& tabs = ShowControl<VoTabSet>({116, 20});
    VoControl& first = window->Add<VoControl>("first");
    VoControl& second = window->Add<VoControl>("second");
    tabs.AddTab(VoContentDataRef({.text = VoString("one")}), &first, 40);
    tabs.AddTab(VoContentDataRef({.text = VoString("two")}), &second, 40);
    tabs.AddTab(VoContentDataRef({.text = VoString("three")}), nullptr, 40);
    desktop.ProcessEvents();
    // Each of the two scroll buttons is 16 pixels wide, so the tabs have 84 pixels.
    const auto describeTabs = [&] {
        std::ostringstream text;
        for (const VoControlRow& row : tabs.GetVisibleRows())
            text << row.text.ToUTF8() << (row.state.isSelected ? "*" : "") << row.rectangle << " ";
        return text.str();
    };
    // Three tabs of 40 pixels need 120 but only x = 16 to 99 is free, so the third one, from 96 to
    // 135, is cut off.
    EXPECT_EQ(describeTabs(), "one*16,0,55,19 two56,0,95,19 three96,0,135,19 ");
    EXPECT_TRUE(tabs.Find("Up")->IsEnabled()) << "the last tab is only partly visible";
    EXPECT_FALSE(tabs.Find("Down")->IsEnabled());
    EXPECT_TRUE(first.IsVisible());
    EXPECT_FALSE(second.IsVisible());
    user.Click({60, 5});
    EXPECT_EQ(changeCount, 1);
    EXPECT_TRUE(second.IsVisible());
    for (int i = 0; i < 3; ++i)
        user.Press(kVoKeyRight);
    EXPECT_EQ(changeCount, 2) << "the last tab stays selected";
    EXPECT_EQ(tabs.GetVisibleRows().back().rectangle.right, 99) << "the selected tab is scrolled into view";
    tabs.LoadState(ParseDescription("<s selected='-4'/>"));
    EXPECT_EQ(tabs.GetSelectedIndex(), 0);
    // The page of the selected tab disappears here, and the next selection must cope with that.
    // Indices beyond the ends are limited: 9 becomes 2, as -4 became 0.
    window->Remove(first);
    tabs.SetSelected(9, VoNotify::kNo);
    EXPECT_EQ(tabs.GetSelectedIndex(), 2);
    tabs.ClearTabs();
    tabs.AddTab(VoContentDataRef({.text = VoString("new")}));
    EXPECT_EQ(tabs.GetSelectedIndex(), 0);
}

TEST_F(Containers, ZoomersZoomAroundTheCenter) {
    VoZoomer& zoomer =
        ShowControl<VoZoomer>({200, 16}, VoAxis::kHorizontal, 0.0, 1.0, unsigned{VoZoomer::kAllButtons}, 0.1);
    const auto getView = [&] { return zoomer.GetDisplayText().ToUTF8(); };
    const auto click = [&](const char* name) {
        const VoControl& button = *zoomer.Find(VoString::FromLiteral(name));
        user.Click(button.GetPositionInWindow() + VoPoint{5, 5});
    };
    EXPECT_FALSE(zoomer.Find("ZoomOut")->IsEnabled()) << "the whole range is visible";
    // Each click halves the visible range around its center: 1, 0.5, then 0.25, which is 0.375 to
    // 0.625.
    click("ZoomIn");
    click("ZoomIn");
    EXPECT_EQ(getView(), "0.3750 0.6250");
    click("ZoomOut");
    EXPECT_EQ(getView(), "0.2500 0.7500");
    // The range shrinks from 0.5 to 0.25 and 0.125. Half of that, 0.0625, would start at 0.46875;
    // this start stays and the length is raised to 0.1, so the end is 0.56875.
    for (int i = 0; i < 4; ++i)
        click("ZoomIn");
    EXPECT_EQ(getView(), "0.4688 0.5687") << "the smallest page limits the zoom";
    EXPECT_FALSE(zoomer.Find("ZoomIn")->IsEnabled());
    static_cast<VoScrollBar*>(zoomer.Find("ScrollBar"))->SetPosition(0, VoNotify::kYes);
    desktop.ProcessEvents();
    EXPECT_EQ(getView(), "0.0000 0.1000") << "moved by the scroll bar";
    VoXMLItem state("state");
    zoomer.SaveState(state);
    click("ZoomDefault");
    EXPECT_EQ(getView(), "0.0000 1.0000");
    zoomer.LoadState(state);
    EXPECT_EQ(getView(), "0.0000 0.1000");
    // Neither an empty range nor NaN causes a crash.
    zoomer.SetViewRange(5, 5, 5, 0, VoNotify::kNo);
    zoomer.SetViewRange(0, std::nan(""), 0, 1, VoNotify::kNo);
}

TEST_F(GuiTest, DragsEndIfADialogReceivesTheRelease) {
    struct Case {
        const char* description;
        VoPoint press, move;
    };
    const Case cases[] = {
        {"<splitter columns='2'><panel/><panel/></splitter>", {98, 50}, {101, 50}},
        {"<listbox itemmovable='1'><item text='a'/><item text='b'/><item text='c'/></listbox>",
         {10, 8},
         {10, 40}},
        {"<tracker><value type='int' vomin='0' vomax='100' value='50'/></tracker>",
         {50, 10},
         {50, 2}}, // the test holds Alt, so that a vertical drag changes the value
    };
    // Covers all three kinds of control: the row texts show the order of the list, the child
    // widths the splitter's position, and the display text the tracker's value.
    const auto describe = [](const VoControl& control) {
        std::string text;
        for (const VoControlRow& row : control.GetVisibleRows())
            text += row.text.ToUTF8();
        for (const auto& child : control.GetChildren())
            text += " " + std::to_string(child->GetCurrentSize().x);
        return text + " " + control.GetDisplayText().ToUTF8();
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.description);
        const auto window = MakeWindow("window", {200, 100}), dialog = MakeWindow("dialog", {30, 30});
        window->LoadXmlAttributes(
            ParseDescription(std::string("<w><vertical>") + test.description + "</vertical></w>"));
        const VoControl& control = *window->GetChildren().front();
        window->Show();
        window->Resize({200, 100});
        desktop.ProcessEvents();
        const auto press = [&] {
            desktop.SetModifierKeys(kVoAltHeld);
            desktop.MoveMouse(test.press);
            desktop.PressButton(VoClick::kLeft);
            desktop.ProcessEvents();
        };
        const std::string before = describe(control);
        press();
        {
            // The action releases the button while ShowModal runs, so the dialog gets the release
            // instead of the control that was pressed.
            const DesktopActions actions(desktop, {[&] { desktop.ReleaseButton(VoClick::kLeft); }});
            dialog->ShowModal(window.get());
        }
        desktop.MoveMouse(test.move);
        desktop.ProcessEvents();
        EXPECT_EQ(describe(control), before);

        // The same drag without a dialog has to change something; otherwise the first half would
        // pass even if the press had missed the control.
        press();
        desktop.MoveMouse(test.move);
        desktop.ProcessEvents();
        EXPECT_NE(describe(control), before) << "the drag must work while the button is held";
        desktop.ReleaseButton(VoClick::kLeft);
    }
}
