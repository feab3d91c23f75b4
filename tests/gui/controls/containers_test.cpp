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
    /// The only control of the window, which it fills.
    template <class Control, class... Arguments>
    Control& Open(VoPoint size, Arguments&&... arguments) {
        Control& control = window->Add<Control>("control", std::forward<Arguments>(arguments)...);
        window->Options().autoDetectMinimalSize = false;
        window->SetClientControl(&control);
        control.Hints().ratio = {100, 100};
        control.GetChangeEvent().Connect(*window, [this] { ++changes; });
        control.UpdateMinimalSize(); // of the parts that it is made of
        window->SetSize(size);
        window->Show();
        desktop.Settle();
        return control;
    }

    std::unique_ptr<VoWindow> window = MakeWindow();
    int changes = 0;
};

std::string Join(const VoVector<int>& numbers) {
    std::ostringstream text;
    for (const int number : numbers)
        text << number << " ";
    return text.str();
}

} // namespace

TEST(Splitter, SharesAndMovesWithoutLosingAPixel) {
    struct Case {
        int length;
        VoVector<int> sizes, minima;
        const char* result;
    };
    const Case cases[] = {
        {300, {100, 100}, {1, 1}, "150 150 "},
        {300, {300, 100}, {1, 1}, "225 75 "},
        {100, {1, 1, 1}, {1, 1, 1}, "33 33 34 "},
        {100, {90, 10}, {1, 30}, "70 30 "},
        {20, {10, 10}, {50, 50}, "10 10 "},
        {-5, {10, 10}, {1, 1}, "1 1 "},
        {100, {0, 0}, {1, 1}, "50 50 "},
        {1000, {kVoLargestExtent, kVoLargestExtent}, {1, 1}, "500 500 "},
    };
    for (Case test : cases) {
        VoDistributeSizes(test.length, test.sizes, test.minima);
        EXPECT_EQ(Join(test.sizes), test.result) << test.length;
    }
    VoVector<int> sizes = {50, 50, 50};
    const VoVector<int> minima = {10, 20, 10};
    VoMoveTrackEnd(0, 500, sizes, minima);
    EXPECT_EQ(Join(sizes), "80 20 50 ") << "up to the neighbour's minimum, and no further";
    VoMoveTrackEnd(1, -500, sizes, minima);
    EXPECT_EQ(Join(sizes), "80 20 50 ");
}

TEST_F(Containers, SplittersFillTheirCellsAndAreDragged) {
    VoSplitter& splitter = Open<VoSplitter>({204, 204});
    splitter.LoadXmlAttributes(Described("<s columns='2' rows='2'><control id='a'/><control id='b'/>"
                                         "<control id='c'/></s>"));
    splitter.UpdateLayout();
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{104, 0, 203, 99}));
    EXPECT_EQ(splitter.Find("c")->GetRect(), (VoRect{0, 104, 99, 203}));
    hands.Drag({{101, 102}, {151, 52}});
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{154, 0, 203, 49})) << "both bars at their crossing";
    VoXMLItem state("state");
    splitter.SaveState(state);
    splitter.LoadState(Described("<s columns0='-7' row0='2147483647'/>"));
    splitter.UpdateLayout();
    splitter.LoadState(state);
    splitter.UpdateLayout();
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{154, 0, 203, 49}));
    for (int width = 204; width > 60; --width)
        splitter.SetSize({width, 204});
    splitter.SetSize({204, 204});
    EXPECT_EQ(splitter.Find("b")->GetRect(), (VoRect{154, 0, 203, 49})) << "as wide as it was dragged";
    splitter.Remove(*splitter.Find("b"));
    splitter.UpdateLayout();
}

TEST_F(Containers, ShowTheStateThatTheirWindowIsGiven) {
    VoSplitter& splitter = Open<VoSplitter>({204, 100});
    splitter.LoadXmlAttributes(Described("<s columns='2'><control id='a'/><control/></s>"));
    window->LoadState(Described("<w><control columns0='150' columns1='50'/></w>"));
    EXPECT_EQ(splitter.Find("a")->GetRect(), (VoRect{0, 0, 149, 99}));
}

TEST_F(Containers, SplittersNeedNoMoreRoomForHavingHadIt) {
    window->LoadXmlAttributes(Described("<w><vertical><splitter columns='2'>"
                                        "<panel minclientsizex='50'/><panel minclientsizex='50'/>"
                                        "</splitter></vertical></w>"));
    window->Show();
    window->Resize({900, 300});
    desktop.Settle();
    window->ResetStyleSizes(); // as whenever something else comes into the window
    window->Resize({1, 1});
    EXPECT_EQ(window->GetSize().x, 104);
}

TEST_F(Containers, TabsShowTheirPagesAndScroll) {
    VoTabSet& tabs = Open<VoTabSet>({116, 20});
    VoControl& first = window->Add<VoControl>("first");
    VoControl& second = window->Add<VoControl>("second");
    tabs.AddTab(VoContentDataRef({.text = VoString("one")}), &first, 40);
    tabs.AddTab(VoContentDataRef({.text = VoString("two")}), &second, 40);
    tabs.AddTab(VoContentDataRef({.text = VoString("three")}), nullptr, 40);
    desktop.Settle();
    // Between the two scroll buttons of 16 pixels lie 84.
    const auto places = [&] {
        std::ostringstream text;
        for (const VoControlRow& row : tabs.GetRows())
            text << row.text.ToUTF8() << (row.state.isSelected ? "*" : "") << row.rectangle << " ";
        return text.str();
    };
    EXPECT_EQ(places(), "one*16,0,55,19 two56,0,95,19 three96,0,135,19 ");
    EXPECT_TRUE(tabs.Find("Up")->IsEnabled()) << "to see all of the last one";
    EXPECT_FALSE(tabs.Find("Down")->IsEnabled());
    EXPECT_TRUE(first.IsVisible());
    EXPECT_FALSE(second.IsVisible());
    hands.Click({60, 5});
    EXPECT_EQ(changes, 1);
    EXPECT_TRUE(second.IsVisible());
    for (int i = 0; i < 3; ++i)
        hands.Press(kVoKeyRight);
    EXPECT_EQ(changes, 2) << "the last one stays";
    EXPECT_EQ(tabs.GetRows().back().rectangle.right, 99) << "scrolled into view";
    tabs.LoadState(Described("<s selected='-4'/>"));
    EXPECT_EQ(tabs.GetSelected(), 0);
    window->Remove(first);
    tabs.SetSelected(9, VoNotify::kNo);
    EXPECT_EQ(tabs.GetSelected(), 2);
    tabs.ClearTabs();
    tabs.AddTab(VoContentDataRef({.text = VoString("new")}));
    EXPECT_EQ(tabs.GetSelected(), 0);
}

TEST_F(Containers, ZoomersKeepTheMiddleInView) {
    VoZoomer& zoomer =
        Open<VoZoomer>({200, 16}, VoAxis::kHorizontal, 0.0, 1.0, unsigned{VoZoomer::kAllButtons}, 0.1);
    const auto view = [&] { return zoomer.GetShownText().ToUTF8(); };
    const auto click = [&](const char* name) {
        const VoControl& button = *zoomer.Find(VoString::FromLiteral(name));
        hands.Click(button.GetPositionInWindow() + VoPoint{5, 5});
    };
    EXPECT_FALSE(zoomer.Find("ZoomOut")->IsEnabled()) << "all is in view";
    click("ZoomIn");
    click("ZoomIn");
    EXPECT_EQ(view(), "0.3750 0.6250");
    click("ZoomOut");
    EXPECT_EQ(view(), "0.2500 0.7500");
    for (int i = 0; i < 4; ++i)
        click("ZoomIn");
    EXPECT_EQ(view(), "0.4688 0.5687") << "not below the smallest page";
    EXPECT_FALSE(zoomer.Find("ZoomIn")->IsEnabled());
    static_cast<VoScrollBar*>(zoomer.Find("ScrollBar"))->SetPosition(0, VoNotify::kYes);
    desktop.Settle();
    EXPECT_EQ(view(), "0.0000 0.1000") << "moved by its bar";
    VoXMLItem state("state");
    zoomer.SaveState(state);
    click("ZoomDefault");
    EXPECT_EQ(view(), "0.0000 1.0000");
    zoomer.LoadState(state);
    EXPECT_EQ(view(), "0.0000 0.1000");
    // A range without extent, and numbers that are none.
    zoomer.SetViewRange(5, 5, 5, 0, VoNotify::kNo);
    zoomer.SetViewRange(0, std::nan(""), 0, 1, VoNotify::kNo);
}

TEST_F(GuiTest, DragsEndWhenADialogGetsTheRelease) {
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
         {50, 2}}, // with Alt: by steps
    };
    const auto describe = [](const VoControl& control) {
        std::string text;
        for (const VoControlRow& row : control.GetRows())
            text += row.text.ToUTF8();
        for (const auto& child : control.GetChildren())
            text += " " + std::to_string(child->GetShownSize().x);
        return text + " " + control.GetShownText().ToUTF8();
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.description);
        const auto window = MakeWindow("window", {200, 100}), dialog = MakeWindow("dialog", {30, 30});
        window->LoadXmlAttributes(
            Described(std::string("<w><vertical>") + each.description + "</vertical></w>"));
        const VoControl& control = *window->GetChildren().front();
        window->Show();
        window->Resize({200, 100});
        desktop.Settle();
        const auto press = [&] {
            desktop.HoldKeys(kVoAltHeld);
            desktop.MoveMouse(each.press);
            desktop.PressButton(VoClick::kLeft);
            desktop.Settle();
        };
        const std::string before = describe(control);
        press();
        {
            const DesktopActions actions(desktop, {[&] { desktop.ReleaseButton(VoClick::kLeft); }});
            dialog->ShowModal(window.get());
        }
        desktop.MoveMouse(each.move);
        desktop.Settle();
        EXPECT_EQ(describe(control), before);

        press();
        desktop.MoveMouse(each.move);
        desktop.Settle();
        EXPECT_NE(describe(control), before) << "the button is held";
        desktop.ReleaseButton(VoClick::kLeft);
    }
}
