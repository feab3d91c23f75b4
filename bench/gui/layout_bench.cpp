// Measures how long it takes to lay out a window with a grid of mixed controls, and to create such a window.
#include "bench/gui/mixed_controls.h"
#include "gui/layout/grid.h"
#include "host/look/host_style.h"
#include "host/window_system.h"

#include <benchmark/benchmark.h>

namespace {

// GridWindow puts `count` mixed controls into a grid and shows the window. LayOutControls builds
// it once and times only changes of its size, while MakeLayOutAndPaintControls times building it,
// handling the events and destroying it. In both, the window system gets its style before the
// window is made, and outlives the window.
struct GridWindow {
    GridWindow(int count, int columns, VoPoint size) : window(nullptr, "grid", "grid", size) {
        window.GetOptions().autoSaveState = false;
        VoLayout& grid = window.AddLayout<VoLayoutGrid>(columns);
        for (int i = 0; i < count; ++i)
            grid.Place(AddMixedControl(window, i));
        window.Show();
    }

    VoWindow window;
};

void LayOutControls(benchmark::State& state) {
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    GridWindow grid(1000, 25, {3000, 2000});
    windows.GetDesktop().ProcessEvents();
    // The width alternates between 3040 and 3000, so that each call really changes the size. The
    // window starts with 3000, and the first call sets 3040.
    for (int time = 0; auto _ : state)
        grid.window.SetSize({3000 + ++time % 2 * 40, 2000});
}

void MakeLayOutAndPaintControls(benchmark::State& state) {
    VoHostWindowSystem windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    for (auto _ : state) {
        const GridWindow grid(200, 10, {1200, 800});
        windows.GetDesktop().ProcessEvents();
    }
}

BENCHMARK(LayOutControls)->Unit(benchmark::kMicrosecond);
BENCHMARK(MakeLayOutAndPaintControls)->Unit(benchmark::kMicrosecond);

} // namespace
