/*
 * Checks measuring, line breaking, placement and drawing of text against numbers worked out from a
 * font whose glyphs take 8 pixels each. A VoTextLayout takes characters from a VoTextSource,
 * breaks them into lines for a box and a set of flags, and yields the placed characters with their
 * pen positions, which Describe turns into a short string. The drawing tests go one step further
 * and read pixels back from a bitmap. Boxes include their right and bottom edges.
 */
#include "graphics/text_layout.h"

#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/test_drawing_style.h"
#include "graphics/test_font.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

const TestFont font;

/// Returns the positions of all letters, such as "a0,0 b8,0".
std::string Describe(const VoTextLayout& layout, const VoString& text) {
    std::string letters;
    for (const VoPositionedCharacter& positioned : layout.PositionCharacters()) {
        // Whitespace is left out of the result but still shows as a gap: in "ab cd", b is at 8 and
        // c at 24.
        if (positioned.character.IsWhitespace())
            continue;
        letters += letters.empty() ? "" : " ";
        letters += static_cast<char>(text[positioned.index]);
        letters += std::to_string(positioned.pen.x) + "," + std::to_string(positioned.pen.y);
    }
    return letters;
}

} // namespace

// FitText takes as many characters as fit, and FindLineBreak moves the end back to a place where a
// line may break. For "ab cdef" in 40 pixels, 5 characters fit, but the line takes 3: the space
// belongs to its count, not to its width of 16. A line feed ends both, and just the line counts
// it. A carriage return takes no width when fitting. The emoji is two UTF-16 units but one
// character of 8 pixels, so it is never split: 15 pixels hold 1 unit, 23 hold 3.
TEST(Font, MeasuresText) {
    EXPECT_EQ(font.GetTextWidth("ab"), 16);
    EXPECT_EQ(font.GetTextWidth("a\nb"), 24);
    EXPECT_EQ(font.GetTextWidth(""), 0);
    EXPECT_EQ(font.GetTextWidth(VoString::FromUTF8("a😀b")), 24);

    const struct {
        VoString text;
        int maxWidth;
        VoTextFit fit;
        VoTextFit line;
    } cases[] = {
        {"abcdef", 20, {2, 16}, {2, 16}},
        {"abcdef", 48, {6, 48}, {6, 48}},
        {"ab\ncd", 100, {2, 16}, {3, 16}},
        {"ab cd", 100, {5, 40}, {5, 40}},
        {"ab cdef", 40, {5, 40}, {3, 16}},
        {"ab cdef", 16, {2, 16}, {3, 16}},
        {"a\rb\tc", 24, {4, 24}, {4, 16}},
        {"abc", 7, {0, 0}, {0, 0}},
        {"", 7, {0, 0}, {0, 0}},
        {VoString::FromUTF8("a😀b"), 15, {1, 8}, {1, 8}},
        {VoString::FromUTF8("a😀b"), 23, {3, 16}, {3, 16}},
    };
    for (const auto& [text, maxWidth, fit, line] : cases) {
        SCOPED_TRACE(text.ToUTF8() + " into " + std::to_string(maxWidth));
        EXPECT_EQ(font.FitText(text, maxWidth).count, fit.count);
        EXPECT_EQ(font.FitText(text, maxWidth).width, fit.width);
        EXPECT_EQ(font.FindLineBreak(text, maxWidth).count, line.count);
        EXPECT_EQ(font.FindLineBreak(text, maxWidth).width, line.width);
    }
    // The search starts at index 3, and the count is relative to it: "cdef " has 5 characters.
    EXPECT_EQ(font.FindLineBreak("ab cdef gh", 40, 3).count, 5);
}

// The size covers the text as it was broken, before alignment stretches or moves it, and includes
// lines that don't fit. Seven lines give a height of 70, though g would start at 60, below the
// box, and isn't placed. Text taller than the box starts at the top even if it should be in the
// middle. Centering rounds halves up: 33 - 24 leaves 9, so a is at 5, and 17 - 24 gives -3. A line
// that ends with a line feed isn't justified, nor is the last one.
TEST(TextLayout, PlacesCharactersInLines) {
    const struct {
        VoString text;
        int width;
        unsigned flags;
        VoPoint size;
        const char* letters;
    } cases[] = {
        {"ab cd", 40, 0, {40, 10}, "a0,0 b8,0 c24,0 d32,0"},
        {"ab cd", 39, 0, {16, 20}, "a0,0 b8,0 c0,10 d8,10"},
        {"abcde", 20, 0, {16, 30}, "a0,0 b8,0 c0,10 d8,10 e0,20"},
        {"abc d", 7, 0, {0, 0}, ""},
        {"", 50, 0, {0, 0}, ""},
        {"a\nb", 50, 0, {8, 20}, "a0,0 b0,10"},
        {"a\nb", 50, kVoTextSingleLine, {8, 10}, "a0,0"},
        {"ab cd", 20, kVoTextSingleLine, {40, 10}, "a0,0 b8,0 c24,0 d32,0"},
        {"a\n", 50, 0, {8, 10}, "a0,0"},
        {"\n\na", 50, 0, {8, 30}, "a0,20"},
        {"a\rb", 50, 0, {16, 10}, "a0,0 b8,0"},
        {"a\nb\nc\nd\ne\nf\ng", 50, 0, {8, 70}, "a0,0 b0,10 c0,20 d0,30 e0,40 f0,50"},

        {"abc d", 33, kVoTextCentered, {24, 20}, "a5,0 b13,0 c21,0 d13,10"},
        {"abc", 17, kVoTextCentered | kVoTextSingleLine, {24, 10}, "a-3,0 b5,0 c13,0"},
        {"abc d", 33, kVoTextRight, {24, 20}, "a9,0 b17,0 c25,0 d25,10"},
        // The line has 17 extra pixels: 3 after each of its 5 characters, and the other 2 after the space.
        {"ab cd ef", 57, kVoTextJustified, {40, 20}, "a0,0 b11,0 c35,0 d46,0 e0,10 f8,10"},
        {"ab cd\nef", 57, kVoTextJustified, {40, 20}, "a0,0 b8,0 c24,0 d32,0 e0,10 f8,10"},
        {"a b", 12, kVoTextJustified, {8, 20}, "a0,0 b0,10"},

        {"a\nb", 50, kVoTextBottom, {8, 20}, "a0,35 b0,45"},
        {"a\nb", 50, kVoTextMiddle | kVoTextBottom, {8, 20}, "a0,17 b0,27"},
        {"a\nb\nc\nd\ne\nf\ng", 50, kVoTextMiddle, {8, 70}, "a0,0 b0,10 c0,20 d0,30 e0,40 f0,50"},
    };
    for (const auto& [text, width, flags, size, letters] : cases) {
        SCOPED_TRACE(text.ToUTF8() + " in " + std::to_string(width) + " by " + std::to_string(flags));
        const VoPlainTextSource source(text, font);
        // The box is 55 pixels high, so two lines at the bottom start at 55 - 20 = 35, and in the
        // middle at 17. The middle flag wins if both are set.
        const VoTextLayout layout(source, {0, 0, width - 1, 54}, flags);
        EXPECT_EQ((VoPoint{layout.GetWidth(), layout.GetHeight()}), size);
        EXPECT_EQ(Describe(layout, text), letters);
    }
}

TEST(TextLayout, AlignsFontsAndImagesToOneBaseline) {
    /// A small letter, an image and a large letter, which together are 36 pixels wide.
    struct MixedText : VoTextSource {
        int GetLength() const override { return 3; }
        VoTextCharacter GetCharacter(int index) const override {
            static const TestFont large(30);
            static const VoString letter = "a";
            if (index == 1)
                return {.width = 20, .height = 32};
            return VoPlainTextSource(letter, index == 0 ? font : large).GetCharacter(0);
        }
    };
    const MixedText text;
    // The widths 8 + 20 + 8 fill the 36 pixels exactly, so all three characters stay in one line.
    // The image determines the height of 32, the large letter the ascent of 28.
    const VoTextLine line = VoBreakLine(text, 0, 36);
    EXPECT_EQ(line.end, 3);
    EXPECT_EQ(line.height, 32);
    EXPECT_EQ(line.ascent, 28);

    VoBitmap bitmap(40, 40);
    TestDrawingStyle style;
    VoDrawerToVoBitmap drawer(bitmap, style);
    const VoTextLayout layout(text, {0, 0, 39, 39}, 0);
    for (const VoPositionedCharacter& positioned : layout.PositionCharacters())
        VoDrawGlyph(drawer, positioned, VoColor(0xffffffff), VoBlendMode::kCopy);
    // The opaque pixel of a letter is 3 to the right of and 3 below its top left corner. The small
    // letter has an ascent of 8, so its top is at 28 - 8 = 20. The large one starts at the top,
    // after 28 pixels of other characters.
    EXPECT_EQ(bitmap.GetPixel(3, 28 - 8 + 3).alpha, 255);
    EXPECT_EQ(bitmap.GetPixel(28 + 3, 3).alpha, 255);
}

// The shadow has the inverted color, such as 0xef for 0x10, with the alpha from the style, and
// lies one pixel to the right and below. It appears with a line height of 11 but not with 10.
TEST(TextLayout, DrawsGlyphsAndTheirShadow) {
    struct ShadowStyle : TestDrawingStyle {
        std::uint8_t GetTextShadowAlpha(const VoControl*) override { return 127; }
    } style;
    VoBitmap bitmap(12, 12);
    VoDrawerToVoBitmap drawer(bitmap, style);
    const VoColor color(0xff102030), shadow(0x7fefdfcf);

    drawer.DrawText(TestFont(10), {1, 1, 11, 11}, "a", 0, color, VoBlendMode::kCopy);
    EXPECT_EQ(bitmap.GetPixel(3, 4), color.WithAlpha(128));
    EXPECT_EQ(bitmap.GetPixel(4, 4), color);
    EXPECT_EQ(bitmap.GetPixel(5, 5), VoColor());

    drawer.DrawText(TestFont(11), {1, 1, 11, 11}, "a", 0, color, VoBlendMode::kCopy);
    EXPECT_EQ(bitmap.GetPixel(4, 4), color);
    EXPECT_EQ(bitmap.GetPixel(5, 5), shadow);

    // The next two calls use a box one pixel lower, so anything they drew would change the bitmap
    // instead of covering the same pixels.
    const VoBitmap before = bitmap;
    drawer.DrawText(TestFont(11), {1, 2, 11, 11}, "a", 0, color.WithAlpha(0), VoBlendMode::kCopy);
    drawer.DrawText(TestFont(11), {1, 2, 11, 11}, "a", 0, color, VoBlendMode::kNone);
    for (int y = 0; y < 12; ++y)
        EXPECT_TRUE(std::ranges::equal(bitmap.GetRow(y), before.GetRow(y)));
}

// There is nothing to compare: the test passes if each call returns. Mixing the smallest and
// largest int gives boxes that are inverted in one direction or whose size exceeds an int, and 32
// values of flags cover every combination of the lowest five bits.
TEST(TextLayout, AcceptsAllBoxes) {
    VoBitmap bitmap(12, 12);
    TestDrawingStyle style;
    VoDrawerToVoBitmap drawer(bitmap, style);
    const int ends[] = {std::numeric_limits<int>::min(), 5, std::numeric_limits<int>::max()};
    for (unsigned flags = 0; flags < 32; ++flags)
        for (const int first : ends)
            for (const int last : ends)
                drawer.DrawText(font, {first, last, last, first}, "a b\nc", flags, VoColor(0xffffffff),
                                VoBlendMode::kCopy);
}
