/*
 * Tests the drawing methods of a drawer whose target is a bitmap. Most drawings come from one
 * list, `GetDrawings`, which is replayed with different blend modes, clip rectangles and kinds of
 * bitmap, and the resulting pixels are compared with those of a reference bitmap. Other tests pass
 * extreme or invalid coordinates, or follow the state that a drawer keeps between calls: its pens,
 * its clip rectangle and its visual state. The last ones compare gradients with calculated values
 * and with each other.
 */
#include "graphics/alpha_mask.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "graphics/icons.h"
#include "graphics/scoped_clip_rect.h"
#include "graphics/test_drawing_style.h"
#include "support/pixels.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <limits>
#include <random>
#include <vector>

namespace {

using Mode = VoBlendMode;

// At these limits, adding 1 or taking a difference no longer fits into an `int`, so they reveal
// careless arithmetic with coordinates.
constexpr int kMinCoordinate = std::numeric_limits<int>::min();
constexpr int kMaxCoordinate = std::numeric_limits<int>::max();

TestDrawingStyle style;

/// Returns a bitmap of random pixels. A third of them are transparent.
VoBitmap MakeNoise(int width, int height) {
    // The generator has its default seed, so a size gives the same pixels in every call and every
    // run. The alphas are 0, 100 and 200. No pixel is opaque.
    VoBitmap bitmap(width, height);
    std::mt19937 random;
    for (int y = 0; y < height; ++y)
        for (VoColor& pixel : bitmap.GetRow(y))
            pixel = VoColor(static_cast<std::uint32_t>(random())).WithAlpha(random() % 3 * 100);
    return bitmap;
}

// Returns a mask whose coverage is the column times the row, modulo 256: column 19 in row 17 gives
// 323 - 256 = 67. Thus nearly all neighbors differ, and a shift by one pixel shows.
VoAlphaMask MakeMask(bool hasRuns) {
    VoAlphaMask mask(20, 18);
    for (int y = 0; y < 18; ++y)
        for (int x = 0; x < 20; ++x)
            mask.SetCoverage(x, y, static_cast<std::uint8_t>(x * y));
    // Some runs reach beyond the mask, with numbers such as 30 and -4 for 20 columns and 18 rows,
    // and they aren't sorted by their first number. Drawing has to cope with both.
    if (hasRuns)
        mask.LimitDrawingToRuns(std::vector<VoAlphaMaskRun>{
            {2, 1, 7}, {2, 9, 30}, {5, -4, 19}, {1, 0, 19}, {17, 3, 3}, {18, 0, 1}});
    return mask;
}

// One call, or a short series of calls, that can be repeated on any drawer in any mode.
struct Drawing {
    // Appears in failure messages. A name that starts with "gradient" also selects other
    // expectations in `DrawsTheSameInSeveralClipRectangles`, so renaming a drawing can change what
    // is tested.
    const char* name;
    std::function<void(VoDrawer&, Mode)> draw;
};

/// Returns all kinds of drawings except soft lines, whose samples depend on the clip rectangle.
std::vector<Drawing> GetDrawings() {
    // These objects are static because the returned functions use them without capturing them,
    // after this function has ended.
    static const VoBitmap sourceBitmap = MakeNoise(13, 9);
    static const VoAlphaMask mask = MakeMask(false), maskWithRuns = MakeMask(true);
    static const std::vector<VoPoint> star = {{30, -5}, {36, 18}, {70, 18}, {40, 28}, {50, 47},
                                              {30, 33}, {10, 47}, {20, 28}, {-4, 18}, {24, 18}};
    // Both colors are translucent, so a pixel that is blended twice by mistake differs from one
    // that is blended once.
    static constexpr VoColor color(0xb0f08030), other(0x6020c0ff);
    return {
        {"rectangle",
         [](auto& d, Mode m) {
             d.FillRectangle({5, -3, 44, 31}, color, m);
         }},
        {"frame",
         [](auto& d, Mode m) {
             d.DrawRectangle({5, 3, 44, 31}, color, m);
         }},
        {"gradient down",
         [](auto& d, Mode m) {
             // The gradient starts above the bitmap, at row -9. Its colors must depend on the
             // whole rectangle and not on the visible part, or the pieces of a clipped drawing
             // wouldn't match.
             d.FillGradient({2, -9, 50, 44}, color, other, VoGradientDirection::kVertical, m);
         }},
        {"gradient across",
         [](auto& d, Mode m) {
             d.FillGradient({-9, 2, 50, 44}, color, other, VoGradientDirection::kHorizontal, m);
         }},
        {"round frame",
         [](auto& d, Mode m) {
             d.DrawRoundRect({3, 2, 52, 44}, 14, color, m);
         }},
        {"round rectangle",
         [](auto& d, Mode m) {
             d.FillRoundRect({3, 2, 52, 44}, 14, color, m);
         }},
        {"circle",
         [](auto& d, Mode m) {
             d.DrawEllipse({28, 22}, 21, color, m);
         }},
        {"disc",
         [](auto& d, Mode m) {
             d.FillEllipse({28, 22}, 21, color, m);
         }},
        {"star frame", [](auto& d, Mode m) { d.DrawPolygon(star, color, m); }},
        {"star", [](auto& d, Mode m) { d.FillPolygon(star, color, m); }},
        {"lines",
         [](auto& d, Mode m) {
             // Sets the pen first, so that the drawing doesn't depend on earlier ones. All three
             // points are outside a bitmap of 60 by 50 pixels. The last one, (13, -60), is where
             // `DrawsNothingWithAnEmptyClipRectangle` expects the pen, so no drawing after this
             // one may move it.
             d.MoveTo({-70, 3});
             d.LineTo({95, 41}, color, m);
             d.LineTo({13, -60}, color, m);
         }},
        {"bitmap",
         [](auto& d, Mode m) {
             // A negative origin leaves a margin: column -3 of the source belongs at x = 9, so the
             // first real column appears at x = 12.
             d.DrawBitmap({9, 14, 50, 50}, sourceBitmap, {-3, 2}, 200, m);
         }},
        {"tiles",
         [](auto& d, Mode m) {
             d.DrawTiledBitmap({3, 1, 55, 40}, sourceBitmap, {1, 2, 12, 20}, 200, m);
         }},
        {"stretched",
         [](auto& d, Mode m) {
             // The source rectangle has two columns too many on either side of the bitmap, whose
             // columns are 0 to 12.
             d.DrawStretchedBitmap({-8, 1, 57, 46}, sourceBitmap, {-2, 0, 14, 8}, 200, m);
         }},
        {"stretched across",
         [](auto& d, Mode m) {
             d.DrawBitmapTiledVertically({4, 1, 57, 46}, sourceBitmap, {0, 2, 12, 8}, 200, m);
         }},
        {"stretched downwards",
         [](auto& d, Mode m) {
             d.DrawBitmapTiledHorizontally({4, 1, 57, 46}, sourceBitmap, {0, 2, 12, 8}, 200, m);
         }},
        {"mask",
         [](auto& d, Mode m) {
             d.DrawAlphaMask({9, 8, 40, 40}, mask, {-2, 3}, color, m);
         }},
        {"mask with runs",
         [](auto& d, Mode m) {
             d.DrawAlphaMask({9, 8, 40, 40}, maskWithRuns, {-2, 3}, color, m);
         }},
    };
}

// `Resize` gives every pixel the same coverage, which is 0 if none is passed. It does so even if
// the size stays the same, so the 9 set here is gone after the second call.
TEST(AlphaMask, StartsWithOneCoverage) {
    VoAlphaMask mask;
    mask.Resize(40, 20, 255);
    mask.SetCoverage(17, 1, 9);
    EXPECT_EQ(mask.GetCoverage(39, 19), 255);
    EXPECT_EQ(mask.GetCoverage(18, 1), 255);
    EXPECT_EQ(mask.GetCoverage(17, 1), 9);
    mask.Resize(40, 20);
    EXPECT_EQ(mask.GetCoverage(17, 1), 0);
}

// Draws once without a clip rectangle and once in 16 pieces, and expects equal pixels. A drawing
// whose colors or edges depended on the clip rectangle would show seams, and overlapping pieces
// would blend pixels twice.
TEST(Drawer, DrawsTheSameInSeveralClipRectangles) {
    const VoBitmap before = MakeNoise(60, 50);
    for (const Drawing& drawing : GetDrawings()) {
        // The loop includes 0 and `kCount`, the values on either side of the drawing modes.
        // Nothing may be drawn with them.
        for (int mode = 0; mode <= static_cast<int>(Mode::kCount); ++mode) {
            VoBitmap whole = before, pieces = before;
            VoDrawerToVoBitmap wholeDrawer(whole, style), piecesDrawer(pieces, style);
            drawing.draw(wholeDrawer, static_cast<Mode>(mode));
            // The ranges adjoin without overlapping and together cover columns 0 to 59 and rows 0
            // to 49. Column 17 and row 29 are pieces of a single pixel's width, and the outer
            // ranges reach beyond the bitmap.
            for (const VoRange columns :
                 {VoRange{-5, 16}, VoRange{17, 17}, VoRange{18, 41}, VoRange{42, 99}}) {
                for (const VoRange rows :
                     {VoRange{-5, 3}, VoRange{4, 28}, VoRange{29, 29}, VoRange{30, 99}}) {
                    piecesDrawer.SetClipRect({columns.first, rows.first, columns.last, rows.last});
                    drawing.draw(piecesDrawer, static_cast<Mode>(mode));
                }
            }
            EXPECT_EQ(GetPixels(whole), GetPixels(pieces)) << drawing.name << " in mode " << mode;
            const bool isGradient = std::string(drawing.name).starts_with("gradient");
            // On these bitmaps, gradients appear in mode 1 only.
            const bool drawsSomething =
                isGradient ? mode == 1 : mode >= 1 && mode < static_cast<int>(Mode::kCount);
            // Keeps the comparison above from passing merely because both bitmaps stayed
            // untouched.
            EXPECT_EQ(GetPixels(whole) != GetPixels(before), drawsSomething)
                << drawing.name << " in mode " << mode;
        }
    }
}

TEST(Drawer, DrawsNothingWithAnEmptyClipRectangle) {
    const VoBitmap before = MakeNoise(60, 50);
    VoBitmap bitmap = before;
    VoDrawerToVoBitmap drawer(bitmap, style);
    // The first rectangle is empty across, the second one downwards, and the third one in both
    // directions.
    for (const VoRect& clip : {VoRect{100, 0, 50, 49}, VoRect{0, 90, 59, 2}, VoRect{10, 10, 5, 5}}) {
        drawer.SetClipRect(clip);
        for (const Drawing& drawing : GetDrawings())
            drawing.draw(drawer, Mode::kAlphablend);
        drawer.SetPixel({7, 7}, VoColor());
        // Outside the clip rectangle, reading gives opaque black. This can't be the real pixel,
        // since the noise has no alpha above 200.
        EXPECT_EQ(drawer.GetPixel({7, 7}), VoColor(0xff000000));
        // Lines move the pen even if they are clipped away entirely. Otherwise the next line would
        // start at the wrong place.
        EXPECT_EQ(bitmap.GetPenPosition(), (VoPoint{13, -60}));
    }
    // An empty rectangle within the bitmap is kept as it was set and isn't normalized.
    EXPECT_EQ(drawer.GetClipRect(), (VoRect{10, 10, 5, 5}));
    EXPECT_EQ(GetPixels(bitmap), GetPixels(before));
}

// The pixels of an indexed bitmap are positions in a color table instead of colors. Drawing and
// `SetPixel` have to return without treating them as colors.
TEST(Drawer, DoesntDrawOnIndexedBitmaps) {
    std::array<VoColor, VoBitmap::kColorTableSize> white;
    white.fill(VoColor(0xffffffff));
    VoBitmap bitmap;
    bitmap.ResizeIndexed(60, 50, white);
    VoDrawerToVoBitmap drawer(bitmap, style);
    drawer.SetClipRect({0, 0, 59, 49});
    for (const Drawing& drawing : GetDrawings())
        drawing.draw(drawer, Mode::kAlphablend);
    drawer.SetPixel({7, 7}, VoColor());
    for (int i = 0; i < 50; ++i)
        EXPECT_EQ(bitmap.GetPixel(i, i), VoColor(0xffffffff));
}

// Calls the methods with all 64 combinations of four values, the limits of `int` among them. The
// loops expect no particular pixels. They pass if every call returns.
TEST(Drawer, AcceptsAllCoordinates) {
    VoBitmap bitmap(40, 30);
    VoDrawerToVoBitmap drawer(bitmap, style);
    const VoBitmap sourceBitmap = MakeNoise(5, 4);
    const VoAlphaMask mask(5, 4);
    const VoColor color(0xffffffff);
    const int values[] = {kMinCoordinate, -5, 7, kMaxCoordinate};
    for (const int a : values) {
        for (const int b : values) {
            for (const int c : values) {
                // The second rectangle swaps the axes, so that both directions meet the extreme
                // values.
                const VoRect rectangle = {a, b, c, 20}, turned = {b, a, 20, c};
                for (const VoRect& r : {rectangle, turned}) {
                    drawer.FillRectangle(r, color, Mode::kAlphablend);
                    drawer.DrawRectangle(r, color, Mode::kAlphablend);
                    drawer.FillGradient(r, color, color, VoGradientDirection::kVertical, Mode::kAlphablend);
                    drawer.FillGradient(r, color, color, VoGradientDirection::kHorizontal, Mode::kAlphablend);
                    const VoRange columns[] = {r.GetRows(), r.GetColumns()};
                    // The second column lies at `r.left + 1`, which doesn't fit into an `int` if
                    // `r.left` is the maximum.
                    drawer.FillGradientColumns(r.left, columns, color, color, Mode::kAlphablend);
                    // `c` is also the radius, which is therefore negative or far larger than the
                    // rectangle in some rounds.
                    drawer.DrawRoundRect(r, c, color, Mode::kAlphablend);
                    drawer.FillRoundRect(r, c, color, Mode::kAlphablend);
                    drawer.DrawBitmap(r, sourceBitmap, {a, c}, 255, Mode::kAlphablend);
                    drawer.DrawAlphaMask(r, mask, {a, c}, color, Mode::kAlphablend);
                    // The sources are the destination itself, the whole bitmap of 5 by 4 pixels,
                    // and a single pixel that is mostly outside it.
                    for (const VoRect& source : {r, VoRect{0, 0, 4, 3}, VoRect{c, c, c, c}}) {
                        drawer.DrawTiledBitmap(r, sourceBitmap, source, 255, Mode::kAlphablend);
                        drawer.DrawStretchedBitmap(r, sourceBitmap, source, 255, Mode::kAlphablend);
                        drawer.DrawBitmapTiledVertically(r, sourceBitmap, source, 255, Mode::kAlphablend);
                        drawer.DrawBitmapTiledHorizontally(r, sourceBitmap, source, 255, Mode::kAlphablend);
                        drawer.DrawImage(r, sourceBitmap, source, 0, 255, Mode::kAlphablend);
                    }
                }
                drawer.DrawEllipse({a, b}, c, color, Mode::kAlphablend);
                drawer.FillEllipse({a, b}, c, color, Mode::kAlphablend);
                drawer.MoveTo({a, b});
                drawer.LineTo({b, c}, color, Mode::kAlphablend);
                drawer.FillPolygon(std::vector<VoPoint>{{a, b}, {b, c}, {c, a}}, color, Mode::kAlphablend);
            }
        }
    }
    // Nothing is calculated outside the clip rectangle, even for a huge circle.
    drawer.SetClipRect({kMaxCoordinate, kMaxCoordinate, kMinCoordinate, kMinCoordinate});
    drawer.DrawEllipse({0, 0}, kMaxCoordinate, color, Mode::kAlphablend);
    drawer.SetClipRect(bitmap.GetBounds());
    // Distant ends don't change the direction of a line.
    bitmap.Fill(VoColor());
    // On each axis, the ends are 2^32 - 1 apart, more than an `int` can hold. The exact diagonal
    // passes through (0, 0), (1, 1) and so on.
    drawer.MoveTo({kMinCoordinate, kMinCoordinate});
    drawer.LineTo({kMaxCoordinate, kMaxCoordinate}, color, Mode::kCopy);
    for (int i = 0; i < 30; ++i)
        EXPECT_EQ(bitmap.GetPixel(i, i), color);
}

// An end that is infinite or not a number still becomes the pen position. The line to (8, 5)
// therefore isn't drawn either, because it starts at such a point. If the pen had stayed at (1,
// 1), that line would appear.
TEST(Drawer, SkipsLinesWithInvalidEnds) {
    VoBitmap bitmap(20, 10);
    const VoBitmap before = bitmap;
    VoDrawerToVoBitmap drawer(bitmap, style);
    for (const double nowhere : {std::nan(""), HUGE_VAL, -HUGE_VAL}) {
        drawer.MoveToPrecise({1, 1});
        drawer.LineToPrecise({5, nowhere}, VoColor(0xffffffff), Mode::kAlphablend);
        drawer.LineToPrecise({nowhere, 5}, VoColor(0xffffffff), Mode::kAlphablend);
        drawer.LineToPrecise({8, 5}, VoColor(0xffffffff), Mode::kAlphablend);
        EXPECT_EQ(GetPixels(bitmap), GetPixels(before)) << nowhere;
        EXPECT_EQ(bitmap.GetPrecisePenPosition().x, 8);
    }
    // Huge but finite ends are valid, and the line has to reach the last column.
    drawer.MoveToPrecise({-1e300, 3});
    drawer.LineToPrecise({1e300, 3}, VoColor(0xffffffff), Mode::kCopy);
    EXPECT_EQ(bitmap.GetPixel(19, 3), VoColor(0xffffffff));
}

// A line in a mode that draws nothing leaves its pen in place, unlike a line that is merely
// clipped away. A line of length 0 sets no pixel, and an empty polygon doesn't move the pen.
TEST(Drawer, MovesItsPensWithTheLinesThatItDraws) {
    VoBitmap bitmap(20, 10);
    const VoBitmap before = bitmap;
    VoDrawerToVoBitmap drawer(bitmap, style);
    const VoColor color(0xffffffff);
    drawer.MoveTo({3, 3});
    drawer.LineTo({3, 3}, color, Mode::kCopy);
    drawer.LineTo({9, 9}, color, Mode::kNone);
    drawer.DrawPolygon({}, color, Mode::kCopy);
    EXPECT_EQ(bitmap.GetPenPosition(), (VoPoint{3, 3}));
    drawer.MoveToPrecise({3, 3});
    drawer.LineToPrecise({3, 3}, color, Mode::kCopy);
    drawer.LineToPrecise({9, 9}, color, Mode::kCount);
    EXPECT_EQ(bitmap.GetPrecisePenPosition().x, 3);
    EXPECT_EQ(GetPixels(bitmap), GetPixels(before));

    // The pen ends at the last vertex, not at the first one, to which a closed outline returns.
    drawer.DrawPolygon(std::vector<VoPoint>{{1, 1}, {5, 1}}, color, Mode::kCopy);
    EXPECT_EQ(bitmap.GetPenPosition(), (VoPoint{5, 1}));
}

// A drawer passes its visual state to the style with each request, so a new state takes effect at
// once. Without `kVoStateEnabled`, the second lowest byte of the color changes from 3 to 2, while
// the lowest one stays the same.
TEST(Drawer, ReturnsTheStyleForTheVisualState) {
    VoBitmap bitmap(20, 10);
    VoDrawerToVoBitmap drawer(bitmap, style, nullptr, kVoStateEnabled | kVoStateFocused, VoStdFont::kItalic);
    // An empty argument selects the font that was passed to the constructor, here the italic one.
    EXPECT_EQ(drawer.GetFont({}).GetLineHeight(), 2);
    EXPECT_EQ(drawer.GetFont(VoStdFont::kBold).GetLineHeight(), 1);
    EXPECT_EQ(drawer.GetStdIcon(VoStdIcon::kUp).GetWidth(), 3);
    EXPECT_EQ(drawer.GetStyleValue(VoStdColor::kRed), VoColor(0x00000305));
    EXPECT_EQ(drawer.GetImageAlpha(), 110);
    drawer.SetVisualState(kVoStateFocused);
    EXPECT_EQ(drawer.GetStyleValue(VoStdColor::kRed), VoColor(0x00000205));
    EXPECT_EQ(drawer.GetImageAlpha(), 111);
}

// A clip rectangle is cut to the bitmap, here to columns 0 to 99 and rows 0 to 49. Scoped ones
// restore the previous rectangle when they are destroyed, so they have to end in reverse order.
TEST(Drawer, GuardsItsClipRectangle) {
    VoBitmap bitmap(100, 50);
    VoDrawerToVoBitmap drawer(bitmap, style);
    drawer.SetClipRect({-5, -5, 10000, 10000});
    EXPECT_EQ(drawer.GetClipRect(), (VoRect{0, 0, 99, 49}));
    {
        const VoScopedClipRect outer(drawer, {10, 10, 20, 20}, false);
        {
            // With `true`, the rectangle is intersected with the current one. The result is empty
            // here, and unless it were undone at the end of the block, `inner` would be empty too.
            const VoScopedClipRect disjoint(drawer, {30, 0, 40, 40}, true);
            EXPECT_TRUE(drawer.GetClipRect().IsEmpty());
        }
        const VoScopedClipRect inner(drawer, {15, 0, 40, 40}, true);
        EXPECT_EQ(drawer.GetClipRect(), (VoRect{15, 10, 20, 20}));
    }
    EXPECT_EQ(drawer.GetClipRect(), (VoRect{0, 0, 99, 49}));
}

TEST(Drawer, SpreadsGradientsOverTheirRectangle) {
    VoBitmap bitmap(1, 100), wide(11, 1);
    VoDrawerToVoBitmap drawer(bitmap, style), wideDrawer(wide, style);
    const VoColor black(0xff000000), white(0xffffffff);
    drawer.FillGradient({0, 0, 0, 99}, black, white, VoGradientDirection::kVertical, Mode::kAlphablend);
    // Blending leaves the alpha of the target at 0. Its white end reaches 0xfc rather than 0xff.
    EXPECT_EQ(bitmap.GetPixel(0, 0), VoColor(0x00000000));
    EXPECT_EQ(bitmap.GetPixel(0, 50).red, 127);
    EXPECT_EQ(bitmap.GetPixel(0, 99), VoColor(0x00fcfcfc));

    // In mode `kCopy`, gradients are drawn only on bitmaps for the screen. There they replace the pixels.
    drawer.FillGradient({0, 0, 0, 99}, white, white, VoGradientDirection::kVertical, Mode::kCopy);
    EXPECT_EQ(bitmap.GetPixel(0, 99), VoColor(0x00fcfcfc));
    VoBitmap screen(11, 1, true);
    VoDrawerToVoBitmap screenDrawer(screen, style);
    screenDrawer.FillGradient({0, 0, 10, 0}, black, white, VoGradientDirection::kHorizontal, Mode::kCopy);
    // The steps are x * 25.5, where halves go down in the first part and up in the second: 76.5
    // gives 76, but 178.5 gives 179. Drawing scales them once more: 127 * 255 >> 8 is 126.
    const int steps[] = {0, 25, 51, 76, 102, 127, 153, 179, 204, 230, 255};
    for (int x = 0; x <= 10; ++x)
        EXPECT_EQ(screen.GetPixel(x, 0).blue, steps[x] * 255 >> 8);
    EXPECT_EQ(screen.GetPixel(0, 0).alpha, 254);
}

// Compares one call for 150 columns with a separate gradient for each column. Columns with equal
// ranges may be drawn as a group, but must look as if they were drawn alone.
TEST(Drawer, FillsColumnsAsGradientsOfTheirOwn) {
    constexpr VoRange kKinds[] = {{10, 10},   {3, 30},  {-50, 20}, {20, 10},
                                  {-600, 25}, {5, 600}, {35, 39},  {0, 39}};
    std::vector<VoRange> columns;
    // The divisor grows from 1 to 30, so kinds change at every column at first and then more
    // slowly: columns 143 to 148 all get kind 5. Kind 3, {20, 10}, is empty and makes the gaps.
    for (int i = 0; i < 150; ++i) // single columns, groups of columns, and gaps
        columns.push_back(kKinds[i / (i % 30 + 1) % 8]);
    const VoColor top(0x80ff8000), bottom(0x80004080);
    VoBitmap together(150, 40), apart(150, 40);
    for (VoBitmap* bitmap : {&together, &apart}) {
        bitmap->Fill(VoColor(0xff202020));
        // Column 0 is drawn at x = 2, just left of this rectangle, and the last visible one, at x
        // = 145, is column 143. Leaving out hidden columns mustn't shift the others.
        bitmap->SetClipRect({3, 2, 145, 37});
    }
    VoDrawerToVoBitmap(together, style).FillGradientColumns(2, columns, top, bottom, Mode::kAlphablend);
    VoDrawerToVoBitmap drawer(apart, style);
    for (int i = 0; i < std::ssize(columns); ++i)
        drawer.FillGradient({2 + i, columns[i].first, 2 + i, columns[i].last}, top, bottom,
                            VoGradientDirection::kVertical, Mode::kAlphablend);
    for (int y = 0; y < 40; ++y)
        for (int x = 0; x < 150; ++x) {
            const VoColor a = together.GetPixel(x, y), b = apart.GetPixel(x, y);
            // Allows for a difference of 1 from rounding.
            EXPECT_NEAR(a.red, b.red, 1) << x << "," << y;
            EXPECT_NEAR(a.blue, b.blue, 1) << x << "," << y;
        }
}

} // namespace
