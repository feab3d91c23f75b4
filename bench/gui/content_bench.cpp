// What controls show: measuring short texts, which every layout does for each control, and rich texts from
// their markup to their size.
#include "graphics/drawer_to_bitmap.h"
#include "gui/content/content_layout.h"
#include "gui/content/stml.h"
#include "host/look/host_style.h"

#include <benchmark/benchmark.h>

namespace {

struct Picture {
    VoHostStyle style;
    VoBitmap bitmap{400, 1000};
    VoDrawerToVoBitmap drawer{bitmap, style};
};

/// 720 words in three fonts.
VoString MakeMarkup() {
    VoString markup;
    for (int sentence = 0; sentence < 60; ++sentence)
        markup += "<b>Word</b> and some <i>plain text</i> that goes on for a while, ";
    return markup;
}

void MeasureLabel(benchmark::State& state) {
    Picture picture;
    const VoContentData content{.text = "Feedback"};
    for (auto _ : state)
        benchmark::DoNotOptimize(VoMeasureContent(content, picture.drawer));
}

void LayOutRichText(benchmark::State& state) {
    Picture picture;
    const VoString markup = MakeMarkup();
    for (auto _ : state) {
        VoContentData content;
        VoSetMarkup(content, markup);
        benchmark::DoNotOptimize(VoFitContentHeight(content, picture.drawer, 400));
    }
}

void FindWidthOfRichText(benchmark::State& state) {
    Picture picture;
    VoContentData content;
    VoSetMarkup(content, MakeMarkup());
    for (auto _ : state)
        benchmark::DoNotOptimize(VoFitContentWidth(content, picture.drawer, 300));
}

void DrawRichText(benchmark::State& state) {
    Picture picture;
    VoContentData content;
    VoSetMarkup(content, MakeMarkup());
    for (auto _ : state)
        VoDrawContent(content, picture.drawer, picture.bitmap.GetBounds());
}

BENCHMARK(MeasureLabel);
BENCHMARK(LayOutRichText)->Unit(benchmark::kMicrosecond);
BENCHMARK(FindWidthOfRichText)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawRichText)->Unit(benchmark::kMicrosecond);

} // namespace
