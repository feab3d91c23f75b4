#include "gui/content/stml_layout.h"

#include "gui/content/content_layout.h"
#include "gui/content/content_look.h"

#include <gtest/gtest.h>

namespace {

/// Characters take 8 x 10 pixels, in large fonts 8 x 20, icons 6 x 4. A character shows two pixels, 2 to the
/// right and 3 below its corner.
class STMLLayout : public testing::Test {
protected:
    VoSTMLLayout& Lay(const VoString& markup) {
        items = VoParseSTML(markup, false);
        layout =
            std::make_unique<VoSTMLLayout>(items, picture.drawer, VoStdFont::kNormal, VoColor(0xff000000));
        return *layout;
    }
    /// Where the colour stands when the text is drawn over the whole picture of 200 x 100 pixels.
    VoRect Draw(const VoString& markup, std::uint32_t rgb) {
        picture.Clear();
        Lay(markup).Draw(picture.bitmap.GetBounds());
        return picture.Find(rgb);
    }

    ContentPicture picture;
    VoVector<VoSTMLItem> items;
    std::unique_ptr<VoSTMLLayout> layout;
};

constexpr std::uint32_t kBlack = 0, kRed = 0xff0000, kGreen = 0x00ff00, kBlue = 0x0000ff;

} // namespace

TEST_F(STMLLayout, MeasuresDocuments) {
    struct Case {
        const char* markup;
        int minimalWidth;
        int height;    ///< with one line a paragraph
        VoPoint at100; ///< what is used of a width of 100, and the height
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
        // The bullet's cell is as wide as it, the other one has the rest; both have a padding of 2.
        {"<li>aa bb</li>", 30, 14, {54, 14}},
        {"<tr cellspaces=4 padding=1 border=1><td width=20 padding=0>a</td><td padding=0>bb</td></tr>",
         44,
         14,
         {44, 14}},
        {"<tr height=30><td>a</td></tr>", 12, 30, {12, 30}},
        // Two equal cells are as wide as twice the wider one.
        {"<tr><td>a</td><td>bbb</td></tr>", 56, 14, {56, 14}},
        {"<tr><td width=100%>a</td><td>bbb</td></tr>", 12, 14, {12, 14}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(c.markup);
        const VoSTMLLayout& text = Lay(VoString::FromLiteral(c.markup));
        EXPECT_EQ(text.GetMinimalWidth(), c.minimalWidth);
        EXPECT_EQ(text.GetHeight(), c.height);
        EXPECT_EQ(text.FitHeight(100), c.at100);
    }
    const VoSTMLLayout& text = Lay("aa bb cc dd");
    EXPECT_EQ(text.FitWidth(10), 88);
    EXPECT_EQ(text.FitWidth(20), 40);
    EXPECT_EQ(text.FitWidth(19), 88);
}

TEST_F(STMLLayout, DrawsCharactersOnOneBaseline) {
    EXPECT_EQ(Draw("a<l1><cred>b", kRed), (VoRect{10, 3, 11, 3}));
    EXPECT_EQ(picture.Find(kBlack), (VoRect{2, 13, 3, 13}));
    // The icon is as high as its line asks for, in the middle of it.
    EXPECT_EQ(Draw("a<img icon=eye>", kGreen), (VoRect{8, 2, 13, 5}));
}

TEST_F(STMLLayout, PlacesLines) {
    EXPECT_EQ(Draw("<left>ab", kBlack), (VoRect{2, 3, 11, 3}));
    EXPECT_EQ(Draw("<center>ab", kBlack), (VoRect{94, 3, 103, 3}));
    EXPECT_EQ(Draw("<right>ab", kBlack), (VoRect{186, 3, 195, 3}));
    // A wrapped line reaches both edges when it is justified.
    EXPECT_EQ(Draw("aaaaaaaa bbbbbbbb <cred>c</cred> ddddddddd", kRed).left, 192);
}

TEST_F(STMLLayout, DrawsTables) {
    // 200 pixels: 2 x 1 of border, 30 + 2 x 2 fixed, 4 between the cells, and 160 to share.
    const VoString row = "<tr border=1 cellspaces=4><td width=30><cred>a</td>"
                         "<td valign=bottom><cblue>b</td><td width=25%><l1><cgreen>c</td></tr>";
    EXPECT_EQ(Draw(row, kRed), (VoRect{5, 6, 6, 6}));
    EXPECT_EQ(picture.Find(kBlue), (VoRect{43, 16, 44, 16}));
    EXPECT_EQ(picture.Find(kGreen), (VoRect{164, 6, 165, 6}));
    EXPECT_EQ(picture.Find(kBlack), (VoRect{0, 0, 199, 25}));
    // A row can fill the picture, as the entries of menus do.
    EXPECT_EQ(Draw("<tr height=100%><td valign=center>a</td></tr>", kBlack), (VoRect{4, 48, 5, 48}));
    EXPECT_EQ(Draw("<hline color=red alpha=255>", kRed), (VoRect{6, 5, 193, 5}));
    // Cells for which nothing is left take nothing from those beside them.
    EXPECT_EQ(Draw("<tr><td width=52%>a<td width=52%>b<td>c<td width=9><cred>d</tr>", kRed).left, 198);
    EXPECT_EQ(Draw("<tr><td width=150>a<td>b<td width=100><cred>c</tr>", kRed).left, 158);
}

TEST_F(STMLLayout, InvertsTheGround) {
    // Dark ground, and light text in it; colours of their own stay.
    EXPECT_EQ(Draw("<p invert=1>a<cred>b", kBlack), (VoRect{0, 0, 199, 9}));
    EXPECT_EQ(picture.bitmap.GetPixel(3, 3).red, 254);
    EXPECT_EQ(picture.Find(kRed), (VoRect{11, 3, 11, 3}));
    EXPECT_EQ(Draw("a<ci>b", kBlack), (VoRect{2, 0, 15, 9}));
    EXPECT_GT(picture.bitmap.GetPixel(11, 3).red, 200);
    // Inverse characters on an inverse ground are as ordinary ones elsewhere.
    Draw("<p invert=1>a<ci>b", kBlack);
    EXPECT_GT(picture.bitmap.GetPixel(9, 1).red, 200);
    EXPECT_LT(picture.bitmap.GetPixel(11, 3).red, 50);
}

TEST_F(STMLLayout, AContentShowsIt) {
    VoContentData content{.text = "old", .textFlags = kVoTextSingleLine, .alignment = VoAlignment::kCenter};
    VoSetMarkup(content, "one <b>two</b><p>three");
    EXPECT_EQ(VoGetShownText(content), "one two\nthree");
    EXPECT_EQ(content.alignment, VoAlignment::kCenter);
    EXPECT_EQ(VoMeasureContent(content, picture.drawer), (VoPoint{58, 24}));
    EXPECT_EQ(VoMeasureContentMinimalWidth(content, picture.drawer), 58);

    content = {.textColor = 0xffff0000U, .font = VoStdFont::kLarge1};
    VoSetMarkup(content, "a");
    EXPECT_EQ(VoMeasureContentHeight(content, picture.drawer), 14);
    content.textColor = 0xffff0000U;
    content.font = VoStdFont::kLarge1;
    EXPECT_EQ(VoMeasureContentHeight(content, picture.drawer), 24);
    VoDrawContent(content, picture.drawer, picture.bitmap.GetBounds());
    EXPECT_EQ(picture.Find(kRed), (VoRect{3, 5, 4, 5}));
}

TEST_F(STMLLayout, AbsurdNumbersStayHarmless) {
    Draw("<tr height=999999999999 padding=65535 cellspaces=65535 border=65535><td width=999999999 "
         "padding=65535>"
         "<hline size=-999999999 vspace=-999999999 hspace=999999999><td width=99999%>a<td width=1%>b<td>c"
         "<img icon=eye width=999999999 height=9999999%></tr>d",
         kBlack);
    layout->FitWidth(1);
    EXPECT_GE(layout->FitHeight(-5).y, 0);
}
