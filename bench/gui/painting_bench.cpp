// A window of 200 mixed controls, painted whole, beside a plain fill of the same size.
#include "bench/gui/mixed_controls.h"
#include "host/look/host_style.h"
#include "host/window/painter.h"
#include "host/windows.h"

#include <benchmark/benchmark.h>

namespace {

constexpr VoPoint kSize = {1200, 800};

void PaintControls(benchmark::State& state) {
    VoHostWindows windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    VoWindow window(nullptr, "bench", "bench", kSize);
    window.Options().autoSaveState = false;
    for (int i = 0; i < 200; ++i) {
        VoControl& control = AddMixedControl(window, i);
        control.Options().isAutoSized = control.Options().adaptSize = false;
        control.SetFreePosition({i % 10 * 118, i / 10 * 37});
        control.SetSize({114, 22});
    }
    window.Show();
    windows.GetDesktop().Settle();
    VoBitmap picture(kSize.x, kSize.y);
    for (auto _ : state)
        VoPaintWindow(window, picture, picture.GetBounds());
}
BENCHMARK(PaintControls)->Unit(benchmark::kMicrosecond);

void Fill(benchmark::State& state) {
    VoBitmap picture(kSize.x, kSize.y);
    for (auto _ : state)
        picture.Fill(VoColor(0xff203040));
}
BENCHMARK(Fill)->Unit(benchmark::kMicrosecond);

} // namespace
