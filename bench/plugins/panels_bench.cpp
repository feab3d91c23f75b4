// Every panel: what it takes to open it in its window and draw it, and what 512 frames of sound cost the audio thread
// while it is closed and open.
#include "host/look/host_style.h"
#include "host/window/plugin_window.h"
#include "plugins/plugin_table.h"

#include <benchmark/benchmark.h>

namespace {

constexpr int kBlock = 512;

struct Plugin {
    explicit Plugin(const benchmark::State& state)
        : listing(kVoPlugins[state.range(0)]),
          plugin(library.FindEntry(listing.GetEntryFunction().ToUTF8())) {
        library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>());
        plugin.Call(kVoSetEffectFormat, 2, 48000);
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    const VoPluginListing& listing;
    VoHostPlugin plugin;
};

void Open(benchmark::State& state) {
    Plugin bench(state);
    VoHostDesktop& desktop = bench.library.GetWindows().GetDesktop();
    for (auto _ : state) {
        VoHostPluginWindow window(bench.plugin, "bench");
        window.Options().autoSaveState = false;
        window.OpenPanel();
        window.Show();
        desktop.Settle();
    }
    state.SetLabel(bench.listing.shortName);
}

void Process(benchmark::State& state) {
    Plugin bench(state);
    VoHostPluginWindow window(bench.plugin, "bench");
    window.Options().autoSaveState = false;
    if (state.range(1))
        window.OpenPanel();
    float sound[kBlock];
    unsigned random = 1;
    for (float& sample : sound)
        sample = static_cast<float>((random = random * 1664525 + 1013904223) >> 8) / (1 << 24) - 0.5F;
    float output[2][kBlock];
    float* input[] = {sound, sound};
    float* channels[] = {output[0], output[1]};
    for (auto _ : state)
        bench.plugin.Call(kVoProcess, input, channels, kBlock);
    state.SetLabel(bench.listing.shortName);
}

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
