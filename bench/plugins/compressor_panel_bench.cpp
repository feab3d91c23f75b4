// What 512 frames of sound cost a compressor's audio thread with its panel open, beside those of a closed one.
#include "host/look/host_style.h"
#include "host/window/plugin_window.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

constexpr int kBlock = 512, kRate = 48000;

// The arguments are whether the panel is open and the compressor's ratio; a ratio of 1 leaves
// levels as they are, so the pair shows what compression itself adds.
void Process(benchmark::State& state) {
    VoHostLibrary library{VO_LIBRARY_PATH};
    library.GetWindows().SetDefaultStyle(std::make_unique<VoHostStyle>());
    VoHostPlugin plugin(library.FindEntry("VoCompressorAudioEffectPluginInterface"));
    plugin.FindParameter("ratio")->SetReal(static_cast<double>(state.range(1)));
    plugin.Call(kVoSetEffectFormat, 2, kRate);
    VoHostPluginWindow window(plugin, "bench", {1, 1});
    window.Options().autoSaveState = false;
    // Opened before the timed loop, so the cost of opening doesn't count.
    if (state.range(0))
        window.OpenPanel();
    float tone[kBlock], left[kBlock], right[kBlock];
    // 0.05 radians per frame at 48000 Hz is a tone of about 382 Hz.
    for (int i = 0; i < kBlock; ++i)
        tone[i] = 0.9f * std::sin(0.05f * static_cast<float>(i));
    float* input[] = {tone, tone};
    float* output[] = {left, right};
    // Input and output are separate arrays, so each pass compresses the same tone and not the
    // result of the pass before.
    for (auto _ : state)
        plugin.Call(kVoProcess, input, output, kBlock);
}
BENCHMARK(Process)->ArgNames({"open", "ratio"})->ArgsProduct({{0, 1}, {1, 4}})->Unit(benchmark::kMicrosecond);

} // namespace
