// needs: cairo
// Compares the speed of drawing a line of text with that of Cairo's image surface. Font, size, color and
// antialiasing are the same.
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "host/look/font.h"
#include "tests/graphics/test_drawing_style.h"

#include <benchmark/benchmark.h>
#include <cairo.h>

namespace {

// Each benchmark prepares its surface, font and color before the timed loop, so that the loop
// holds little more than the text call. DrawText goes through a drawer on a VoBitmap, and
// DrawTextWithCairo through a Cairo context on an ARGB32 surface. Both draw over the result of the
// previous iteration without clearing it. The opaque and half-transparent cases exist for both,
// the shadow and clipping cases only for DrawText.
constexpr int kWidth = 600;
constexpr int kHeight = 40;
constexpr int kFontSize = 13;
constexpr char kText[] = "Feedback determines the amount of the signal that returns to the input.";

class ShadowStyle : public TestDrawingStyle {
public:
    explicit ShadowStyle(std::uint8_t shadow) : shadow_(shadow) {}
    std::uint8_t GetTextShadowAlpha(const VoControl*) override { return shadow_; }

private:
    std::uint8_t shadow_;
};

// The default clip ends at 599 and 39, the last column and row of the bitmap, so it cuts off
// nothing inside it.
void DrawText(benchmark::State& state, std::uint8_t alpha, std::uint8_t shadow = 0,
              VoRect clip = {0, 0, kWidth - 1, kHeight - 1}) {
    VoBitmap bitmap(kWidth, kHeight);
    ShadowStyle style(shadow);
    VoDrawerToVoBitmap drawer(bitmap, style);
    drawer.SetClipRect(clip);
    const VoHostFont font("DejaVuSans.ttf", kFontSize);
    const VoString text = VoString(kText).ToOwned();
    for (auto _ : state)
        drawer.DrawText(font, {4, 4, kWidth, kHeight}, text, 0, VoColor(0xffe0c080).WithAlpha(alpha),
                        VoBlendMode::kAlphablend);
}

void DrawTextWithCairo(benchmark::State& state, double alpha) {
    cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, kWidth, kHeight);
    cairo_t* cairo = cairo_create(surface);
    cairo_font_options_t* options = cairo_font_options_create();
    cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
    cairo_set_font_options(cairo, options);
    cairo_select_font_face(cairo, "DejaVu Sans", CAIRO_FONT_SLANT_NORMAL, CAIRO_FONT_WEIGHT_NORMAL);
    cairo_set_font_size(cairo, kFontSize);
    // These are the channels of 0xffe0c080 as fractions of 255: 0xe0 is 224, and 224 / 255 is
    // about 0.88.
    cairo_set_source_rgba(cairo, 0.88, 0.75, 0.5, alpha);
    for (auto _ : state) {
        // Cairo moves the current point to the end of the text it has shown. Without setting the
        // position again, each iteration would start where the last one ended and soon draw
        // outside the surface.
        cairo_move_to(cairo, 4, 17);
        cairo_show_text(cairo, kText);
    }
    cairo_font_options_destroy(options);
    cairo_destroy(cairo);
    cairo_surface_destroy(surface);
}

BENCHMARK_CAPTURE(DrawText, Opaque, 255);
BENCHMARK_CAPTURE(DrawTextWithCairo, Opaque, 1.0);
BENCHMARK_CAPTURE(DrawText, HalfTransparent, 128);
BENCHMARK_CAPTURE(DrawTextWithCairo, HalfTransparent, 0.5);
BENCHMARK_CAPTURE(DrawText, WithShadow, 255, 100);
BENCHMARK_CAPTURE(DrawText, Clipped, 255, 0, {100, 0, 119, 19});

} // namespace
