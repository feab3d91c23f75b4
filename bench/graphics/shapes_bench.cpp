// needs: cairo
// Compares the speed of our shapes and bitmaps with that of Cairo's image surface. Cairo's colors and
// patterns are created before the measurement. For our own drawing, the counter "each" is the time per
// changed pixel.
#include "graphics/alpha_mask.h"
#include "graphics/bitmap.h"
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "tests/graphics/test_drawing_style.h"

#include <benchmark/benchmark.h>
#include <cairo.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <memory>
#include <numbers>
#include <vector>

namespace {

// Each Case describes one shape twice, for our drawer and for Cairo, and kAreRegistered turns it
// into three benchmarks: ours, ours with a small clip rectangle, and Cairo's. The two descriptions
// must cover the same pixels to be comparable. Our rectangles include their right and bottom
// pixels, while Cairo's coordinates lie on the edges between pixels, which explains the offsets of
// 1 and 0.5 throughout. The benchmarks at the end handle whole bitmaps and have plain memory
// functions as their counterparts.
constexpr int kWidth = 800;
constexpr int kHeight = 600;
constexpr int kKnobSize = 48;
constexpr VoColor kBackground(0xff203040);
constexpr VoColor kOpaque(0xffff8040);
constexpr VoColor kHalf(0x80ff8040);

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using Context = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;

/// Returns a bitmap of a knob, which has a soft edge and a transparent background.
VoBitmap MakeKnob() {
    VoBitmap bitmap(kKnobSize, kKnobSize);
    for (int y = 0; y < kKnobSize; ++y) {
        for (int x = 0; x < kKnobSize; ++x) {
            const double distance = std::hypot(x - kKnobSize / 2, y - kKnobSize / 2);
            // Opaque up to a distance of 16 from the center, then fading to transparent at 24. A
            // distance of 20 gives (24 - 20) / 8 = 0.5 and an alpha of 127. Drawing the knob thus
            // involves opaque, partly transparent and fully transparent pixels.
            const double alpha = std::clamp((kKnobSize / 2 - distance) / 8, 0.0, 1.0);
            bitmap.GetRow(y)[x] = kOpaque.WithAlpha(static_cast<std::uint8_t>(255 * alpha));
        }
    }
    return bitmap;
}

/// Converts a bitmap to a Cairo surface, which stores colors multiplied by their alpha.
Surface MakeCairoSurface(const VoBitmap& bitmap) {
    Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, bitmap.GetWidth(), bitmap.GetHeight()),
                    cairo_surface_destroy);
    // Cairo requires a flush before its pixels are accessed directly, and cairo_surface_mark_dirty
    // after they have been changed.
    cairo_surface_flush(surface.get());
    unsigned char* bytes = cairo_image_surface_get_data(surface.get());
    // The stride is in bytes and can be larger than four times the width, so rows are advanced by
    // it and not by the width.
    for (int y = 0; y < bitmap.GetHeight(); ++y, bytes += cairo_image_surface_get_stride(surface.get())) {
        for (int x = 0; x < bitmap.GetWidth(); ++x) {
            const VoColor color = bitmap.GetPixel(x, y);
            // CAIRO_FORMAT_ARGB32 is a 32-bit number in the processor's byte order, so blue comes
            // first on a little-endian machine. With an alpha of 128, a color value of 255 is
            // stored as 128 and one of 128 as 64.
            bytes[4 * x] = static_cast<unsigned char>(color.blue * color.alpha / 255);
            bytes[4 * x + 1] = static_cast<unsigned char>(color.green * color.alpha / 255);
            bytes[4 * x + 2] = static_cast<unsigned char>(color.red * color.alpha / 255);
            bytes[4 * x + 3] = color.alpha;
        }
    }
    cairo_surface_mark_dirty(surface.get());
    return surface;
}

void SetColor(cairo_t* cairo, VoColor color) {
    // Unlike the pixels of a surface, these values are not multiplied by alpha here, because Cairo
    // does that itself.
    cairo_set_source_rgba(cairo, color.red / 255.0, color.green / 255.0, color.blue / 255.0,
                          color.alpha / 255.0);
}

void SetGradient(cairo_t* cairo, int x, int y) {
    cairo_pattern_t* gradient = cairo_pattern_create_linear(0, 0, x, y);
    // The stops repeat, as fractions, the two colors that FillGradient gives to our drawer. Change
    // them together.
    cairo_pattern_add_color_stop_rgba(gradient, 0, 1, 0.5, 0.25, 1);
    cairo_pattern_add_color_stop_rgba(gradient, 1, 0, 0, 1, 0.5);
    cairo_set_source(cairo, gradient);
    // The context holds its own reference to the pattern, so only ours is released here.
    cairo_pattern_destroy(gradient);
}

/// Lets Cairo fill shapes with a bitmap that is interpolated and repeated. `matrix` converts positions on the
/// surface to positions on the bitmap.
void SetRepeatedBitmap(cairo_t* cairo, const VoBitmap& bitmap, const cairo_matrix_t& matrix) {
    // The temporary surface is released at the end of this statement, but the pattern keeps a
    // reference to it.
    cairo_pattern_t* pattern = cairo_pattern_create_for_surface(MakeCairoSurface(bitmap).get());
    cairo_pattern_set_filter(pattern, CAIRO_FILTER_BILINEAR);
    cairo_pattern_set_extend(pattern, CAIRO_EXTEND_REPEAT);
    cairo_pattern_set_matrix(pattern, &matrix);
    cairo_set_source(cairo, pattern);
    cairo_pattern_destroy(pattern);
}

VoBitmap MakeSolidBitmap(int width, int height, VoColor color) {
    VoBitmap bitmap(width, height);
    bitmap.Fill(color);
    return bitmap;
}

/// Returns a curve like that of an equalizer, from the left to the right edge of the bitmap.
std::vector<VoPointPrecise> MakeCurve() {
    std::vector<VoPointPrecise> curve;
    // Gives 400 points, from x = 0 to 798. Their y stays between 40 and 260, so the curve never
    // crosses the lower edge of the chart at 300.
    for (double x = 0; x < kWidth; x += 2)
        curve.push_back({x, 150 + 90 * std::sin(x / 60) + 20 * std::sin(x / 11)});
    return curve;
}

/// Returns the polygon between the curve and the horizontal line at y = 300.
std::vector<VoPoint> MakeChart() {
    std::vector<VoPoint> chart;
    for (const VoPointPrecise& point : MakeCurve())
        chart.push_back({static_cast<int>(point.x), static_cast<int>(point.y)});
    // The new point is complete before push_back can move the array, so reading back() here is
    // allowed. The two added corners finish the polygon, and its last side back to the first point
    // is implied.
    chart.push_back({chart.back().x, 300});
    chart.push_back({0, 300});
    return chart;
}

std::vector<VoPoint> MakeStar() {
    std::vector<VoPoint> star;
    for (int i = 0; i < 10; ++i) {
        // Outer and inner corners alternate every 36 degrees, clockwise from the top. The first is
        // (150, 50) and the second, with a radius of 40, is (174, 118). The cosine is subtracted
        // because y grows downwards.
        const double angle = i * std::numbers::pi / 5, radius = i % 2 == 0 ? 100 : 40;
        star.push_back({static_cast<int>(std::lround(150 + radius * std::sin(angle))),
                        static_cast<int>(std::lround(150 - radius * std::cos(angle)))});
    }
    return star;
}

// `prepareCairo` runs once before the measurement and sets the state that stays in the context,
// such as the color. `draw` and `drawWithCairo` run in every iteration, so they must work
// repeatedly on the same target. std::function needs callables that can be copied, which is why a
// captured Surface is wrapped in a shared_ptr.
struct Case {
    // Only the pointer is stored, so the text must exist as long as the case. String literals do.
    const char* name;
    std::function<void(VoDrawer&)> draw;
    std::function<void(cairo_t*)> prepareCairo;
    std::function<void(cairo_t*)> drawWithCairo;
};

Case FillRectangle(const char* name, int width, int height, VoColor color) {
    return {name,
            [=](VoDrawer& drawer) {
                // A width of 12 gives the columns 10 to 21, the same as Cairo's rectangle from 10
                // to 22.
                drawer.FillRectangle({10, 10, 9 + width, 9 + height}, color, VoBlendMode::kAlphablend);
            },
            [=](cairo_t* cairo) { SetColor(cairo, color); },
            [=](cairo_t* cairo) {
                cairo_rectangle(cairo, 10, 10, width, height);
                cairo_fill(cairo);
            }};
}

Case FillGradient(const char* name, VoGradientDirection direction) {
    const bool isVertical = direction == VoGradientDirection::kVertical;
    return {name,
            [=](VoDrawer& drawer) {
                drawer.FillGradient({0, 0, 299, 199}, kOpaque, VoColor(0x800000ff), direction,
                                    VoBlendMode::kAlphablend);
            },
            [=](cairo_t* cairo) { SetGradient(cairo, isVertical ? 0 : 300, isVertical ? 200 : 0); },
            [=](cairo_t* cairo) {
                cairo_rectangle(cairo, 0, 0, 300, 200);
                cairo_fill(cairo);
            }};
}

Case FillPolygon(const char* name, const std::vector<VoPoint>& points) {
    return {name, [=](VoDrawer& drawer) { drawer.FillPolygon(points, kOpaque, VoBlendMode::kAlphablend); },
            [](cairo_t* cairo) {
                SetColor(cairo, kOpaque);
                // Without antialiasing, Cairo either fills a pixel or leaves it unchanged. The
                // setting stays in the context for all iterations.
                cairo_set_antialias(cairo, CAIRO_ANTIALIAS_NONE);
            },
            [=](cairo_t* cairo) {
                // The offset moves the corners to the centers of pixels. cairo_fill clears the
                // path, so the first cairo_line_to of each iteration finds no current point and
                // acts as cairo_move_to.
                for (const VoPoint& point : points)
                    cairo_line_to(cairo, point.x + 0.5, point.y + 0.5);
                cairo_fill(cairo);
            }};
}

Case FillTiles(const char* name, int tileWidth) {
    const VoBitmap tile = MakeSolidBitmap(tileWidth, 4, kOpaque);
    return {
        name,
        [=](VoDrawer& drawer) {
            // The area is not always a multiple of the tile: seven columns fit 85 times into 600
            // and leave five, so the last tile of each row is cut off.
            drawer.DrawTiledBitmap({0, 0, 599, 199}, tile, tile.GetBounds(), 255, VoBlendMode::kAlphablend);
        },
        [=](cairo_t* cairo) {
            SetRepeatedBitmap(cairo, tile, {1, 0, 0, 1, 0, 0});
        },
        [](cairo_t* cairo) {
            cairo_rectangle(cairo, 0, 0, 600, 200);
            cairo_fill(cairo);
        }};
}

void AddRoundRectangle(cairo_t* cairo, double left, double top, double right, double bottom, double radius) {
    constexpr double kQuarter = std::numbers::pi / 2;
    cairo_new_path(cairo);
    // cairo_arc first draws a line from the current point to the start of the arc, so the straight
    // sides need no calls of their own. This works only if the corners follow each other
    // clockwise, as here from the top right. Closing the path adds the top side.
    cairo_arc(cairo, right - radius, top + radius, radius, -kQuarter, 0);
    cairo_arc(cairo, right - radius, bottom - radius, radius, 0, kQuarter);
    cairo_arc(cairo, left + radius, bottom - radius, radius, kQuarter, 2 * kQuarter);
    cairo_arc(cairo, left + radius, top + radius, radius, 2 * kQuarter, 3 * kQuarter);
    cairo_close_path(cairo);
}

const VoBitmap& GetKnob() {
    // Created on first use, because the initializer of kCases already needs the knob for the mask.
    static const VoBitmap knob = MakeKnob();
    return knob;
}

const Case kCases[] = {
    FillRectangle("SmallRectangle", 12, 12, kOpaque),
    FillRectangle("Rectangle", 200, 100, kOpaque),
    FillRectangle("LargeRectangle", 500, 300, kOpaque),
    FillRectangle("SmallHalfTransparentRectangle", 12, 12, kHalf),
    FillRectangle("HalfTransparentRectangle", 200, 100, kHalf),
    FillRectangle("LargeHalfTransparentRectangle", 500, 300, kHalf),
    {"Line",
     [](VoDrawer& drawer) {
         // The position is set in each call, because the drawer is reused and the line starts from
         // its current position.
         drawer.MoveTo({10, 20});
         drawer.LineTo({460, 238}, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         // A line of width 1 through 10.5 covers exactly the pixels with the coordinate 10.
         // Without the offset it would be spread over two rows or columns.
         cairo_move_to(cairo, 10.5, 20.5);
         cairo_line_to(cairo, 460.5, 238.5);
         cairo_stroke(cairo);
     }},
    {"SoftLine",
     [](VoDrawer& drawer) {
         drawer.MoveToPrecise({10.3, 20.6});
         drawer.LineToPrecise({460.2, 238.4}, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         cairo_move_to(cairo, 10.8, 21.1);
         cairo_line_to(cairo, 460.7, 238.9);
         cairo_stroke(cairo);
     }},
    {"Disc",
     [](VoDrawer& drawer) {
         drawer.FillEllipse({50, 50}, 20, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         // The radius of 20.5 makes the disc reach from 30 to 71, which are the pixels 30 to 70,
         // or 50 plus and minus 20.
         cairo_arc(cairo, 50.5, 50.5, 20.5, 0, 2 * std::numbers::pi);
         cairo_fill(cairo);
     }},
    {"Circle",
     [](VoDrawer& drawer) {
         drawer.DrawEllipse({50, 50}, 20, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         // Here the radius is 20, because the line adds half its width on the outside. The outer
         // edge is thus the same as that of the disc.
         cairo_arc(cairo, 50.5, 50.5, 20, 0, 2 * std::numbers::pi);
         cairo_stroke(cairo);
     }},
    FillGradient("GradientDown", VoGradientDirection::kVertical),
    FillGradient("GradientAcross", VoGradientDirection::kHorizontal),
    {"Picture",
     [](VoDrawer& drawer) {
         drawer.DrawBitmap({20, 20, 19 + kKnobSize, 19 + kKnobSize}, GetKnob(), {0, 0}, 255,
                           VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { cairo_set_source_surface(cairo, MakeCairoSurface(GetKnob()).get(), 20, 20); },
     [](cairo_t* cairo) {
         cairo_rectangle(cairo, 20, 20, kKnobSize, kKnobSize);
         cairo_fill(cairo);
     }},
    {"StretchedPicture",
     [picture = MakeSolidBitmap(300, 100, kHalf)](VoDrawer& drawer) {
         drawer.DrawStretchedBitmap({10, 10, 609, 209}, picture, picture.GetBounds(), 255,
                                    VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) {
         // Cairo's matrix leads from the target back to the picture, so the scale is 0.5 for a
         // picture drawn at twice its size. The left edge gives 0.5 * 10 - 5 = 0 and the right
         // edge 0.5 * 610 - 5 = 300.
         SetRepeatedBitmap(cairo, MakeSolidBitmap(300, 100, kHalf), {0.5, 0, 0, 0.5, -5, -5});
     },
     [](cairo_t* cairo) {
         cairo_rectangle(cairo, 10, 10, 600, 200);
         cairo_fill(cairo);
     }},
    FillTiles("TilesOfOneColumn", 1),
    FillTiles("TilesOfSevenColumns", 7),
    {"Mask",
     [mask = std::make_shared<VoAlphaMask>()](VoDrawer& drawer) {
         // The mask is extracted in the first call only. Copies of this lambda share it through
         // the pointer, so later calls just draw.
         if (mask->GetWidth() == 0)
             GetKnob().ExtractAlphaMask(*mask);
         drawer.DrawAlphaMask({20, 20, 19 + kKnobSize, 19 + kKnobSize}, *mask, {0, 0}, kOpaque,
                              VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [mask = std::make_shared<Surface>(MakeCairoSurface(GetKnob()))](cairo_t* cairo) {
         // Uses only the alpha of the surface and paints the current color through it.
         cairo_mask_surface(cairo, mask->get(), 20, 20);
     }},
    FillPolygon("FilledStar", MakeStar()),
    FillPolygon("FilledChart", MakeChart()),
    {"SoftCurve",
     [curve = MakeCurve()](VoDrawer& drawer) {
         // Our drawer gets 400 separate lines, the first of which has no length. Cairo collects
         // the points in a path and strokes them as one shape.
         drawer.MoveToPrecise(curve.front());
         for (const VoPointPrecise& point : curve)
             drawer.LineToPrecise(point, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [curve = MakeCurve()](cairo_t* cairo) {
         for (const VoPointPrecise& point : curve)
             cairo_line_to(cairo, point.x + 0.5, point.y + 0.5);
         cairo_stroke(cairo);
     }},
    {"Frame",
     [](VoDrawer& drawer) {
         drawer.DrawRectangle({10, 10, 209, 109}, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         // The line extends half a pixel to each side, so a rectangle of 199 by 99 covers the same
         // 200 by 100 pixels as ours.
         cairo_rectangle(cairo, 10.5, 10.5, 199, 99);
         cairo_stroke(cairo);
     }},
    {"RoundRectangle",
     [](VoDrawer& drawer) {
         drawer.FillRoundRect({10, 10, 109, 33}, 6, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         AddRoundRectangle(cairo, 10, 10, 110, 34, 6);
         cairo_fill(cairo);
     }},
    {"RoundFrame",
     [](VoDrawer& drawer) {
         drawer.DrawRoundRect({10, 10, 109, 33}, 6, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         // The path is half a pixel inside the one of RoundRectangle, so that the outer edge of
         // the line lies at the same place.
         AddRoundRectangle(cairo, 10.5, 10.5, 109.5, 33.5, 6);
         cairo_stroke(cairo);
     }},
};

// Draws the shape once on a fresh bitmap, apart from the measured one. Pixels that the shape
// leaves at the background color are not counted, even if the drawer has visited them.
int CountChangedPixels(const Case& shape) {
    VoBitmap bitmap(kWidth, kHeight);
    bitmap.Fill(kBackground);
    TestDrawingStyle style;
    VoDrawerToVoBitmap drawer(bitmap, style);
    shape.draw(drawer);
    int count = 0;
    for (int y = 0; y < kHeight; ++y)
        count += static_cast<int>(kWidth - std::ranges::count(bitmap.GetRow(y), kBackground));
    return count;
}

void DrawCase(benchmark::State& state, const Case& shape) {
    VoBitmap bitmap(kWidth, kHeight);
    bitmap.Fill(kBackground);
    TestDrawingStyle style;
    VoDrawerToVoBitmap drawer(bitmap, style);
    // The bitmap is not cleared between iterations, so transparent colors are blended over earlier
    // results.
    for (auto _ : state)
        shape.draw(drawer);
    // The rate is multiplied by the number of iterations and then inverted, which gives time per
    // pixel. For 20,000 changed pixels and 10 µs per iteration, it is 0.5 ns.
    state.counters["each"] = {static_cast<double>(CountChangedPixels(shape)),
                              benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert};
}

/// Measures a drawing that is mostly outside the clip rectangle, as when a window repaints a single control.
void DrawCaseClipped(benchmark::State& state, const Case& shape) {
    VoBitmap bitmap(kWidth, kHeight);
    bitmap.Fill(kBackground);
    TestDrawingStyle style;
    VoDrawerToVoBitmap drawer(bitmap, style);
    // The clip rectangle has 20 by 20 pixels. Some shapes, such as the disc, lie completely
    // outside it and change nothing, so no time per pixel is reported.
    drawer.SetClipRect({100, 100, 119, 119});
    for (auto _ : state)
        shape.draw(drawer);
}

void DrawCaseWithCairo(benchmark::State& state, const Case& shape) {
    const Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kWidth, kHeight),
                          cairo_surface_destroy);
    const Context cairo(cairo_create(surface.get()), cairo_destroy);
    // The background must be painted before prepareCairo is called, because both set the source of
    // the context and the drawing needs the one from the case.
    SetColor(cairo.get(), kBackground);
    cairo_paint(cairo.get());
    cairo_set_line_width(cairo.get(), 1);
    shape.prepareCairo(cairo.get());
    for (auto _ : state)
        shape.drawWithCairo(cairo.get());
}

// Variables of one file are initialized in the order of their definitions, so this must stay below
// kCases. The three benchmarks of a shape are registered together and appear next to each other in
// the results.
const bool kAreRegistered = [] {
    for (const Case& shape : kCases) {
        const std::string name = shape.name;
        benchmark::RegisterBenchmark((name + "/ours").c_str(), DrawCase, shape);
        benchmark::RegisterBenchmark((name + "/clipped").c_str(), DrawCaseClipped, shape);
        benchmark::RegisterBenchmark((name + "/Cairo").c_str(), DrawCaseWithCairo, shape);
    }
    return true;
}();

/// Draws a bitmap that covers the whole target. `CopyMemory` copies the same number of bytes for comparison.
void DrawWholeBitmap(benchmark::State& state, VoBlendMode mode) {
    // The half-transparent color makes kAlphablend combine each source pixel with the target.
    const VoBitmap sourceBitmap = MakeSolidBitmap(kWidth, kHeight, kHalf);
    VoBitmap bitmap(kWidth, kHeight);
    TestDrawingStyle style;
    VoDrawerToVoBitmap drawer(bitmap, style);
    for (auto _ : state)
        drawer.DrawBitmap(bitmap.GetBounds(), sourceBitmap, {}, 255, mode);
}

void FillBitmap(benchmark::State& state) {
    VoBitmap bitmap(kWidth, kHeight);
    for (auto _ : state) {
        bitmap.Fill(kHalf);
        benchmark::ClobberMemory();
    }
}

void FillMemory(benchmark::State& state) {
    VoBitmap bitmap(kWidth, kHeight);
    for (auto _ : state) {
        // Fills all rows through a pointer to the first one, which requires that they follow each
        // other in memory without gaps. The value differs from that of FillBitmap, but only the
        // amount of memory matters here.
        std::memset(static_cast<void*>(bitmap.GetRow(0).data()), 128, sizeof(VoColor) * kWidth * kHeight);
        benchmark::ClobberMemory();
    }
}

void CopyMemory(benchmark::State& state) {
    const VoBitmap sourceBitmap = MakeSolidBitmap(kWidth, kHeight, kHalf);
    VoBitmap bitmap(kWidth, kHeight);
    for (auto _ : state) {
        // Like FillMemory, this relies on rows without gaps, in both bitmaps.
        std::memcpy(static_cast<void*>(bitmap.GetRow(0).data()), sourceBitmap.GetRow(0).data(),
                    sizeof(VoColor) * kWidth * kHeight);
        benchmark::ClobberMemory();
    }
}

BENCHMARK_CAPTURE(DrawWholeBitmap, Copied, VoBlendMode::kCopy);
BENCHMARK_CAPTURE(DrawWholeBitmap, Blended, VoBlendMode::kAlphablend);
BENCHMARK(CopyMemory);
BENCHMARK(FillBitmap);
BENCHMARK(FillMemory);

} // namespace
