/*
 * Lays out controls in windows and panels and checks their bounds, their minimal sizes or the
 * contents of the layouts. Some layouts come from XML descriptions, others are built with
 * AddLayout and Place. GetPlacement leads from a description to bounds: it fixes the size of the
 * window, loads the controls, shows the window and prints where they are. Bounds include their
 * last pixel, so 20 rows from the top end in row 19, and a control without height ends at -1.
 * Minimal sizes go the other way, from the controls up to their panel, in UpdateMinimalSize.
 */
#include "gui/layout/corner.h"
#include "gui/layout/grid.h"
#include "gui/layout/layout.h"
#include "support/expect_error.h"
#include "support/gui_test.h"

#include <sstream>

namespace {

using Layouts = GuiTest;

/// Loads a description into a window with a client area of 100 x 100 pixels, and returns the bounds of its
/// controls.
std::string GetPlacement(VoControl& window, const char* description) {
    // Keeps the window at 100 x 100 pixels even if its controls need more, as in some of the
    // cases.
    window.GetOptions().autoDetectMinimalSize = false;
    window.SetExtentWithoutLayout(VoAxis::kHorizontal, 100);
    window.SetExtentWithoutLayout(VoAxis::kVertical, 100);
    window.LoadXmlAttributes(ParseDescription(description));
    // Makes the size from the description the minimal size, which the layouts have to respect.
    // This must happen before Show, so that the bounds read afterwards depend on it.
    for (const auto& child : window.GetChildren())
        child->SetMinimalSize(child->GetSize());
    window.Show();
    std::ostringstream places;
    for (const auto& child : window.GetChildren())
        places << child->GetName().ToUTF8() << "=" << child->GetRect() << " ";
    return places.str();
}

} // namespace

TEST_F(Layouts, PlaceControlsInAWindow) {
    struct Case {
        const char* what;
        const char* description;
        // The name and the bounds of each control as GetPlacement prints them: left, top, right
        // and bottom, with a space behind each control.
        const char* places;
    };
    // In the first case, 80 rows remain below p. The default factor of 100 and the 300 of r divide
    // them into 20 and 60. With gaps of 5, 70 rows remain, the shares of 17.5 and 52.5 are rounded
    // down, and row 99 stays empty. Where a control of 35 pixels spans two columns of 10, these
    // get 15 more pixels, split into 8 and 7, so b starts at column 18. Where one row needs 60
    // pixels, the other two divide the remaining 40.
    const Case cases[] = {
        {"stretching controls divide the space by their stretch factors",
         "<w><vertical><control id='p' layoutratioy='0' sizey='20'/><control id='q'/>"
         "<control id='r' layoutratioy='300'/></vertical></w>",
         "p=0,0,99,19 q=0,20,99,39 r=0,40,99,99 "},
        {"the remainder of the division stays empty",
         "<w><vertical layoutspace='5'><control id='p' layoutratioy='0' sizey='20'/><control id='q'/>"
         "<control id='r' layoutratioy='300'/></vertical></w>",
         "p=0,0,99,19 q=0,25,99,41 r=0,47,99,98 "},
        {"wrapping text gets the height that it needs and a part of the remaining space",
         "<w><vertical><multilinestatic id='a' plastic='1' text='aaaaaaa bbbbbbb'/><control id='b'/>"
         "</vertical></w>",
         "a=0,0,99,61 b=0,62,99,99 "},
        {"margins are on both sides of a control",
         "<w><horizontal><control id='a' layoutratiox='0' sizex='20' layoutborderx='5'/>"
         "<control id='b'/></horizontal></w>",
         "a=5,0,24,99 b=30,0,99,99 "},
        {"wrapping text has margins, too, even without enough space",
         "<w><vertical><control id='a' layoutratioy='0' sizey='20' layoutbordery='5'/>"
         "<multilinestatic id='b' plastic='1' layoutratioy='0' text='aaaaaaa bbbbbbb' layoutbordery='5'/>"
         "<control id='c' layoutbordery='40'/></vertical></w>",
         "a=0,5,99,24 b=0,35,99,58 c=0,104,99,103 "},
        {"an invisible strip takes no space",
         "<w><left layoutspace='9'><control id='a' visible='0' sizex='30'/></left>"
         "<vertical><control id='b'/></vertical></w>",
         "a=0,0,29,-1 b=0,0,99,99 "},
        {"strips are as thick as their thickest control, and the client control fills the remaining space",
         "<w><left><control id='a' sizex='40' layoutratiox='0'/><control id='b' sizex='60' layoutratiox='0'/>"
         "</left><bottom><control id='c' sizey='10'/></bottom><control id='d' clientlayout='1'/></w>",
         "a=0,0,39,49 b=0,50,59,99 c=60,90,99,99 d=60,0,99,89 "},
        {"controls that don't stretch are aligned in their cells",
         "<w><horizontal><control id='a' layoutratiox='0' layoutratioy='0' sizex='20' sizey='20' "
         "layoutplacement='left,top'/></horizontal><overlay><control id='b'/></overlay></w>",
         "a=0,0,19,19 b=0,0,-1,-1 "},
        {"a grid fills row by row, and spans skip cells",
         "<w><grid columns='2' verticalfill='1'><control id='a' hspan='2'/><control id='b'/><control id='c'/>"
         "</grid></w>",
         "a=0,0,99,49 b=0,50,49,99 c=50,50,99,99 "},
        {"the last row gets the remaining pixel",
         "<w><grid columns='1' verticalfill='1'><control id='a'/><control id='b'/><control "
         "id='c'/></grid></w>",
         "a=0,0,99,32 b=0,33,99,65 c=0,66,99,99 "},
        {"a row that needs more than an equal part gets its minimal height",
         "<w><grid columns='1' verticalfill='1'><control id='a' sizey='10'/><control id='b' sizey='60'/>"
         "<control id='c' sizey='10'/></grid></w>",
         "a=0,0,99,19 b=0,20,99,79 c=0,80,99,99 "},
        {"a control that spans columns widens them, and the first one gets the odd pixel",
         "<w><grid columns='3'><control id='a' sizex='10' sizey='9' layoutratiox='0'/>"
         "<control id='b' sizex='10' sizey='9' layoutratiox='0'/><control id='c' sizey='9'/>"
         "<control id='d' sizex='35' sizey='9' layoutratiox='0' hspan='2'/></grid></w>",
         "a=0,0,9,8 b=18,0,27,8 c=35,0,99,8 d=0,9,34,17 "},
        {"a control that spans otherwise empty rows keeps its height",
         "<w><grid columns='2'><control id='a' sizey='20'/><control id='b' sizey='20'/>"
         "<control id='c' vspan='2' sizey='30'/></grid></w>",
         "a=0,0,49,19 b=50,0,99,19 c=0,20,49,49 "},
        {"the height of wrapping text depends on all columns that it spans",
         "<w><grid columns='2'><control id='a' sizey='9'/><control id='b' sizey='9'/>"
         "<multilinestatic id='c' plastic='1' hspan='2' vspan='2' text='aaaa bbbb'/></grid></w>",
         "a=0,0,49,8 b=50,0,99,8 c=0,9,99,20 "},
        {"other rows divide the height that wrapping text leaves",
         "<w><grid columns='1' verticalfill='1'><multilinestatic id='a' plastic='1' text='aaaaaaa bbbbbbb'/>"
         "<control id='b'/><control id='c'/></grid></w>",
         "a=0,0,99,23 b=0,24,99,61 c=0,62,99,99 "},
        {"a corner layout has corners, edges and a center",
         "<w><corner layoutspace='2'><control id='a' target='corner0' autodetectminimalsize='0'/>"
         "<control id='b' target='top' sizey='10'/></corner><control id='c' clientlayout='1'/></w>",
         "a=0,0,-1,9 b=2,0,99,9 c=0,12,99,99 "},
        {"controls in corners have margins",
         "<w><corner><control id='a' target='corner0' sizex='20' sizey='10' layoutborderx='3' "
         "layoutbordery='2'/></corner><control id='b' clientlayout='1'/></w>",
         "a=3,2,22,11 b=26,14,99,99 "},
        {"an overlay leaves the space to its right and below it",
         "<w><overlay layoutspace='6'><control id='a' layoutratiox='0' layoutratioy='0' sizex='40' "
         "sizey='30'/>"
         "</overlay><control id='b' clientlayout='1'/></w>",
         "a=0,0,39,29 b=45,35,99,99 "},
        {"the bottom margin is as large as the top margin",
         "<w><occupyborder x1='10' y1='20' x2='5'/><control id='a' clientlayout='1'/></w>", "a=10,20,94,79 "},
        {"manual positions are relative to the space that the layouts leave",
         "<w><left><control id='a' sizex='30' layoutratiox='0'/></left>"
         "<control id='b' posx='10' posy='20' sizex='5' sizey='6'/></w>",
         "a=0,0,29,99 b=40,20,44,25 "},
        {"a nested layout also takes the controls that follow it",
         "<w><left><control id='a' sizex='10' layoutratiox='0'/><top><control id='b' sizey='10'/></top>"
         "<control id='c' sizey='10'/></left></w>",
         "a=0,0,9,99 b=10,0,54,9 c=55,0,99,9 "},
    };
    // Each case gets a new window, so no layout or control is left from the one before.
    for (const Case& test : cases)
        EXPECT_EQ(GetPlacement(*MakeWindow(), test.description), test.places) << test.what;
}

TEST_F(Layouts, AddUpTheMinimalSizesOfTheirControls) {
    const auto window = MakeWindow();
    VoPanel& panel = window->Add<VoPanel>("panel", false);
    panel.LoadXmlAttributes(ParseDescription("<p><top layoutspace='5'><control id='a'/></top>"
                                             "<left layoutspace='5'><control id='b'/></left></p>"));
    // Turns off both kinds of automatic size, so that the minimal sizes set below aren't replaced
    // by measured ones.
    for (const auto& child : panel.GetChildren())
        child->GetOptions().autoDetectMinimalSize = child->GetOptions().isAutoSized = false;
    panel.Find("a")->SetMinimalSize({100, 20});
    panel.Find("b")->SetMinimalSize({30, 50});
    panel.UpdateMinimalSize();
    // The 20 rows of the top strip, the gap of 5 and the 50 rows of b add up to 75. The width is
    // that of the wider strip.
    EXPECT_EQ(panel.GetMinimalSize(), (VoPoint{100, 75})) << "there is no spacing behind the last strip";
}

TEST_F(Layouts, IncludeGapsSpansAndTextInTheirMinimalSize) {
    // In the corner layout, two controls and a gap give 20 + 5 + 20 = 45 and 30 + 5 + 30 = 65. In
    // the grid, two columns and their gap need only 44, so the spanning control determines the
    // width of 100, and the two rows need 30 + 4 + 30 = 64.
    const struct {
        const char* what;
        const char* description;
        VoPoint size;
    } cases[] = {
        {"a corner layout has spacing around its center",
         "<p><corner layoutspace='5'><control id='a' target='right'/>"
         "<control id='b' target='bottom'/></corner><control clientlayout='1'/></p>",
         {45, 65}},
        {"the spanned columns are wide enough for a stretching control",
         "<p><grid columns='2' layoutspace='4'><control id='a'/><control id='b'/><control id='wide' "
         "hspan='2'/>"
         "</grid></p>",
         {100, 64}},
    };
    for (const auto& [what, description, size] : cases) {
        const auto window = MakeWindow();
        VoPanel& panel = window->Add<VoPanel>("panel", false);
        panel.LoadXmlAttributes(ParseDescription(description));
        for (const auto& child : panel.GetChildren()) {
            child->GetOptions().autoDetectMinimalSize = child->GetOptions().isAutoSized = false;
            child->SetMinimalSize({child->GetName() == "wide" ? 100 : 20, 30});
        }
        panel.UpdateMinimalSize();
        EXPECT_EQ(panel.GetMinimalSize(), size) << what;
    }

    const auto window = MakeWindow();
    VoPanel& panel = window->Add<VoPanel>("panel", false);
    // The height of wrapping text depends on its width, and here no other control gives the grid a
    // height.
    panel.LoadXmlAttributes(
        ParseDescription("<p><grid><multilinestatic id='a' plastic='1' text='aaaa bbbb'/></grid></p>"));
    panel.UpdateMinimalSize();
    EXPECT_GT(panel.GetMinimalSize().y, 0) << "a grid that contains only wrapping text";
}

TEST_F(Layouts, MeasureNestedPanelsOnlyOnce) {
    const auto window = MakeWindow();
    VoControl* innermost = window.get();
    // If each panel measured its child twice, every level would double the work, up to 2^200 calls
    // for the innermost one. Grids and client layouts alternate, so that neither kind may do this.
    for (int i = 0; i < 200; ++i) {
        VoPanel& panel = innermost->Add<VoPanel>("panel", false);
        if (i % 2 == 0)
            innermost->AddLayout<VoLayoutGrid>().Place(panel);
        else
            innermost->AddLayout<VoLayoutClient>(VoAxis::kVertical).Place(panel);
        innermost = &panel;
    }
    window->Show();
    EXPECT_TRUE(window->IsWindowVisible()) << "measuring each panel twice would take forever";
}

TEST_F(Layouts, ReleaseRemovedControls) {
    const auto window = MakeWindow();
    auto& grid = window->AddLayout<VoLayoutGrid>(2);
    VoControl& first = window->Add<VoControl>("first");
    VoControl& second = window->Add<VoControl>("second");
    grid.Place(first);
    grid.Place(second);
    EXPECT_EQ(grid.GetRowCount(), 1);
    VoControl& third = window->Add<VoControl>("third");
    // The first two controls fill row 0 of the two columns, so the third one starts row 1.
    grid.Place(third);
    window->Remove(third);
    EXPECT_EQ(grid.GetRowCount(), 1) << "the empty row is removed";
    // Placing a control in an occupied cell removes the control that was there. A control that is placed
    // again leaves its old cell.
    grid.SetCell(0, 0, second);
    EXPECT_EQ(first.GetContainingLayout(), nullptr);
    // The list contains `second` just once, since its old cell (0, 1) is empty now.
    EXPECT_EQ(grid.GetControls(), (VoVector<VoControl*>{&second}));
    // `first` lost its cell to `second` but is still a child of the window, so it can be placed in
    // a corner below.
    ExpectError([&] { grid.RemoveControl(first); }, "Index out of range.");

    auto& corner = window->AddLayout<VoLayoutCorner>();
    corner.SetCornerControl(VoLayoutCorner::kTopLeft, first);
    // Removing the control from the window must also clear its corner. Otherwise the layout run by
    // Show would use a control that is gone.
    window->Remove(first);
    window->Show();
    EXPECT_TRUE(corner.GetControls().empty());
}

TEST_F(Layouts, GridsThatShrinkPlaceNewControlsInFreeCells) {
    const auto window = MakeWindow();
    auto& grid = window->AddLayout<VoLayoutGrid>(3);
    VoVector<VoControl*> controls;
    const auto place = [&] {
        controls.push_back(&window->Add<VoControl>());
        grid.Place(*controls.back());
    };
    place();
    place();
    // Two controls are in columns 0 and 1, and the next cell would be column 2. With two columns
    // left, that cell no longer exists, so the third control has to go to row 1.
    grid.SetColumnCount(2);
    place();
    EXPECT_EQ(grid.GetControls(), controls) << "the new control must get a free cell";
    EXPECT_EQ(grid.GetRowCount(), 2);
    // Cuts off row 1, where the third control was. If the grid still took row 1 as the current
    // one, EndRow would go on to row 2, and the next control would leave row 1 empty.
    grid.SetRowCount(1);
    grid.EndRow();
    place();
    EXPECT_EQ(grid.GetRowCount(), 2) << "there must be no empty row between the controls";
}

TEST_F(Layouts, GridsKeepTheSizesOfHiddenControls) {
    const auto window = MakeWindow();
    GetPlacement(
        *window,
        "<w><grid columns='2'><control id='a' sizey='50'/><control layoutratioy='0' sizey='20'/></grid></w>");
    VoControl& a = *window->Find("a");
    // While `a` is hidden, the row could shrink to the 20 pixels of its neighbor. When `a`
    // returns, it must have its 50 again.
    a.SetVisible(false);
    a.SetVisible(true);
    EXPECT_EQ(a.GetCurrentSize().y, 50);
}

TEST_F(Layouts, StripsFitTheirOnlyText) {
    const auto window = MakeWindow();
    window->LoadXmlAttributes(
        ParseDescription("<w><top><static id='a' plastic='1' text='aaa bbb'/></top></w>"));
    window->Show();
    const VoControl& text = *window->Find("a");
    // If the strip were too small for the text, it would clip it, and the visible part would be
    // smaller than the control.
    EXPECT_EQ(text.GetVisibleRect().GetSize(), text.GetCurrentSize());
}

TEST_F(Layouts, ThrowForInvalidControlsAndSurviveExtremeNumbers) {
    const auto load = [this](const char* description) {
        MakeWindow()->LoadXmlAttributes(ParseDescription(description));
    };
    ExpectError([&] { load("<w><corner><control target='middle'/></corner></w>"); },
                "Invalid target for corner layout.");
    ExpectError([&] { load("<w><corner><control/></corner></w>"); },
                "Could not find required attribute (target).");
    // This layout only reserves margins and accepts no controls, hence the error code for
    // something that isn't implemented.
    ExpectError([&] { load("<w><occupyborder><control/></occupyborder></w>"); },
                "Service \"add control to occupy-space layout\" is not implemented.", kVoNotImplemented);
    // Very large numbers must neither slow down the layout nor use too much memory.
    load("<w><grid columns='-5'><control hspan='2000000000'/><control vspan='-9'/></grid></w>");
    // Sums of very large numbers must not overflow.
    std::string many;
    // The factors add up to 2100 * 2e9 = 4.2e12, far beyond 32 bits. The share of each control in
    // the 100 rows is less than one and is rounded down to 0, so the last control ends at -1.
    for (int i = 0; i < 2100; ++i)
        many += "<control id='c' layoutratioy='2000000000'/>";
    EXPECT_TRUE(GetPlacement(*MakeWindow(), ("<w><vertical>" + many + "</vertical></w>").c_str())
                    .ends_with("c=0,0,99,-1 "));
}
