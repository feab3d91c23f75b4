// Compares painting an envelope of 100 points and all its handles with filling the same pixels with a
// gradient.
#include "graphics/blend_mode.h"
#include "graphics/drawer_to_bitmap.h"
#include "gui/editors/envelope_graph.h"
#include "gui/editors/graph_editor.h"
#include "host/look/host_style.h"
#include "host/window_system.h"

#include <benchmark/benchmark.h>

#include <cmath>

namespace {

// Scene opens a window with a graph editor and adjusts its size until the graph area should
// measure `kSize`. PaintEnvelope then draws the graph directly to a bitmap of its own, and
// FillGradient fills a bitmap of `kSize` for comparison. The default style is set before the
// window is made, and the window is shown before the area is measured. The window is declared
// after the window system and the graph, so it is destroyed before them.
struct Scene {
    Scene() {
        windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
        // The graph must have the size `kSize`. So open a window of this size, measure the graph in it, and
        // then enlarge the window by the difference.
        window = std::make_unique<VoWindow>(nullptr, "bench", "bench", kSize);
        window->GetOptions().autoSaveState = window->GetOptions().autoDetectMinimalSize = false;
        editor = &window->Add<VoGraphEditor>("editor");
        window->SetClientControl(editor);
        editor->AddGraph(graph);
        window->Show();
        windows.GetDesktop().ProcessEvents();
        const VoRect area = editor->GetGraphArea();
        // If the area were 780 x 260 in the window of 800 x 300, the window would grow to 820 x
        // 340.
        window->SetSize(window->GetSize() + kSize - VoPoint{area.GetWidth(), area.GetHeight()});
        windows.GetDesktop().ProcessEvents();
    }

    static constexpr VoPoint kSize = {800, 300};
    VoHostWindowSystem windows;
    VoEnvelopeGraph graph;
    std::unique_ptr<VoWindow> window;
    VoGraphEditor* editor;
};

VoEnvelopeData MakeEnvelope() {
    VoEnvelopeData data;
    for (int i = 0; i < 100; ++i) {
        // The last index is 99, so x runs from 0 to exactly 1, and y stays between 0.1 and 0.9.
        VoEnvelopePoint point{.x = i / 99.0, .y = 0.5 + 0.4 * std::sin(i * 0.4)};
        // The cycles of 5, 7 and 3 have no common factor, so a combination of type, `c` and
        // smoothing repeats only after 105 points, and each of the 100 points has its own. `c`
        // runs from -0.6 to 0.6.
        point.type = static_cast<VoEnvelopeType>(i % 5);
        point.c = i % 7 * 0.2 - 0.6;
        point.smoothX1 = point.smoothX2 = i % 3 * 0.3;
        data.points.push_back(point);
    }
    return data;
}

void PaintEnvelope(benchmark::State& state) {
    Scene scene;
    scene.graph.SetData(MakeEnvelope());
    VoBitmap bitmap(scene.editor->GetSize().x, scene.editor->GetSize().y);
    VoDrawerToVoBitmap drawer(bitmap, *scene.windows.GetDefaultStyle(), scene.editor);
    // After SkipWithError the timed loop ends at once, and the benchmark reports the error instead
    // of a time.
    if (scene.editor->GetGraphArea().GetWidth() != Scene::kSize.x)
        state.SkipWithError("The graph has another size.");
    for (auto _ : state)
        scene.graph.Draw(*scene.editor, drawer);
}
BENCHMARK(PaintEnvelope)->Unit(benchmark::kMicrosecond);

void FillGradient(benchmark::State& state) {
    // The scene only supplies the style and the editor for the drawer. Its graph isn't drawn here.
    Scene scene;
    VoBitmap bitmap(Scene::kSize.x, Scene::kSize.y);
    VoDrawerToVoBitmap drawer(bitmap, *scene.windows.GetDefaultStyle(), scene.editor);
    for (auto _ : state)
        drawer.FillGradient(bitmap.GetBounds(), VoColor(0x80f0e0a0), VoColor(0x80404020),
                            VoGradientDirection::kVertical, VoBlendMode::kAlphablend);
}
BENCHMARK(FillGradient)->Unit(benchmark::kMicrosecond);

} // namespace
