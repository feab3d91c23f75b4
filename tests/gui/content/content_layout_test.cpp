/*
 * Checks how contents made of text, an image or an object of their own are measured, aligned,
 * drawn and loaded from XML. The expected numbers follow from the test style: characters of 8 x 10
 * pixels, images of 6 x 4, borders of 1 and 2 pixels, and a space of 3 or 5 pixels between text
 * and image. Drawing tests paint on a white canvas and then search it for the bounds of what was
 * painted.
 */
#include "graphics/icons.h"
#include "gui/content/content_layout.h"

#include "graphics/blend_mode.h"
#include "gui/content/content_object.h"
#include "gui/content/content_test_canvas.h"
#include "support/expect_error.h"

#include <gtest/gtest.h>

namespace {

// GoogleTest creates a new fixture for each test, so every test starts with a white canvas. A test
// that draws several times has to clear it in between.
class ContentLayout : public testing::Test {
protected:
    ContentTestCanvas canvas;
    VoDrawer& drawer = canvas.drawer;
};

} // namespace

// Text with an image beside it is 40 + 3 + 6 pixels wide plus 2 for the borders, which makes 51.
// The minimal width counts the longest word instead: 24 + 3 + 6 + 2 = 35. Text in a single line
// can't wrap, so its minimal width is the full 42. With the image above, the height is 10 + 5 + 4
// + 4 = 23. Borders in the content replace those of the style. Empty text has the height of a line
// in the size, but not in the separate height.
TEST_F(ContentLayout, MeasuresTextAndImageInEveryArrangement) {
    struct Case {
        VoContentData content;
        VoPoint size;
        int minimalWidth;
        int height;
    };
    const VoString text = "a bcd"; // five characters of 8 pixels; the longest word has three
    const Case cases[] = {
        {{}, {2, 4}, 2, 4},
        {{.text = ""}, {2, 14}, 2, 4},
        {{.text = text}, {42, 14}, 26, 14},
        {{.text = text, .textFlags = kVoTextSingleLine}, {42, 14}, 42, 14},
        {{.text = "a\nbcd"}, {26, 24}, 26, 24},
        {{.image = VoStdIcon::kEye}, {8, 8}, 8, 8},
        {{.text = text, .image = VoStdIcon::kEye}, {51, 14}, 35, 14},
        {{.text = text, .image = VoStdIcon::kEye, .spacing = 10}, {58, 14}, 42, 14},
        {{.text = text, .image = VoStdIcon::kEye, .imagePosition = VoImagePosition::kAboveText},
         {42, 23},
         26,
         23},
        {{.text = text, .borders = {{10, 20}}}, {60, 50}, 44, 50},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(&c - cases);
        EXPECT_EQ(VoMeasureContent(c.content, drawer), c.size);
        EXPECT_EQ(VoMeasureContentMinimalWidth(c.content, drawer), c.minimalWidth);
        EXPECT_EQ(VoMeasureContentHeight(c.content, drawer), c.height);
    }
}

// A width is chosen by the number of lines that fit: a height of 23 is one pixel short of two
// lines, so the text needs 90 pixels. A height of 34 has room for three lines, but these would be
// no narrower than two.
TEST_F(ContentLayout, FitsTextIntoAGivenHeightOrWidth) {
    const VoContentData content{.text = "aa bb cc dd"};
    struct Case {
        int height;
        int width;
    };
    // The text fits into one line of 11 characters, two lines of 5 or four lines of 2. It is never narrower
    // than a word.
    for (const Case& c : {Case{14, 90}, {23, 90}, {24, 42}, {34, 42}, {44, 18}, {500, 18}})
        EXPECT_EQ(VoMeasureContentWidthForHeight(content, drawer, c.height), c.width) << c.height;
    EXPECT_EQ(VoMeasureContentSizeForWidth(content, drawer, 90), (VoPoint{90, 14}));
    // Without borders, 87 pixels remain, one less than the whole text needs. The first line then
    // holds "aa bb cc", which is 64 pixels wide.
    EXPECT_EQ(VoMeasureContentSizeForWidth(content, drawer, 89), (VoPoint{66, 24}));
    EXPECT_EQ(VoMeasureContentSizeForWidth(content, drawer, 20), (VoPoint{18, 44}));

    // An image beside the text leaves less width for the text, and an image above or below it less height.
    VoContentData withImage = content;
    withImage.image = VoStdIcon::kEye;
    // The image and its space take 9 of the 98 pixels, which leaves the same 87 for the text as
    // above.
    EXPECT_EQ(VoMeasureContentSizeForWidth(withImage, drawer, 98), (VoPoint{75, 24}));
    withImage.imagePosition = VoImagePosition::kBelowText;
    // Borders, image and space take 13 pixels of the height. At 32, 19 remain for one line, and at
    // 33, 20 for two.
    EXPECT_EQ(VoMeasureContentWidthForHeight(withImage, drawer, 32), 90);
    EXPECT_EQ(VoMeasureContentWidthForHeight(withImage, drawer, 33), 42);

    const VoContentData singleLine{.text = "aa bb", .textFlags = kVoTextSingleLine};
    EXPECT_EQ(VoMeasureContentWidthForHeight(singleLine, drawer, 500), 42);
    EXPECT_EQ(VoMeasureContentSizeForWidth(singleLine, drawer, 20), (VoPoint{42, 14}));
}

// The borders leave the area from 1,2 to 98,47. The image fills it in one direction and keeps its
// own size in the other, in which it shares the area with the text. Above the text, it ends at 5,
// the text starts 5 pixels further down at 11, and its pixels are at 14.
TEST_F(ContentLayout, DrawsTheImageBesideAboveOrBelowTheText) {
    // Each character is drawn as two pixels, 2 pixels to the right of its top left corner and 3 pixels below
    // it.
    struct Case {
        VoImagePosition position;
        VoRect image;
        VoPoint text;
    };
    const Case cases[] = {
        {VoImagePosition::kRightOfText, {93, 2, 98, 47}, {3, 5}},
        {VoImagePosition::kLeftOfText, {1, 2, 6, 47}, {12, 5}},
        {VoImagePosition::kBelowText, {1, 44, 98, 47}, {3, 5}},
        {VoImagePosition::kAboveText, {1, 2, 98, 5}, {3, 14}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(static_cast<int>(c.position));
        canvas.Clear();
        VoDrawContent({.text = "a",
                       .textFlags = 0,
                       .image = VoStdIcon::kEye,
                       .imageFlags = kVoImageFillWidth | kVoImageFillHeight,
                       .imagePosition = c.position},
                      drawer, {0, 0, 99, 49});
        EXPECT_EQ(canvas.FindDrawnRect(0x00ff00), c.image);
        // The left pixel of a letter is half covered and thus gray, but dark enough to count as
        // black in this search.
        EXPECT_EQ(canvas.FindDrawnRect(0x000000), (VoRect{c.text.x, c.text.y, c.text.x + 1, c.text.y}));
    }
}

TEST_F(ContentLayout, AlignsContentInItsRectangle) {
    const VoRect box{10, 20, 109, 59};
    // This alignment returns the whole box instead of a rectangle of the requested size.
    EXPECT_EQ(VoAlignRectangle(VoAlignment::kLeftTop, box, {30, 10}), box);
    EXPECT_EQ(VoAlignRectangle(VoAlignment::kCenter, box, {30, 10}), (VoRect{45, 35, 74, 44}));
    EXPECT_EQ(VoAlignRectangle(VoAlignment::kRightBottom, box, {30, 10}), (VoRect{80, 50, 109, 59}));
    EXPECT_EQ(VoAlignRectangle(VoAlignment::kCenterBottom, box, {30, 10}), (VoRect{45, 50, 74, 59}));

    VoDrawContent({.image = VoStdIcon::kEye, .alignment = VoAlignment::kCenter}, drawer, box);
    // With its borders, the content is 8 x 8 pixels and starts at 56,36 in the box of 100 x 40.
    // The image lies inside the borders.
    EXPECT_EQ(canvas.FindDrawnRect(), (VoRect{57, 38, 62, 41}));
    canvas.Clear();
    VoDrawContent({.text = "a", .textOpacity = 0, .textColor = 0xff123456U}, drawer, box);
    EXPECT_TRUE(canvas.FindDrawnRect().IsEmpty());
}

// An object replaces the text in both measuring and drawing. It gets the rectangle without the
// borders, and the drawer clips to it: the object fills far more, but just this part changes. An
// object that doesn't measure itself has no size, so only the borders remain.
TEST_F(ContentLayout, LetsContentObjectsMeasureAndDrawThemselves) {
    struct Object : VoContentObject {
        void Draw(const VoContentData&, VoDrawer& drawer, const VoRect& rectangle) const override {
            drawer.FillRectangle({0, 0, 199, 99}, VoColor(0xffff0000), VoBlendMode::kCopy);
            EXPECT_EQ(rectangle, (VoRect{11, 12, 18, 17}));
        }
    };
    VoContentData content{.text = "unseen", .object = std::make_shared<Object>()};
    VoDrawContent(content, drawer, {10, 10, 19, 19});
    EXPECT_EQ(canvas.FindDrawnRect(), (VoRect{11, 12, 18, 17}));
    EXPECT_EQ(VoMeasureContent(content, drawer), (VoPoint{2, 4}));
    EXPECT_EQ(VoMeasureContentWidthForHeight(content, drawer, 50), 0);

    struct Measured : Object {
        VoPoint MeasureSizeForWidth(const VoContentData&, VoDrawer&, int width) const override {
            return {width, 7};
        }
    };
    content.object = std::make_shared<Measured>();
    // The object is asked for the 48 pixels between the borders, and the borders are added to its
    // answer: 48 + 2 and 7 + 4.
    EXPECT_EQ(VoMeasureContentSizeForWidth(content, drawer, 50), (VoPoint{50, 11}));
}

// Attributes that are present replace values, and the others stay, such as the image at first. The
// copy made before loading keeps its old text, so loading must not write to data that both
// references share.
TEST_F(ContentLayout, ReadsXmlAttributes) {
    VoContentDataRef content({.text = "Old", .image = VoStdIcon::kPlay, .borders = {{1, 1}}});
    const VoContentDataRef other = content;
    VoXMLItem element;
    element.SetAttribute("text", "New");
    element.SetAttribute("font", "BOLD");
    element.SetAttribute("alignment", "right,top");
    element.SetAttribute("borderx", "70000");
    element.SetAttribute("spacebetweentextandbitmap", "7");
    VoLoadContent(content, element);
    EXPECT_EQ(content->GetText(), "New");
    EXPECT_EQ(std::get<VoStdIcon>(content->image), VoStdIcon::kPlay);
    EXPECT_EQ(content->font, VoStdFont::kBold);
    EXPECT_EQ(content->alignment, VoAlignment::kRightTop);
    // The border keeps 16 bits: 70000 - 65536 = 4464.
    EXPECT_EQ(content->borders->x, 4464);
    EXPECT_EQ(content->spacing, 7);
    EXPECT_EQ(other->GetText(), "Old");

    element.SetAttribute("bitmap", "question");
    VoLoadContent(content, element);
    EXPECT_EQ(std::get<VoStdBitmap>(content->image), VoStdBitmap::kQuestion);
    // The bitmap attribute is still set, so this also shows that an icon takes precedence over a
    // bitmap.
    element.SetAttribute("icon", "eye");
    VoLoadContent(content, element);
    EXPECT_EQ(std::get<VoStdIcon>(content->image), VoStdIcon::kEye);
    element.SetAttribute("alignment", "middle");
    ExpectError([&] { VoLoadContent(content, element); },
                "Invalid VoAlignment identifier to parse (middle).");
}
