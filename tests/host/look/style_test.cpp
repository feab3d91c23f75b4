#include "graphics/icons.h"
#include "host/look/host_style.h"

#include "gui/controls/scroll_bar.h"
#include "gui/controls/tab_set.h"
#include "host/look/icons.h"
#include "support/gui_test.h"
#include "support/pixels.h"

#include <set>

namespace {

/// Windows in the look that people see.
class HostStyle : public GuiTest {
protected:
    HostStyle() { windows.SetDefaultStyle(std::make_unique<VoHostStyle>()); }

    static VoPoint GetMiddle(const VoRect& r) { return {(r.left + r.right) / 2, (r.top + r.bottom) / 2}; }
    VoHostStyleBase& GetStyle() { return static_cast<VoHostStyleBase&>(*windows.GetDefaultStyle()); }
    /// On the desktop.
    VoPoint Find(const VoControl& control, VoCaptionPart::Action action) {
        for (const VoCaptionPart& part : GetStyle().GetCaptionParts(control))
            if (part.action == action)
                return GetMiddle(part.rectangle) + control.GetPositionInWindow() +
                       control.GetWindow().GetPosition();
        ADD_FAILURE() << "no such button";
        return {};
    }
};

TEST_F(HostStyle, TurnsOuterSizesIntoClientSizesAndBack) {
    const auto window = MakeWindow();
    auto& control = window->Add<VoControl>("control");
    for (const double scale : {1.0, 1.5, 2.0}) {
        VoHostStyle style(scale);
        for (int type = 0; type <= static_cast<int>(VoControlType::kMenuBar); ++type)
            for (int caption = 0; caption <= static_cast<int>(VoCaptionType::kLarge); ++caption) {
                control.SetControlType(static_cast<VoControlType>(type));
                control.SetCaption("Caption", static_cast<VoCaptionType>(caption));
                const VoPoint outer = style.ComputeOuterSize(control, {200, 100});
                const VoRect client = style.ComputeClientArea(control, VoRectAt({}, outer));
                EXPECT_EQ((VoPoint{client.GetWidth(), client.GetHeight()}), (VoPoint{200, 100})) << type;
                EXPECT_EQ(style.OuterToClientExtent(control, VoAxis::kHorizontal, outer.x), 200) << type;
                EXPECT_EQ(style.OuterToClientExtent(control, VoAxis::kVertical, outer.y), 100) << type;
            }
    }
}

TEST_F(HostStyle, CaptionButtonsClickWhereTheyWerePressed) {
    const auto window = MakeWindow("window", {400, 300});
    auto& panel = window->Add<VoPanel>("panel");
    panel.SetCaption("Panel");
    panel.SetSize({200, 100});
    VoCaptionButton& solo = panel.AddCaptionButton(
        std::make_unique<VoCaptionButton>("solo", VoContentDataRef({.image = VoStdIcon::kEye}), true));
    int clicks = 0;
    solo.GetClickEvent().Connect(*window, [&clicks] { ++clicks; });
    window->Show();
    desktop.Settle();

    const VoPoint place = Find(panel, VoCaptionPart::Action::kClick);
    hands.Click(place);
    EXPECT_TRUE(solo.IsSwitched());
    EXPECT_EQ(clicks, 1);

    hands.Drag({place, place + VoPoint{0, 60}});
    EXPECT_TRUE(solo.IsSwitched()) << "let go elsewhere";
    EXPECT_EQ(clicks, 1);
}

TEST_F(HostStyle, CaptionsCollapseMaximizeAndClose) {
    const auto window = MakeWindow("window", {400, 300});
    window->Options().autoDetectMinimalSize = false;
    window->Options().isCollapsable = true;
    window->Show();
    desktop.Settle();
    const VoRect before = desktop.GetWindowRect(*window);

    hands.Click(Find(*window, VoCaptionPart::Action::kMaximize));
    EXPECT_EQ(desktop.GetWindowRect(*window), (VoRect{0, 0, 1919, 1079}));
    hands.Click(Find(*window, VoCaptionPart::Action::kMaximize));
    EXPECT_EQ(desktop.GetWindowRect(*window), before);

    hands.Click(Find(*window, VoCaptionPart::Action::kCollapse));
    EXPECT_LT(desktop.GetWindowRect(*window).GetHeight(), 40);
    hands.Click(Find(*window, VoCaptionPart::Action::kCollapse));
    EXPECT_EQ(desktop.GetWindowRect(*window), before);

    hands.Click(Find(*window, VoCaptionPart::Action::kClose));
    EXPECT_FALSE(window->IsWindowVisible());
}

TEST_F(HostStyle, OnlyTheTabUnderTheMouseLightsUp) {
    const auto window = MakeWindow("window", {400, 100});
    auto& tabs = window->Add<VoTabSet>("tabs");
    window->SetClientControl(&tabs);
    for (const char* text : {"one", "two", "three"})
        tabs.AddTab(VoContentDataRef({.text = VoString::FromLiteral(text)}));
    window->Show();
    const auto getColor = [&](std::size_t index) {
        const VoRect tab = tabs.GetRows()[index].rectangle + tabs.GetPositionInWindow();
        return desktop.TakePicture({tab.left + 6, tab.top + 6, tab.left + 6, tab.top + 6}).GetPixel(0, 0);
    };
    const VoColor atRest = getColor(1);
    desktop.MoveMouse(GetMiddle(tabs.GetRows()[2].rectangle) + tabs.GetPositionInWindow());
    EXPECT_EQ(getColor(1), atRest);
    EXPECT_NE(getColor(2), atRest);
}

TEST_F(HostStyle, EveryControlForKeysShowsThatItHasTheFocus) {
    const auto window = MakeWindow("window", {800, 600});
    window->LoadXmlAttributes(Described(
        "<w><vertical><menubar><item text='File'/></menubar><button/><button showbackground='0'/><checkbox/>"
        "<tracker/><switcher/><edit/><comboedit/><multilineedit/><tabset><items><item text='Tab'/></items>"
        "</tabset><listbox/><treecontrol/><colorselectbutton/><vector2deditor/><signalgeneratoreditor/>"
        "<grapheditor/></vertical></w>"));
    window->Show();
    desktop.Settle();
    desktop.MoveMouse({-1, -1});
    const auto look = [&](const VoControl& control) {
        return GetPixels(desktop.TakePicture(control.GetOwnRect() + control.GetPositionInWindow() +
                                             window->GetPosition()));
    };
    VoControl* const first = window->GetFocusedControl();
    std::set<const VoControl*> seen;
    do {
        const VoControl& control = *window->GetFocusedControl();
        const auto focused = look(control);
        hands.Press(kVoKeyTab);
        EXPECT_NE(look(control), focused)
            << control.GetName().ToUTF8() << " of type " << static_cast<int>(control.GetControlType());
        seen.insert(&control);
    } while (window->GetFocusedControl() != first && seen.size() < 100);
    EXPECT_GE(seen.size(), 14u);
}

TEST_F(HostStyle, DrawsInNoColorsButThoseOfItsPalette) {
    constexpr VoColor kGrey(0xff808080); // which is its own opposite, too
    windows.SetDefaultStyle(
        std::make_unique<VoHostStyle>(1, VoPalette{kGrey, kGrey, kGrey, kGrey, kGrey, kGrey, kGrey, kGrey,
                                                   kGrey, kGrey, kGrey, kGrey, kGrey, kGrey}));
    const auto window = MakeWindow("window", {800, 600});
    window->LoadXmlAttributes(Described(
        "<w caption='Window'><vertical><menubar><item text='File'/></menubar><button text='a' icon='save'/>"
        "<button switchable='1' switched='1'/><checkbox check='1'/><tracker/><switcher/><comboedit/>"
        "<progressbar vomax='2' value='1'/><tabset><items><item text='Tab'/></items></tabset>"
        "<panel caption='Panel' collapsable='1'/><splitter><panel/><panel/></splitter>"
        "<scrollbar vertical='0' position='20' pagesize='40'/>"
        "<listbox itemchecks='1' selected='1'><item text='a' check='1'/><item text='b'/></listbox>"
        "<treecontrol><item><item text='a'><item/></item></item></treecontrol>"
        "<grapheditor/></vertical></w>"));
    window->Show();
    for (int step = 0; step < 16; ++step) {
        const VoControl& focused = *window->GetFocusedControl();
        desktop.MoveMouse(window->GetPosition() + focused.GetPositionInWindow() + VoPoint{5, 5});
        desktop.Settle();
        constexpr int kBorder = 8; // with the corners
        const VoBitmap picture = desktop.TakePicture(VoInset(desktop.GetWindowRect(*window), kBorder));
        int furthest = 0;
        for (int y = 0; y < picture.GetHeight(); ++y)
            for (const VoColor pixel : picture.GetRow(y))
                for (const int channel : {pixel.red, pixel.green, pixel.blue})
                    furthest = std::max(furthest, std::abs(channel - kGrey.red));
        EXPECT_LT(furthest, 12) << "at a control of type " << static_cast<int>(focused.GetControlType());
        if (step == 14)
            window->SetEnabled(false);
        else
            hands.Press(kVoKeyTab);
    }
}

TEST_F(HostStyle, ThumbsFollowTheMouseFromEndToEnd) {
    const auto window = MakeWindow("window", {400, 300});
    auto& bar = window->Add<VoScrollBar>("bar", VoAxis::kVertical, 0, 999, 0, 100);
    bar.Options().isAutoSized = false;
    bar.SetSize({10, 200});
    window->Show();
    desktop.Settle();

    const VoPoint top = bar.GetPositionInWindow() + window->GetPosition() + VoPoint{5, 6};
    desktop.MoveMouse(top);
    desktop.PressButton(VoClick::kLeft);
    EXPECT_EQ(bar.GetRange().position, 0) << "a press on the thumb moves nothing";
    desktop.MoveMouse(top + VoPoint{0, 90});
    EXPECT_EQ(bar.GetRange().position, 450);
    desktop.MoveMouse(top + VoPoint{0, 500});
    EXPECT_EQ(bar.GetRange().position, 900);
    desktop.ReleaseButton(VoClick::kLeft);
}

TEST(Icons, HaveSharpEdgesAtTheirOwnSize) {
    for (const VoStdIcon icon : {VoStdIcon::kPlus, VoStdIcon::kMinus, VoStdIcon::kDiv, VoStdIcon::kList,
                                 VoStdIcon::kMaximize, VoStdIcon::kUnmaximize, VoStdIcon::kMinimize,
                                 VoStdIcon::kSelector, VoStdIcon::kPause, VoStdIcon::kZoomIn}) {
        const VoAlphaMask mask = VoMakeIconMask(icon, 16);
        int drawn = 0;
        for (int y = 0; y < 16; ++y)
            for (int x = 0; x < 16; ++x) {
                const int coverage = mask.GetValue(x, y);
                EXPECT_TRUE(coverage == 0 || coverage == 255)
                    << VoNameOf(icon).ToUTF8() << " " << x << "," << y;
                drawn += coverage != 0;
            }
        EXPECT_GT(drawn, 0) << VoNameOf(icon).ToUTF8();
    }
}

} // namespace
