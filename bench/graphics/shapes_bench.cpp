// needs: cairo
// Shapes and pictures beside the same ones of Cairo's image surface, whose colours and patterns are made
// before.
#include "graphics/bitmap.h"
#include "graphics/drawer_to_bitmap.h"
#include "tests/graphics/test_look.h"

#include <benchmark/benchmark.h>
#include <cairo.h>

#include <cmath>
#include <functional>
#include <memory>
#include <numbers>

namespace {

constexpr int kWidth = 600;
constexpr int kHeight = 400;
constexpr int kPictureSize = 48;
constexpr VoColor kBackground(0xff203040);
constexpr VoColor kOpaque(0xffff8040);
constexpr VoColor kHalf(0x80ff8040);

using Surface = std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)>;
using Context = std::unique_ptr<cairo_t, decltype(&cairo_destroy)>;

/// A knob: opaque inside, soft at its rim, transparent around it.
VoBitmap MakeKnob() {
    VoBitmap bitmap(kPictureSize, kPictureSize);
    for (int y = 0; y < kPictureSize; ++y) {
        for (int x = 0; x < kPictureSize; ++x) {
            const double distance = std::hypot(x - kPictureSize / 2, y - kPictureSize / 2);
            const double alpha = std::clamp((kPictureSize / 2 - distance) / 8, 0.0, 1.0);
            bitmap.GetRow(y)[x] = kOpaque.WithAlpha(static_cast<std::uint8_t>(255 * alpha));
        }
    }
    return bitmap;
}

/// Cairo keeps its colours multiplied by their alphas.
Surface MakeCairoPicture(const VoBitmap& bitmap) {
    Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, bitmap.GetWidth(), bitmap.GetHeight()),
                    cairo_surface_destroy);
    cairo_surface_flush(surface.get());
    unsigned char* bytes = cairo_image_surface_get_data(surface.get());
    for (int y = 0; y < bitmap.GetHeight(); ++y, bytes += cairo_image_surface_get_stride(surface.get())) {
        for (int x = 0; x < bitmap.GetWidth(); ++x) {
            const VoColor color = bitmap.GetPixel(x, y);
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
    cairo_set_source_rgba(cairo, color.red / 255.0, color.green / 255.0, color.blue / 255.0,
                          color.alpha / 255.0);
}

void SetGradient(cairo_t* cairo, int x, int y) {
    cairo_pattern_t* gradient = cairo_pattern_create_linear(0, 0, x, y);
    cairo_pattern_add_color_stop_rgba(gradient, 0, 1, 0.5, 0.25, 1);
    cairo_pattern_add_color_stop_rgba(gradient, 1, 0, 0, 1, 0.5);
    cairo_set_source(cairo, gradient);
    cairo_pattern_destroy(gradient);
}

struct Case {
    const char* name;
    std::function<void(VoDrawer&)> draw;
    std::function<void(cairo_t*)> prepareCairo;
    std::function<void(cairo_t*)> drawWithCairo;
};

Case FillRectangle(const char* name, int width, int height, VoColor color) {
    return {name,
            [=](VoDrawer& drawer) {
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

const VoBitmap& GetKnob() {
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
         drawer.MoveTo({10, 20});
         drawer.LineTo({460, 238}, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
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
         cairo_arc(cairo, 50.5, 50.5, 20.5, 0, 2 * std::numbers::pi);
         cairo_fill(cairo);
     }},
    {"Circle",
     [](VoDrawer& drawer) {
         drawer.DrawEllipse({50, 50}, 20, kOpaque, VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { SetColor(cairo, kOpaque); },
     [](cairo_t* cairo) {
         cairo_arc(cairo, 50.5, 50.5, 20, 0, 2 * std::numbers::pi);
         cairo_stroke(cairo);
     }},
    FillGradient("GradientDown", VoGradientDirection::kVertical),
    FillGradient("GradientAcross", VoGradientDirection::kHorizontal),
    {"Picture",
     [](VoDrawer& drawer) {
         drawer.DrawBitmap({20, 20, 19 + kPictureSize, 19 + kPictureSize}, GetKnob(), {0, 0}, 255,
                           VoBlendMode::kAlphablend);
     },
     [](cairo_t* cairo) { cairo_set_source_surface(cairo, MakeCairoPicture(GetKnob()).get(), 20, 20); },
     [](cairo_t* cairo) {
         cairo_rectangle(cairo, 20, 20, kPictureSize, kPictureSize);
         cairo_fill(cairo);
     }},
};

void DrawCase(benchmark::State& state, const Case& shape) {
    VoBitmap bitmap(kWidth, kHeight);
    bitmap.Fill(kBackground);
    TestLook look;
    VoDrawerToVoBitmap drawer(bitmap, look);
    for (auto _ : state)
        shape.draw(drawer);
}

void DrawCaseWithCairo(benchmark::State& state, const Case& shape) {
    const Surface surface(cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kWidth, kHeight),
                          cairo_surface_destroy);
    const Context cairo(cairo_create(surface.get()), cairo_destroy);
    SetColor(cairo.get(), kBackground);
    cairo_paint(cairo.get());
    cairo_set_line_width(cairo.get(), 1);
    shape.prepareCairo(cairo.get());
    for (auto _ : state)
        shape.drawWithCairo(cairo.get());
}

const bool kAreRegistered = [] {
    for (const Case& shape : kCases) {
        const std::string name = shape.name;
        benchmark::RegisterBenchmark((name + "/ours").c_str(), DrawCase, shape);
        benchmark::RegisterBenchmark((name + "/Cairo").c_str(), DrawCaseWithCairo, shape);
    }
    return true;
}();

} // namespace
