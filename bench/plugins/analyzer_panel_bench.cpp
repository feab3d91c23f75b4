// Measures how long the user-interface thread needs to repaint the graph of the analyzer, which has 1000 x
// 500 pixels. An open panel is repainted 20 times per second.
#include "gui/editors/graph_editor.h"
#include "host/look/host_style.h"
#include "host/window/plugin_window.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

// Paint sets the parameters, opens the panel of the plug-in, enlarges its graph and plays noise,
// and only then times repainting. No sound is played inside the loop, so each repaint follows the
// same input. In Analyzer, the library must stay declared before the plug-in, whose entry function
// comes from it; this also destroys the plug-in first.
constexpr int kBlockFrames = 512, kRate = 48000;

struct Analyzer {
    Analyzer() : plugin(library.FindEntryFunction("VoAnalyzerAudioEffectPluginInterface")) {
        library.GetWindowSystem().SetDefaultStyle(std::make_unique<VoHostStyle>());
        plugin.Call(kVoSetEffectFormat, 2, kRate);
    }
    /// Plays noise, so that there is something to draw in every column.
    void Play() {
        // The unsigned arithmetic wraps at 2^32. The shift leaves 24 bits, 0 to 16,777,215, so
        // dividing by 2^23 and subtracting 1 gives samples from -1 to just below 1.
        for (float& sample : sound)
            sample = static_cast<float>((random = random * 1664525 + 1013904223) >> 8) / (1 << 23) - 1;
        // Both channels share one buffer, which is input and output at once. The next call fills
        // it anew.
        float* channels[] = {sound, sound};
        plugin.Call(kVoProcess, channels, channels, kBlockFrames);
    }

    VoHostLibrary library{VO_LIBRARY_PATH};
    VoHostPlugin plugin;
    float sound[kBlockFrames];
    unsigned random = 1;
};

void Paint(benchmark::State& state) {
    Analyzer analyzer;
    analyzer.plugin.FindParameter("mode")->SetInteger(static_cast<std::int32_t>(state.range(0)));
    // The argument is a percentage: 20 becomes 0.2.
    analyzer.plugin.FindParameter("smooth")->SetReal(0.01 * static_cast<double>(state.range(1)));
    analyzer.plugin.FindParameter("slope")->SetReal(6);
    VoHostPluginWindow window(analyzer.plugin, "bench", {1, 1});
    window.GetOptions().autoSaveState = false;
    window.OpenPanel();
    VoControl& graph = *window.Find("shapeeditor");
    graph.SetMinimalClientSize({1000, 500});
    window.AdaptSize();
    window.Show();
    VoHostDesktop& desktop = analyzer.library.GetWindowSystem().GetDesktop();
    desktop.ProcessEvents();
    // 200 blocks of 512 frames are 102,400 frames, about 2.1 seconds of sound.
    for (int i = 0; i < 200; ++i)
        analyzer.Play();
    for (auto _ : state) {
        graph.Repaint();
        desktop.ProcessEvents();
    }
    // Reports the size the graph really got, so that a difference from 1000 x 500 is visible in
    // the results.
    state.counters["width"] = graph.GetCurrentSize().x;
    state.counters["height"] = graph.GetCurrentSize().y;
}
BENCHMARK(Paint)
    ->ArgNames({"mode", "smooth%"})
    ->ArgsProduct({{0, 1, 2}, {0, 20}})
    ->Unit(benchmark::kMillisecond);

} // namespace
