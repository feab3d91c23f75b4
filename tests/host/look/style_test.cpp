/*
 * Tests how the default style of the host lays out, draws and operates windows. The fixture
 * installs the style first; its tests then build windows, act through the mouse and keyboard of a
 * test desktop, and judge the result by rectangles, events or the pixels of a screenshot.
 * Positions can be relative to a control, its window or the desktop, and must be added up before
 * the mouse is moved. The last test needs no window: it checks the masks of icons.
 */
#include "graphics/icons.h"
#include "host/look/host_style.h"

#include "gui/controls/scroll_bar.h"
#include "gui/controls/tab_set.h"
#include "host/look/icons.h"
#include "support/gui_test.h"
#include "support/pixels.h"

#include <set>

namespace {

/// Windows with the default style of the host.
class HostStyle : public GuiTest {
protected:
    HostStyle() { windows.SetDefaultStyle(std::make_unique<VoHostStyle>()); }

    static VoPoint GetMiddle(const VoRect& r) { return {(r.left + r.right) / 2, (r.top + r.bottom) / 2}; }
    VoHostStyleBase& GetStyle() { return static_cast<VoHostStyleBase&>(*windows.GetDefaultStyle()); }
    /// Returns the center of a caption part in desktop coordinates.
    VoPoint FindCaptionPart(const VoControl& control, VoCaptionPart::Action action) {
        // The rectangles are relative to the control, so its position in the window and that of
        // the window are added. The first part with the action counts. Parts can move when the
        // window is maximized or collapsed, so callers look them up again before each click.
        for (const VoCaptionPart& part : GetStyle().GetCaptionParts(control))
            if (part.action == action)
                return GetMiddle(part.rectangle) + control.GetPositionInWindow() +
                       control.GetWindow().GetPosition();
        ADD_FAILURE() << "the caption has no such part";
        return {};
    }
};

TEST_F(HostStyle, ConvertsOuterSizesToClientSizesAndBack) {
    const auto window = MakeWindow();
    auto& control = window->Add<VoControl>("control");
    // At the scale 1.5, borders may have to be rounded, where the two directions could differ by a
    // pixel.
    for (const double scale : {1.0, 1.5, 2.0}) {
        VoHostStyle style(scale);
        // This visits each type and caption only as long as kMenuBar and kLarge are the last
        // values of their enumerations.
        for (int type = 0; type <= static_cast<int>(VoControlType::kMenuBar); ++type)
            for (int caption = 0; caption <= static_cast<int>(VoCaptionType::kLarge); ++caption) {
                control.SetControlType(static_cast<VoControlType>(type));
                control.SetCaption("Caption", static_cast<VoCaptionType>(caption));
                // The client size 200 x 100 is turned into an outer size and back, once as a whole
                // rectangle and once per axis. Both ways must give exactly 200 and 100 again.
                const VoPoint outer = style.ComputeOuterSize(control, {200, 100});
                const VoRect client = style.ComputeClientArea(control, VoMakeRectAt({}, outer));
                EXPECT_EQ((VoPoint{client.GetWidth(), client.GetHeight()}), (VoPoint{200, 100})) << type;
                EXPECT_EQ(style.OuterToClientExtent(control, VoAxis::kHorizontal, outer.x), 200) << type;
                EXPECT_EQ(style.OuterToClientExtent(control, VoAxis::kVertical, outer.y), 100) << type;
            }
    }
}

TEST_F(HostStyle, CaptionButtonsIgnoreAReleaseOutside) {
    const auto window = MakeWindow("window", {400, 300});
    auto& panel = window->Add<VoPanel>("panel");
    panel.SetCaption("Panel");
    panel.SetSize({200, 100});
    VoCaptionButton& solo = panel.AddCaptionButton(
        std::make_unique<VoCaptionButton>("solo", VoContentDataRef({.image = VoStdIcon::kEye}), true));
    int clicks = 0;
    solo.GetClickEvent().Connect(*window, [&clicks] { ++clicks; });
    window->Show();
    desktop.ProcessEvents();

    const VoPoint buttonPosition = FindCaptionPart(panel, VoCaptionPart::Action::kClickButton);
    user.Click(buttonPosition);
    EXPECT_TRUE(solo.IsSwitched());
    EXPECT_EQ(clicks, 1);

    // The mouse is released 60 pixels below the button. If this counted as a click, the button
    // would be switched off again and clicks would be 2.
    user.Drag({buttonPosition, buttonPosition + VoPoint{0, 60}});
    EXPECT_TRUE(solo.IsSwitched()) << "the mouse was released outside the button";
    EXPECT_EQ(clicks, 1);
}

TEST_F(HostStyle, CaptionButtonsCollapseMaximizeAndClose) {
    const auto window = MakeWindow("window", {400, 300});
    window->GetOptions().autoDetectMinimalSize = false;
    window->GetOptions().isCollapsible = true;
    window->Show();
    desktop.ProcessEvents();
    const VoRect before = desktop.GetWindowRect(*window);

    user.Click(FindCaptionPart(*window, VoCaptionPart::Action::kMaximize));
    // Rectangles include their right and bottom edges, so this is the whole desktop of 1920 x 1080
    // pixels.
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{0, 0, 1919, 1079}));
    user.Click(FindCaptionPart(*window, VoCaptionPart::Action::kMaximize));
    EXPECT_EQ(desktop.GetWindowRect(*window), before);

    user.Click(FindCaptionPart(*window, VoCaptionPart::Action::kCollapse));
    EXPECT_LT(desktop.GetWindowRect(*window).GetHeight(), 40);
    user.Click(FindCaptionPart(*window, VoCaptionPart::Action::kCollapse));
    EXPECT_EQ(desktop.GetWindowRect(*window), before);

    user.Click(FindCaptionPart(*window, VoCaptionPart::Action::kClose));
    EXPECT_FALSE(window->IsWindowVisible());
}

TEST_F(HostStyle, HighlightsOnlyTheTabUnderTheMouse) {
    const auto window = MakeWindow("window", {400, 100});
    auto& tabs = window->Add<VoTabSet>("tabs");
    window->SetClientControl(&tabs);
    for (const char* text : {"one", "two", "three"})
        tabs.AddTab(VoContentDataRef({.text = VoString::FromLiteral(text)}));
    window->Show();
    const auto getColor = [&](std::size_t index) {
        const VoRect tab = tabs.GetVisibleRows()[index].rectangle + tabs.GetPositionInWindow();
        // Equal edges give a picture of one pixel. It is at the same place in each tab, near the
        // corner, so that the colors can be compared.
        return desktop.TakeScreenshot({tab.left + 6, tab.top + 6, tab.left + 6, tab.top + 6}).GetPixel(0, 0);
    };
    const VoColor normalColor = getColor(1);
    desktop.MoveMouse(GetMiddle(tabs.GetVisibleRows()[2].rectangle) + tabs.GetPositionInWindow());
    EXPECT_EQ(getColor(1), normalColor);
    EXPECT_NE(getColor(2), normalColor);
}

TEST_F(HostStyle, ShowsTheFocusOfEveryFocusableControl) {
    const auto window = MakeWindow("window", {800, 600});
    window->LoadXmlAttributes(ParseDescription(
        "<w><vertical><menubar><item text='File'/></menubar><button/><button showbackground='0'/><checkbox/>"
        "<tracker/><switcher/><edit/><comboedit/><multilineedit/><tabset><items><item text='Tab'/></items>"
        "</tabset><listbox/><treecontrol/><colorselectbutton/><vector2deditor/><signalgeneratoreditor/>"
        "<grapheditor/></vertical></w>"));
    window->Show();
    desktop.ProcessEvents();
    // Otherwise a highlight under the mouse could change a picture and be taken for the focus.
    desktop.MoveMouse({-1, -1});
    const auto getControlPixels = [&](const VoControl& control) {
        return GetPixels(desktop.TakeScreenshot(control.GetOwnRect() + control.GetPositionInWindow() +
                                                window->GetPosition()));
    };
    VoControl* const first = window->GetFocusedControl();
    std::set<const VoControl*> visitedControls;
    // Each control is pictured with the focus and again after Tab has moved the focus on; equal
    // pictures mean that the focus was invisible. The tour ends when Tab is back at the first
    // control.
    do {
        const VoControl& control = *window->GetFocusedControl();
        const auto focused = getControlPixels(control);
        user.Press(kVoKeyTab);
        EXPECT_NE(getControlPixels(control), focused)
            << control.GetName().ToUTF8() << " of type " << static_cast<int>(control.GetControlType());
        visitedControls.insert(&control);
    } while (window->GetFocusedControl() != first && visitedControls.size() < 100);
    // Without this limit, the test would also pass if Tab left out most controls.
    EXPECT_GE(visitedControls.size(), 14u);
}

TEST_F(HostStyle, DoesNotDimHelpTexts) {
    const auto window = MakeWindow("window", {200, 100});
    window->SetHelp("Help");
    window->Show();
    user.Press(kVoKeyF1);
    const VoControl& text = *desktop.GetVisibleWindows().back()->GetChildren().front();
    // A query without a control gives the general text color, and the help must have the same.
    EXPECT_EQ(GetStyle().GetValue(VoStdColor::kText, &text, kVoStateEnabled),
              GetStyle().GetValue(VoStdColor::kText, nullptr, kVoStateEnabled));
}

TEST_F(HostStyle, UsesOnlyTheColorsOfItsPalette) {
    constexpr VoColor kGray(0xff808080); // text shadows have the inverse color, which is also gray
    windows.SetDefaultStyle(
        std::make_unique<VoHostStyle>(1, VoPalette{kGray, kGray, kGray, kGray, kGray, kGray, kGray, kGray,
                                                   kGray, kGray, kGray, kGray, kGray, kGray}));
    const auto window = MakeWindow("window", {800, 600});
    window->LoadXmlAttributes(ParseDescription(
        "<w caption='Window'><vertical><menubar><item text='File'/></menubar><button text='a' icon='save'/>"
        "<button switchable='1' switched='1'/><checkbox check='1'/><tracker/><switcher/><comboedit/>"
        "<progressbar vomax='2' value='1'/><tabset><items><item text='Tab'/></items></tabset>"
        "<panel caption='Panel' collapsable='1'/><splitter><panel/><panel/></splitter>"
        "<scrollbar vertical='0' position='20' pagesize='40'/>"
        "<listbox itemchecks='1' selected='1'><item text='a' check='1'/><item text='b'/></listbox>"
        "<treecontrol><item><item text='a'><item/></item></item></treecontrol>"
        "<grapheditor/></vertical></w>"));
    window->Show();
    // Tab leads to the next control after each step, and the mouse follows, so the pictures show
    // focus and mouse highlight together. Step 14 disables the window instead of pressing Tab, so
    // step 15 checks the disabled look.
    for (int step = 0; step < 16; ++step) {
        const VoControl& focused = *window->GetFocusedControl();
        desktop.MoveMouse(window->GetPosition() + focused.GetPositionInWindow() + VoPoint{5, 5});
        desktop.ProcessEvents();
        constexpr int kBorder = 8; // leaves out the border and the rounded corners
        const VoBitmap picture = desktop.TakeScreenshot(VoInsetRect(desktop.GetWindowRect(*window), kBorder));
        int maxDifference = 0;
        for (int y = 0; y < picture.GetHeight(); ++y)
            for (const VoColor pixel : picture.GetRow(y))
                for (const int channel : {pixel.red, pixel.green, pixel.blue})
                    maxDifference = std::max(maxDifference, std::abs(channel - kGray.red));
        // The gray has 0x80 in each channel and its inverse 0x7f, a difference of 1. The limit
        // leaves some room for rounding when colors are blended.
        EXPECT_LT(maxDifference, 12) << "at a control of type " << static_cast<int>(focused.GetControlType());
        if (step == 14)
            window->SetEnabled(false);
        else
            user.Press(kVoKeyTab);
    }
}

TEST_F(HostStyle, ScrollBarThumbsFollowTheMouse) {
    const auto window = MakeWindow("window", {400, 300});
    // The range has 1000 values and a page of 100, so the last position is 900. On 200 pixels the
    // thumb takes 20, and the other 180 stand for 900 positions, 5 for each pixel.
    auto& bar = window->Add<VoScrollBar>("bar", VoAxis::kVertical, 0, 999, 0, 100);
    bar.GetOptions().isAutoSized = false;
    bar.SetSize({10, 200});
    window->Show();
    desktop.ProcessEvents();

    // This is 6 pixels below the top of the bar, on the thumb. Dragging counts from there, so 90
    // pixels give 90 * 5 = 450, and 500 pixels are limited to 900.
    const VoPoint top = bar.GetPositionInWindow() + window->GetPosition() + VoPoint{5, 6};
    desktop.MoveMouse(top);
    desktop.PressButton(VoClick::kLeft);
    EXPECT_EQ(bar.GetRange().position, 0) << "pressing the thumb must not move it";
    desktop.MoveMouse(top + VoPoint{0, 90});
    EXPECT_EQ(bar.GetRange().position, 450);
    desktop.MoveMouse(top + VoPoint{0, 500});
    EXPECT_EQ(bar.GetRange().position, 900);
    desktop.ReleaseButton(VoClick::kLeft);
}

TEST(Icons, HaveSharpEdgesAt16Pixels) {
    for (const VoStdIcon icon : {VoStdIcon::kPlus, VoStdIcon::kMinus, VoStdIcon::kDiv, VoStdIcon::kList,
                                 VoStdIcon::kMaximize, VoStdIcon::kUnmaximize, VoStdIcon::kMinimize,
                                 VoStdIcon::kSelector, VoStdIcon::kPause, VoStdIcon::kZoomIn}) {
        const VoAlphaMask mask = VoCreateIconMask(icon, 16);
        int drawn = 0;
        for (int y = 0; y < 16; ++y)
            for (int x = 0; x < 16; ++x) {
                // An edge that lies between two pixels covers each of them fully or not at all,
                // while a value in between would look blurred.
                const int coverage = mask.GetCoverage(x, y);
                EXPECT_TRUE(coverage == 0 || coverage == 255)
                    << VoGetName(icon).ToUTF8() << " " << x << "," << y;
                drawn += coverage != 0;
            }
        // An empty mask would also pass the check above.
        EXPECT_GT(drawn, 0) << VoGetName(icon).ToUTF8();
    }
}

} // namespace
