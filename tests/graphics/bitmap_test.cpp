/*
 * Checks bitmaps of direct colors and of indices into a color table, and alpha masks made from and
 * turned into them. The tests draw into very small images and read single pixels back, mostly at
 * the edge of the changed area, where an error of one pixel shows. Rectangles include their right
 * and bottom edges, so a 4 by 3 bitmap has the clip rectangle 0, 0, 3, 2.
 */
#include "core/error/exception.h"
#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"

#include <gtest/gtest.h>

#include <array>
#include <cmath>
#include <limits>

namespace {

using ColorTable = std::array<VoColor, VoBitmap::kColorTableSize>;

// Entry i holds the number first + i, so a pixel's color reveals its index: index 5 gives 12 with
// a table from 7 and 105 with one from 100.
ColorTable MakeTable(std::uint32_t first) {
    ColorTable table;
    for (std::size_t i = 0; i < table.size(); ++i)
        table[i] = VoColor(static_cast<std::uint32_t>(first + i));
    return table;
}

TEST(Bitmap, KeepsItsPixelsOnlyAtTheSameSizeAndKind) {
    VoBitmap bitmap(4, 3);
    bitmap.Fill(VoColor(0xff112233));
    // At an unchanged size the pixels stay, and the third argument does not turn the bitmap into
    // one for the screen.
    bitmap.Resize(4, 3, true);
    EXPECT_EQ(bitmap.GetPixel(3, 2), VoColor(0xff112233));
    EXPECT_FALSE(bitmap.IsForScreen());

    bitmap.ResizeIndexed(4, 3, MakeTable(7));
    bitmap.GetIndexRow(1)[2] = 5;
    EXPECT_EQ(bitmap.GetPixel(2, 1), VoColor(12));
    bitmap.ResizeIndexed(4, 3, MakeTable(100));
    EXPECT_EQ(bitmap.GetPixel(2, 1), VoColor(105));

    // The size is the same, but the change from indices to colors discards the content.
    bitmap.Resize(4, 3);
    EXPECT_EQ(bitmap.GetPixel(2, 1), VoColor());
    EXPECT_EQ(bitmap.GetClipRect(), (VoRect{0, 0, 3, 2}));
    bitmap.Resize(0, 5);
    EXPECT_TRUE(bitmap.IsEmpty());
    EXPECT_EQ(bitmap.GetClipRect(), (VoRect{0, 0, -1, -1}));
}

TEST(Bitmap, IsEmptyWithoutMemory) {
    const VoHostMemoryTable before = VoGetMemoryTable();
    VoHostMemoryTable small = before;
    // Refuses blocks above 100,000 bytes. The 4 by 3 bitmap still fits, while 1000 by 1000 pixels
    // need at least a million bytes even with one byte each.
    small.allocate = [](std::size_t size) { return size > 100'000 ? nullptr : VoDefaultAllocate(size); };
    VoInstallMemoryTable(small);
    constexpr int kHuge = std::numeric_limits<int>::max();
    VoBitmap bitmap(4, 3);
    // If a failed attempt left its size behind, the second would look like a resize to the same
    // size and succeed without pixels. The huge size would overflow a plain int product and must
    // fail too.
    for (const int size : {1000, 1000, kHuge}) { // the second attempt must fail like the first
        EXPECT_THROW(bitmap.Resize(size, size), VoException);
        EXPECT_TRUE(bitmap.IsEmpty());
        EXPECT_THROW(bitmap.ResizeIndexed(size, size, MakeTable(0)), VoException);
        EXPECT_TRUE(bitmap.IsEmpty());
        bitmap.FillHorizontalLine(0, 0, 5, VoColor(0xffffffff));
    }
    // The table is global, so later tests would otherwise run with the limited allocator.
    VoInstallMemoryTable(before);
}

TEST(Bitmap, CopiesColorsAndIndices) {
    VoBitmap indexed;
    indexed.ResizeIndexed(2, 1, MakeTable(0));
    VoBitmap copy = indexed;
    copy.GetIndexRow(0)[1] = 9;
    EXPECT_EQ(indexed.GetPixel(1, 0), VoColor(0));
    EXPECT_EQ(copy.GetPixel(1, 0), VoColor(9));

    VoBitmap screen(5, 4, true);
    screen.SetClipRect({1, 1, 2, 2});
    screen.SetPenPosition({3, 3});
    // A copy takes the pixels but starts with a full clip rectangle and the pen at the origin, and
    // is not for the screen. A move keeps the screen flag and empties its source.
    copy = screen;
    EXPECT_FALSE(copy.IsForScreen());
    EXPECT_EQ(copy.GetClipRect(), (VoRect{0, 0, 4, 3}));
    EXPECT_EQ(copy.GetPenPosition(), VoPoint());

    const VoBitmap moved = std::move(screen);
    EXPECT_TRUE(moved.IsForScreen());
    EXPECT_TRUE(screen.IsEmpty());
}

TEST(Bitmap, FlipsFillsAndSetsAlpha) {
    VoBitmap bitmap(1, 5), indexed;
    indexed.ResizeIndexed(1, 5, MakeTable(0));
    for (int y = 0; y < 5; ++y) {
        bitmap.GetRow(y)[0] = VoColor(y);
        indexed.GetIndexRow(y)[0] = static_cast<std::uint8_t>(y);
    }
    for (VoBitmap* b : {&bitmap, &indexed}) {
        b->FlipVertically();
        b->SetAlpha(128);
        for (int y = 0; y < 5; ++y)
            EXPECT_EQ(b->GetPixel(0, y), VoColor(0x80000004 - y));
        // The fill color is not in the indexed bitmap's table, whose entries have alpha 128 by
        // now, so the fill has to change the table as well.
        b->Fill(VoColor(0xff00ff00));
        EXPECT_EQ(b->GetPixel(0, 3), VoColor(0xff00ff00));
    }
}

TEST(Bitmap, WritesRunsWithinItsClipRectangle) {
    VoBitmap bitmap(9, 3);
    bitmap.Fill(VoColor(0x01c8c8c8));
    bitmap.SetClipRect({0, 0, 7, 1});
    // The ends may come in either order: 10 to 3 is clipped to columns 3 to 7.
    bitmap.FillHorizontalLine(10, 0, 3, VoColor(0x00123456));
    bitmap.FillHorizontalLine(0, 2, 8, VoColor());
    bitmap.MultiplyVerticalLine(0, 5, 1, VoColor(0xff808080), 240);
    // Multiplying 200 by 0x80 gives about 100. The source's half alpha goes halfway there, to 149,
    // and the last argument becomes the pixel's alpha, 0xf0.
    bitmap.MultiplyHorizontalLine(2, 1, 1, VoColor(0x80808080), 240);
    EXPECT_EQ(bitmap.GetPixel(2, 0), VoColor(0x01c8c8c8));
    EXPECT_EQ(bitmap.GetPixel(3, 0), VoColor(0x00123456));
    EXPECT_EQ(bitmap.GetPixel(7, 0), VoColor(0x00123456));
    EXPECT_EQ(bitmap.GetPixel(8, 0), VoColor(0x01c8c8c8));
    EXPECT_EQ(bitmap.GetPixel(0, 1), VoColor(0xf0636363));
    EXPECT_EQ(bitmap.GetPixel(1, 1), VoColor(0xf0959595));
    EXPECT_EQ(bitmap.GetPixel(0, 2), VoColor(0x01c8c8c8));

    bitmap.ResetClipRect();
    bitmap.FillVerticalLine(8, 2, 1, VoColor(0x05000000));
    EXPECT_EQ(bitmap.GetPixel(8, 0), VoColor(0x01c8c8c8));
    EXPECT_EQ(bitmap.GetPixel(8, 1), VoColor(0x05000000));
    bitmap.FillRectangleFrame({2, 2, 0, 0}, VoColor(0x06000000));
    EXPECT_EQ(bitmap.GetPixel(1, 1), VoColor(0xf0959595));
    EXPECT_EQ(bitmap.GetPixel(2, 1), VoColor(0x06000000));

    bitmap.SetPenPosition({4, 0});
    // Halfway down, the line lies between columns 4 and 5, so (4, 1) gets half of alpha 240, which
    // is 120 or 0x78, with its color undimmed.
    bitmap.LineTo({5, 2}, VoColor(0x00ff0000), 240);
    EXPECT_EQ(bitmap.GetPenPosition(), (VoPoint{5, 2}));
    EXPECT_EQ(bitmap.GetPixel(5, 2), VoColor(0xf0ff0000));
    EXPECT_EQ(bitmap.GetPixel(4, 1), VoColor(0x78ff0000));
}

TEST(Bitmap, SoftensWithNeighborsThatAreAlreadySoft) {
    const struct {
        std::uint32_t border;
        std::uint32_t inner;
        std::uint32_t expected;
    } cases[] = {
        {0xc8c8c8c8, 0xc8c8c8c8, 0xc7c7c7c7},
        {0xffffffff, 0x00000000, 0x32323232},
        {0x00000000, 0x64646464, 0x4f4f4f4f},
    };
    for (const auto& c : cases) {
        VoBitmap bitmap(3, 3);
        bitmap.Fill(VoColor(c.border));
        bitmap.GetRow(1)[1] = VoColor(c.inner);
        // A center of 100 among zeros keeps 80 percent, less 1 for rounding: 79, or 0x4f.
        bitmap.Soften(0.2f);
        EXPECT_EQ(bitmap.GetPixel(1, 1), VoColor(c.expected));
        EXPECT_EQ(bitmap.GetPixel(2, 1), VoColor(c.border));
    }
    VoBitmap wide(4, 3);
    wide.GetRow(1)[1] = VoColor(0x000000ff);
    // Pixels are softened in place from left to right. By the time (2, 1) is calculated, its left
    // neighbor is already 0; the original 255 would have left some blue.
    wide.Soften(1);
    EXPECT_EQ(wide.GetPixel(1, 1), VoColor());
    EXPECT_EQ(wide.GetPixel(2, 1), VoColor());
}

TEST(AlphaMask, ConvertsFromAndToBitmaps) {
    VoBitmap bitmap(20, 18);
    bitmap.GetRow(3)[17] = VoColor(0x07000000);
    bitmap.GetRow(17)[2] = VoColor(0xff000000);
    VoAlphaMask mask;
    bitmap.ExtractAlphaMask(mask);
    EXPECT_EQ(mask.GetCoverage(17, 3), 7);
    EXPECT_EQ(mask.GetCoverage(16, 3), 0);

    VoBitmap rendered;
    // The coverage scales the color's alpha: 127 * 7 / 255 gives 3.
    mask.RenderToBitmap(rendered, VoColor(0x7f102030));
    EXPECT_EQ(rendered.GetPixel(2, 17), VoColor(0x7f102030));
    EXPECT_EQ(rendered.GetPixel(17, 3), VoColor(0x03102030));
    EXPECT_EQ(rendered.GetPixel(0, 0), VoColor(0x00102030));
    EXPECT_TRUE(rendered.IsForScreen());

    mask.LimitDrawingToRuns({});
    mask.Invert();
    EXPECT_EQ(mask.GetCoverage(17, 3), 248);
    EXPECT_EQ(mask.GetCoverage(2, 3), 255);
    EXPECT_TRUE(mask.GetRowPixelsFrom(17, 3).front().isDrawn);
}

TEST(Bitmap, InterpolatesBetweenPixels) {
    VoBitmap bitmap(2, 2);
    bitmap.Fill(VoColor(0xFFFFFFFF));
    // Each of the two mixes reduces the channels by 1.
    EXPECT_EQ(bitmap.SampleBilinear(0, 0), VoColor(0xFDFDFDFD));
    bitmap.GetRow(0)[0] = bitmap.GetRow(1)[0] = VoColor(0xFF000000);
    // The left column is black and the right one white. Halfway gives 127, less about 2 for the
    // two mixes.
    EXPECT_EQ(bitmap.SampleBilinear(0.5F, 0.5F), VoColor(0xFD7D7D7D));
    EXPECT_EQ(bitmap.SampleBilinear(1, 1), VoColor(0xFDFDFDFD));
    EXPECT_EQ(bitmap.SampleBilinear(NAN, NAN), VoColor(0xFD000000));
    EXPECT_EQ(VoBitmap().SampleBilinear(1, 1), VoColor());
}

} // namespace
