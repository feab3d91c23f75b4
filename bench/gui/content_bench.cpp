// Measures how fast text in controls is laid out and drawn: short labels, whose sizes are needed for every
// layout of a window, and rich text.
#include "graphics/drawer_to_bitmap.h"
#include "gui/content/content_layout.h"
#include "gui/content/stml.h"
#include "host/look/host_style.h"

#include <benchmark/benchmark.h>

namespace {

// Each benchmark builds its own Canvas and passes the drawer to the functions that measure or draw
// content. Members are initialized in the order of declaration, so the style and the bitmap must
// stay before the drawer that is made from them. LayOutRichText parses the markup in each
// iteration, while FindWidthOfRichText and DrawRichText parse it once and repeat their call on the
// same content.
struct Canvas {
    VoHostStyle style;
    VoBitmap bitmap{400, 1000};
    VoDrawerToVoBitmap drawer{bitmap, style};
};

/// Returns 660 words in three fonts.
VoString MakeMarkup() {
    VoString markup;
    // A sentence has 11 words, and 60 x 11 is 660. The fonts are bold, italic and the normal one
    // between them.
    for (int sentence = 0; sentence < 60; ++sentence)
        markup += "<b>Word</b> and some <i>plain text</i> that goes on for a while, ";
    return markup;
}

void MeasureLabel(benchmark::State& state) {
    Canvas canvas;
    const VoContentData content{.text = "Feedback"};
    for (auto _ : state)
        benchmark::DoNotOptimize(VoMeasureContent(content, canvas.drawer));
}

void LayOutRichText(benchmark::State& state) {
    Canvas canvas;
    const VoString markup = MakeMarkup();
    for (auto _ : state) {
        // A new object in each iteration makes parsing part of the time, and nothing kept in the
        // object carries over.
        VoContentData content;
        VoSetRichText(content, markup);
        benchmark::DoNotOptimize(VoMeasureContentSizeForWidth(content, canvas.drawer, 400));
    }
}

void FindWidthOfRichText(benchmark::State& state) {
    Canvas canvas;
    VoContentData content;
    VoSetRichText(content, MakeMarkup());
    for (auto _ : state)
        benchmark::DoNotOptimize(VoMeasureContentWidthForHeight(content, canvas.drawer, 300));
}

void DrawRichText(benchmark::State& state) {
    Canvas canvas;
    VoContentData content;
    VoSetRichText(content, MakeMarkup());
    for (auto _ : state)
        VoDrawContent(content, canvas.drawer, canvas.bitmap.GetBounds());
}

BENCHMARK(MeasureLabel);
BENCHMARK(LayOutRichText)->Unit(benchmark::kMicrosecond);
BENCHMARK(FindWidthOfRichText)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawRichText)->Unit(benchmark::kMicrosecond);

} // namespace
