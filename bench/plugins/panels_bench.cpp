// Measures how long it takes to open and paint every panel, and how long a block of 512 frames takes while
// the panel is closed and open.
#include "host/look/host_style.h"
#include "host/window/plugin_window.h"
#include "plugins/plugin_table.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kBlockFrames = 512;

// What both benchmarks need: a loaded library and one plug-in, chosen by the first argument as an
// index into `kVoPlugins`. The members are initialised in the order of their declaration, and
// `plugin` uses the two before it, so `library` must remain first. It is also destroyed last.
struct Plugin {
    explicit Plugin(const benchmark::State& state)
        : descriptor(kVoPlugins[state.range(0)]),
          plugin(library.FindEntryFunction(descriptor.GetEntryFunctionName().ToUTF8())) {
        library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>());
        plugin.Call(kVoSetEffectFormat, 2, 48000);
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    const VoPluginDescriptor& descriptor;
    VoHostPlugin plugin;
};

void Open(benchmark::State& state) {
    Plugin bench(state);
    VoHostDesktop& desktop = bench.library.GetWindowSystem().GetDesktop();
    // Each pass builds a new window and destroys it again, so closing is timed too. The plug-in
    // itself is created once, outside the loop.
    for (auto _ : state) {
        VoHostPluginWindow window(bench.plugin, "bench");
        window.GetOptions().autoSaveState = false;
        window.OpenPanel();
        window.Show();
        desktop.ProcessEvents();
    }
    state.SetLabel(bench.descriptor.shortName);
}

void Process(benchmark::State& state) {
    Plugin bench(state);
    VoHostPluginWindow window(bench.plugin, "bench");
    window.GetOptions().autoSaveState = false;
    if (state.range(1))
        window.OpenPanel();
    float sound[kBlockFrames];
    unsigned random = 1;
    // Noise that is the same in each run, since the seed is fixed. The upper 24 of 32 bits,
    // divided by 2^24, give 0 to just below 1, and the subtraction centres that. The first value
    // is 1015568748, shifted 3967065, which becomes about -0.264.
    for (float& sample : sound)
        sample = static_cast<float>((random = random * 1664525 + 1013904223) >> 8) / (1 << 24) - 0.5F;
    float output[2][kBlockFrames];
    float* input[] = {sound, sound};
    float* channels[] = {output[0], output[1]};
    for (auto _ : state)
        bench.plugin.Call(kVoProcess, input, channels, kBlockFrames);
    state.SetLabel(bench.descriptor.shortName);
}

// Registers during static initialisation, because the number of plug-ins comes from the table. An
// effect at index 3 yields "Open/3", "Process/3/0" and "Process/3/1"; an instrument yields just
// the first.
const auto registered = [] {
    for (int i = 0; i < std::ssize(kVoPlugins); ++i) {
        benchmark::RegisterBenchmark("Open", Open)->Arg(i)->Unit(benchmark::kMillisecond);
        if (!kVoPlugins[i].isInstrument)
            for (const int isOpen : {0, 1})
                benchmark::RegisterBenchmark("Process", Process)
                    ->Args({i, isOpen})
                    ->Unit(benchmark::kMicrosecond);
    }
    return true;
}();

} // namespace
