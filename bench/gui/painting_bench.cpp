// Compares painting a window of 200 mixed controls with filling a bitmap of the same size.
#include "bench/gui/mixed_controls.h"
#include "host/look/host_style.h"
#include "host/window/painter.h"
#include "host/window_system.h"

#include <benchmark/benchmark.h>

namespace {

// PaintControls builds and shows its window and processes the events once, so that the loop times
// only the painting of the complete window into a bitmap. Fill gives the cost of merely writing
// one color to as many pixels.
constexpr VoPoint kSize = {1200, 800};

void PaintControls(benchmark::State& state) {
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    VoWindow window(nullptr, "bench", "bench", kSize);
    window.GetOptions().autoSaveState = false;
    for (int i = 0; i < 200; ++i) {
        VoControl& control = AddMixedControl(window, i);
        control.GetOptions().isAutoSized = control.GetOptions().adaptSize = false;
        // Ten controls form a row, and there are 20 rows. Control 199 is placed at {1062, 703} and
        // ends at 1176 and 725, inside the window.
        control.SetManualPosition({i % 10 * 118, i / 10 * 37});
        control.SetSize({114, 22});
    }
    window.Show();
    windows.GetDesktop().ProcessEvents();
    VoBitmap bitmap(kSize.x, kSize.y);
    for (auto _ : state)
        VoPaintWindow(window, bitmap, bitmap.GetBounds());
}
BENCHMARK(PaintControls)->Unit(benchmark::kMicrosecond);

void Fill(benchmark::State& state) {
    VoBitmap bitmap(kSize.x, kSize.y);
    for (auto _ : state)
        bitmap.Fill(VoColor(0xff203040));
}
BENCHMARK(Fill)->Unit(benchmark::kMicrosecond);

} // namespace
