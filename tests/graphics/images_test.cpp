/*
 * Checks which source pixel ends up at which place when bitmaps are copied, tiled, stretched or
 * fitted into a box. The source bitmaps store their own coordinates as colors, so a drawn row or
 * column can be read as a list of source positions. `DrawRow` and `DrawColumn` run a drawing on a
 * small empty bitmap and return that list. For the choice between plain and stretched drawing,
 * `RecordingDrawer` captures the rectangles instead of the pixels.
 */
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/test_drawing_style.h"

#include <gtest/gtest.h>

#include <functional>
#include <vector>

namespace {

using Mode = VoBlendMode;

TestDrawingStyle style;

/// Returns a bitmap whose blue channel is the column plus 10, and whose green channel is the row plus 10.
VoBitmap MakeBitmap(int width, int height) {
    // Adding 10 keeps column 0 and row 0 apart from the 0 of pixels that weren't drawn.
    VoBitmap bitmap(width, height);
    for (int y = 0; y < height; ++y)
        for (int x = 0; x < width; ++x)
            bitmap.GetRow(y)[x] = VoColor(0xff000000 | (y + 10) << 8 | (x + 10));
    return bitmap;
}

/// Returns an indexed bitmap of one row with the colors of `MakeBitmap`.
VoBitmap MakeIndexedBitmap(int width) {
    // Index x has the color of column x in row 0, so both kinds of bitmap can share their expected
    // values. Above index 245, i + 10 no longer fits into the blue channel, but the tests use only
    // four columns.
    std::array<VoColor, VoBitmap::kColorTableSize> colors;
    for (std::size_t i = 0; i < colors.size(); ++i)
        colors[i] = VoColor(static_cast<std::uint32_t>(0xff000a00 | (i + 10)));
    VoBitmap bitmap;
    bitmap.ResizeIndexed(width, 1, colors);
    for (int x = 0; x < width; ++x)
        bitmap.GetIndexRow(0)[x] = static_cast<std::uint8_t>(x);
    return bitmap;
}

using Values = std::vector<int>;

/// Draws on an empty bitmap of one row, and returns its blue channels. They are 0 where nothing was drawn.
Values DrawRow(int width, const std::function<void(VoDrawer&)>& draw) {
    VoBitmap bitmap(width, 1);
    VoDrawerToVoBitmap drawer(bitmap, style);
    draw(drawer);
    Values values;
    for (const VoColor& pixel : bitmap.GetRow(0))
        values.push_back(pixel.blue);
    return values;
}

// Returns the green channels of a bitmap of one column, since `MakeBitmap` stores the row there.
Values DrawColumn(int height, const std::function<void(VoDrawer&)>& draw) {
    VoBitmap bitmap(1, height);
    VoDrawerToVoBitmap drawer(bitmap, style);
    draw(drawer);
    Values values;
    for (int y = 0; y < height; ++y)
        values.push_back(bitmap.GetPixel(0, y).green);
    return values;
}

TEST(Images, AreDrawnAtTheirOwnSize) {
    const VoBitmap sourceBitmap = MakeBitmap(4, 2), indexed = MakeIndexedBitmap(4);
    for (const VoBitmap* source : {&sourceBitmap, &indexed}) {
        const auto draw = [&](VoRect destination, VoPoint origin) {
            return DrawRow(
                8, [&](VoDrawer& d) { d.DrawBitmap(destination, *source, origin, 255, Mode::kCopy); });
        };
        // The source ends after four columns, so x = 5 and 6 stay empty although they are in the
        // destination.
        EXPECT_EQ(draw({1, 0, 6, 0}, {0, 0}), (Values{0, 10, 11, 12, 13, 0, 0, 0}));
        // Column -3 belongs at x = 1, so column 0 appears at x = 4, and the destination cuts off
        // the last column.
        EXPECT_EQ(draw({1, 0, 6, 0}, {-3, 0}), (Values{0, 0, 0, 0, 10, 11, 12, 0}));
        // Two columns of the destination are left of the bitmap. Thus x = 0 shows column 1 + 2 =
        // 3, whose value is 13.
        EXPECT_EQ(draw({-2, 0, 0, 0}, {1, 0}), (Values{13, 0, 0, 0, 0, 0, 0, 0}));
        EXPECT_EQ(draw({1, 0, 6, 0}, {4, 0}), Values(8));
        EXPECT_EQ(draw({6, 0, 1, 0}, {0, 0}), Values(8));
    }
}

TEST(Images, TilesAreAlignedToTheBitmap) {
    const VoBitmap sourceBitmap = MakeBitmap(4, 2), indexed = MakeIndexedBitmap(4);
    for (const VoBitmap* source : {&sourceBitmap, &indexed}) {
        const auto draw = [&](VoRect destination, VoRect tile) {
            return DrawRow(
                8, [&](VoDrawer& d) { d.DrawTiledBitmap(destination, *source, tile, 255, Mode::kCopy); });
        };
        // The tile is three columns wide, and x shows its column x % 3, counted from the bitmap's
        // edge: x = 1 gives the second one, 12, and x = 3 the first one, 11.
        EXPECT_EQ(draw({1, 0, 7, 0}, {1, 0, 3, 0}), (Values{0, 12, 13, 11, 12, 13, 11, 12}));
        // A tile that reaches beyond the source is cut before it is repeated. Columns 2 and 3
        // remain.
        EXPECT_EQ(draw({1, 0, 3, 0}, {2, 0, 9, 0}), (Values{0, 13, 12, 13, 0, 0, 0, 0}));
        EXPECT_EQ(draw({1, 0, 3, 0}, {1, 0, 0, 0}), Values(8));
        EXPECT_EQ(draw({1, 0, 3, 0}, {4, 0, 9, 0}), Values(8));
    }

    // On bitmaps for the screen, blended tiles are aligned to the destination.
    VoBitmap screen(6, 1, true);
    VoDrawerToVoBitmap drawer(screen, style);
    drawer.DrawTiledBitmap({1, 0, 5, 0}, sourceBitmap, {0, 0, 3, 0}, 255, Mode::kAlphablend);
    // Both places show the first column of the tile, at 10 * 255 >> 8 = 9. Aligned to the bitmap,
    // x = 1 would show the second column instead.
    EXPECT_EQ(screen.GetPixel(1, 0).blue, 9);
    EXPECT_EQ(screen.GetPixel(5, 0).blue, 9);
}

TEST(Images, StretchFromTheFirstToTheLastPixel) {
    VoBitmap pair(2, 1);
    pair.GetRow(0)[1] = VoColor(0xffffffff);
    const VoBitmap sourceBitmap = MakeBitmap(4, 4);
    const auto stretch = [](const VoBitmap& source, VoRect destination, VoRect part) {
        return DrawRow(
            10, [&](VoDrawer& d) { d.DrawStretchedBitmap(destination, source, part, 255, Mode::kCopy); });
    };
    // The ends meet exactly, and the two places between them are at thirds: 85, 170 and 255, each
    // less 2 for the two mixing steps.
    EXPECT_EQ(stretch(pair, {0, 0, 3, 0}, {0, 0, 1, 0}), (Values{0, 83, 168, 253, 0, 0, 0, 0, 0, 0}));
    // Stretching mixes the pixels twice, horizontally and vertically. Each time, the channels get smaller by
    // 1, even if the size stays the same.
    EXPECT_EQ(stretch(sourceBitmap, {1, 0, 4, 3}, {0, 0, 3, 3}), (Values{0, 8, 9, 10, 11, 0, 0, 0, 0, 0}));
    // A destination of one column shows the first column of the source.
    EXPECT_EQ(stretch(sourceBitmap, {5, 0, 5, 3}, {2, 0, 3, 3}), (Values{0, 0, 0, 0, 0, 10, 0, 0, 0, 0}));
    EXPECT_EQ(stretch(sourceBitmap, {12, 0, 12, 3}, {2, 0, 9, 3}), Values(10));
    // Positions outside the source bitmap aren't drawn.
    EXPECT_EQ(stretch(sourceBitmap, {0, 0, 8, 3}, {0, 0, 8, 3}), (Values{8, 9, 10, 11, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(stretch(sourceBitmap, {0, 0, 5, 3}, {-2, 0, 3, 3}), (Values{0, 0, 8, 9, 10, 11, 0, 0, 0, 0}));
    // Four source columns on three places give steps of 1.5, at -2, -0.5 and 1. Only the last one
    // is inside the source.
    EXPECT_EQ(stretch(pair, {0, 0, 2, 0}, {-2, 0, 1, 0}), (Values{0, 0, 253, 0, 0, 0, 0, 0, 0, 0}));
    EXPECT_EQ(stretch(sourceBitmap, {0, 0, 5, 3}, {4, 0, 9, 3}), Values(10));
    EXPECT_EQ(stretch(sourceBitmap, {0, 0, 5, 3}, {-9, 0, -1, 3}), Values(10));
    EXPECT_EQ(stretch(sourceBitmap, {0, 0, 5, 3}, {3, 0, 2, 3}), Values(10));
    EXPECT_EQ(stretch(VoBitmap(), {0, 0, 5, 3}, {0, 0, 2, 3}), Values(10));
    EXPECT_EQ(stretch(VoBitmap(), {0, 0, 5, 3}, {-2, 0, 2, 3}), Values(10));
}

TEST(Images, RepeatInOneDirectionFromTheDestinationOn) {
    const VoBitmap sourceBitmap = MakeBitmap(4, 4);
    const Values columns = DrawRow(8, [&](VoDrawer& d) {
        // The source is cut to columns 1 to 3 and repeated from x = -1 on, so x = 0 already shows
        // column 2: 12, less 2 for stretching. `DrawTiledBitmap` would count from x = 0 instead.
        d.DrawBitmapTiledHorizontally({-1, 0, 6, 0}, sourceBitmap, {1, 0, 9, 3}, 255, Mode::kCopy);
    });
    EXPECT_EQ(columns, (Values{10, 11, 9, 10, 11, 9, 10, 0}));
    const Values rows = DrawColumn(8, [&](VoDrawer& d) {
        d.DrawBitmapTiledVertically({0, -1, 0, 6}, sourceBitmap, {0, 1, 3, 9}, 255, Mode::kCopy);
    });
    EXPECT_EQ(rows, (Values{10, 11, 9, 10, 11, 9, 10, 0}));
    const Values nothing = DrawColumn(8, [&](VoDrawer& d) {
        d.DrawBitmapTiledVertically({0, 0, 0, 6}, sourceBitmap, {0, 4, 3, 9}, 255, Mode::kCopy);
    });
    EXPECT_EQ(nothing, Values(8));
}

/// Records where bitmaps are drawn, but doesn't draw them.
class RecordingDrawer : public VoDrawerToVoBitmap {
public:
    RecordingDrawer(VoBitmap& target) : VoDrawerToVoBitmap(target, style) {}
    // `DrawImage` calls this method if the image keeps its size, and `DrawStretchedBitmap` if it
    // doesn't.
    void DrawBitmap(const VoRect& destination, const VoBitmap&, VoPoint, std::uint8_t, Mode) override {
        plain = destination;
    }
    void DrawStretchedBitmap(const VoRect& destination, const VoBitmap&, const VoRect&, std::uint8_t,
                             Mode) override {
        stretched = destination;
    }
    // They stay empty if the method isn't called, so every case needs a new drawer.
    VoRect plain, stretched;
};

TEST(Images, ArePlacedInTheirBox) {
    // An empty expected rectangle means that this kind of drawing must not happen. In the first
    // case, a source of 100 by 50 pixels is halved to fit and then centered: (50 - 25) / 2 = 12
    // gives rows 12 to 36. Smaller images keep their size unless a flag makes them fill one
    // direction, which leaves the other one unstretched. A source or a box with a single column
    // draws nothing.
    const struct {
        VoRect box;
        VoRect source;
        unsigned placement;
        VoRect plain;
        VoRect stretched;
    } cases[] = {
        {{0, 0, 49, 49}, {0, 0, 99, 49}, 0, {}, {0, 12, 49, 36}},
        {{0, 0, 49, 49}, {0, 0, 49, 99}, kVoImageRight, {}, {25, 0, 49, 49}},
        {{10, 10, 40, 40}, {5, 5, 15, 15}, 0, {20, 20, 30, 30}, {}},
        {{10, 10, 40, 40}, {5, 5, 15, 15}, kVoImageLeft | kVoImageBottom, {10, 30, 20, 40}, {}},
        {{10, 10, 40, 40}, {5, 5, 15, 15}, kVoImageRight | kVoImageTop, {30, 10, 40, 20}, {}},
        {{10, 10, 40, 40}, {5, 5, 15, 15}, kVoImageFillWidth | kVoImageRight, {}, {10, 20, 40, 30}},
        {{10, 10, 40, 40}, {5, 5, 15, 15}, kVoImageFillHeight, {}, {20, 10, 30, 40}},
        {{0, 0, 49, 49}, {7, 0, 7, 49}, 0, {}, {}},
        {{0, 0, 0, 49}, {0, 0, 9, 9}, 0, {}, {}},
    };
    VoBitmap bitmap(50, 50);
    for (const auto& c : cases) {
        RecordingDrawer drawer(bitmap);
        drawer.DrawImage(c.box, bitmap, c.source, c.placement, 255, Mode::kAlphablend);
        // The difference of the pointers is the index of the case.
        EXPECT_EQ(drawer.plain, c.plain) << &c - cases;
        EXPECT_EQ(drawer.stretched, c.stretched) << &c - cases;
    }
}

} // namespace
