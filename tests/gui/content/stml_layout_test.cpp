#include "gui/content/stml_layout.h"

#include "gui/content/content_layout.h"
#include "gui/content/content_test_canvas.h"

#include <gtest/gtest.h>

namespace {

/// Characters have 8 x 10 pixels, or 8 x 20 in large fonts, and icons 6 x 4 pixels. Each character is drawn
/// as two pixels, 2 pixels to the right of its top left corner and 3 pixels below it.
class STMLLayout : public testing::Test {
protected:
    VoSTMLLayout& CreateLayout(const VoString& markup) {
        items = VoParseSTML(markup, false);
        layout =
            std::make_unique<VoSTMLLayout>(items, canvas.drawer, VoStdFont::kNormal, VoColor(0xff000000));
        return *layout;
    }
    /// Draws the text into the bitmap of 200 x 100 pixels and returns the bounds of all pixels with this
    /// color.
    VoRect Draw(const VoString& markup, std::uint32_t rgb) {
        canvas.Clear();
        CreateLayout(markup).Draw(canvas.bitmap.GetBounds());
        return canvas.FindDrawnRect(rgb);
    }

    ContentTestCanvas canvas;
    VoVector<VoSTMLItem> items;
    std::unique_ptr<VoSTMLLayout> layout;
};

constexpr std::uint32_t kBlack = 0, kRed = 0xff0000, kGreen = 0x00ff00, kBlue = 0x0000ff;

} // namespace

TEST_F(STMLLayout, MeasuresDocuments) {
    struct Case {
        const char* markup;
        int minimalWidth;
        int height;              ///< height if each paragraph takes one line
        VoPoint sizeForWidth100; ///< used width and height if lines wrap at 100 pixels
    };
    const Case cases[] = {
        {"", 0, 0, {0, 0}},
        {"<p>", 0, 10, {0, 10}},
        {"aa bbb cccc dddd", 32, 10, {88, 20}},
        {"aa <l1>b</l1>", 16, 20, {32, 20}},
        {"a<img icon=eye>b c", 22, 10, {38, 10}},
        {"a<img id=abcd>b", 16, 10, {16, 10}},
        {"a<hline>b", 13, 33, {13, 33}},
        {"<p singleline=1>aa bbb cccc dddd", 128, 10, {128, 10}},
        // The first cell is as wide as the bullet, and the second cell gets the rest. Both have a padding of
        // 2.
        {"<li>aa bb</li>", 30, 14, {54, 14}},
        {"<tr cellspaces=4 padding=1 border=1><td width=20 padding=0>a</td><td padding=0>bb</td></tr>",
         44,
         14,
         {44, 14}},
        {"<tr height=30><td>a</td></tr>", 12, 30, {12, 30}},
        // Two cells without a width are equally wide. The wider text determines the width of both.
        {"<tr><td>a</td><td>bbb</td></tr>", 56, 14, {56, 14}},
        {"<tr><td width=100%>a</td><td>bbb</td></tr>", 12, 14, {12, 14}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.markup);
        const VoSTMLLayout& text = CreateLayout(VoString::FromLiteral(c.markup));
        EXPECT_EQ(text.GetMinimalWidth(), c.minimalWidth);
        EXPECT_EQ(text.GetHeight(), c.height);
        EXPECT_EQ(text.GetSizeForWidth(100), c.sizeForWidth100);
    }
    const VoSTMLLayout& text = CreateLayout("aa bb cc dd");
    EXPECT_EQ(text.GetWidthForHeight(10), 88);
    EXPECT_EQ(text.GetWidthForHeight(20), 40);
    EXPECT_EQ(text.GetWidthForHeight(19), 88);
}

TEST_F(STMLLayout, DrawsCharactersOnOneBaseline) {
    EXPECT_EQ(Draw("a<l1><cred>b", kRed), (VoRect{10, 3, 11, 3}));
    EXPECT_EQ(canvas.FindDrawnRect(kBlack), (VoRect{2, 13, 3, 13}));
    // The icon is centered vertically in its line.
    EXPECT_EQ(Draw("a<img icon=eye>", kGreen), (VoRect{8, 2, 13, 5}));
}

TEST_F(STMLLayout, AlignsLines) {
    EXPECT_EQ(Draw("<left>ab", kBlack), (VoRect{2, 3, 11, 3}));
    EXPECT_EQ(Draw("<center>ab", kBlack), (VoRect{94, 3, 103, 3}));
    EXPECT_EQ(Draw("<right>ab", kBlack), (VoRect{186, 3, 195, 3}));
    // A justified line that wraps reaches both edges.
    EXPECT_EQ(Draw("aaaaaaaa bbbbbbbb <cred>c</cred> ddddddddd", kRed).left, 192);
}

TEST_F(STMLLayout, DrawsTables) {
    // The width of 200 pixels consists of 2 for the border, 34 for the first cell with its padding, 8 for the
    // spacing and 156 for the other two cells.
    const VoString row = "<tr border=1 cellspaces=4><td width=30><cred>a</td>"
                         "<td valign=bottom><cblue>b</td><td width=25%><l1><cgreen>c</td></tr>";
    EXPECT_EQ(Draw(row, kRed), (VoRect{5, 6, 6, 6}));
    EXPECT_EQ(canvas.FindDrawnRect(kBlue), (VoRect{43, 16, 44, 16}));
    EXPECT_EQ(canvas.FindDrawnRect(kGreen), (VoRect{164, 6, 165, 6}));
    EXPECT_EQ(canvas.FindDrawnRect(kBlack), (VoRect{0, 0, 199, 25}));
    // A row can fill the whole height, as in menus.
    EXPECT_EQ(Draw("<tr height=100%><td valign=center>a</td></tr>", kBlack), (VoRect{4, 48, 5, 48}));
    EXPECT_EQ(Draw("<hline color=red alpha=255>", kRed), (VoRect{6, 5, 193, 5}));
    // Cells for which no space remains don't cover other cells.
    EXPECT_EQ(Draw("<tr><td width=52%>a<td width=52%>b<td>c<td width=9><cred>d</tr>", kRed).left, 198);
    EXPECT_EQ(Draw("<tr><td width=150>a<td>b<td width=100><cred>c</tr>", kRed).left, 158);
}

TEST_F(STMLLayout, InvertsTextAndBackground) {
    // An inverted paragraph has a dark background and light text. Text with a color of its own keeps it.
    EXPECT_EQ(Draw("<p invert=1>a<cred>b", kBlack), (VoRect{0, 0, 199, 9}));
    EXPECT_EQ(canvas.bitmap.GetPixel(3, 3).red, 254);
    EXPECT_EQ(canvas.FindDrawnRect(kRed), (VoRect{11, 3, 11, 3}));
    EXPECT_EQ(Draw("a<ci>b", kBlack), (VoRect{2, 0, 15, 9}));
    EXPECT_GT(canvas.bitmap.GetPixel(11, 3).red, 200);
    // Inverse text in an inverted paragraph looks like normal text.
    Draw("<p invert=1>a<ci>b", kBlack);
    EXPECT_GT(canvas.bitmap.GetPixel(9, 1).red, 200);
    EXPECT_LT(canvas.bitmap.GetPixel(11, 3).red, 50);
}

TEST_F(STMLLayout, IsMeasuredAndDrawnAsContent) {
    VoContentData content{.text = "old", .textFlags = kVoTextSingleLine, .alignment = VoAlignment::kCenter};
    VoSetRichText(content, "one <b>two</b><p>three");
    EXPECT_EQ(VoGetDisplayText(content), "one two\nthree");
    EXPECT_EQ(content.alignment, VoAlignment::kCenter);
    EXPECT_EQ(VoMeasureContent(content, canvas.drawer), (VoPoint{58, 24}));
    EXPECT_EQ(VoMeasureContentMinimalWidth(content, canvas.drawer), 58);

    content = {.textColor = 0xffff0000U, .font = VoStdFont::kLarge1};
    VoSetRichText(content, "a");
    EXPECT_EQ(VoMeasureContentHeight(content, canvas.drawer), 14);
    content.textColor = 0xffff0000U;
    content.font = VoStdFont::kLarge1;
    EXPECT_EQ(VoMeasureContentHeight(content, canvas.drawer), 24);
    VoDrawContent(content, canvas.drawer, canvas.bitmap.GetBounds());
    EXPECT_EQ(canvas.FindDrawnRect(kRed), (VoRect{3, 5, 4, 5}));
}

TEST_F(STMLLayout, SurvivesExtremeNumbers) {
    Draw("<tr height=999999999999 padding=65535 cellspaces=65535 border=65535><td width=999999999 "
         "padding=65535>"
         "<hline size=-999999999 vspace=-999999999 hspace=999999999><td width=99999%>a<td width=1%>b<td>c"
         "<img icon=eye width=999999999 height=9999999%></tr>d",
         kBlack);
    layout->GetWidthForHeight(1);
    EXPECT_GE(layout->GetSizeForWidth(-5).y, 0);
}
