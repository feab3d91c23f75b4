// A window of 200 mixed controls, painted whole, beside a plain fill of the same size.
#include "data/values/value_kinds.h"
#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/static_text.h"
#include "gui/controls/tracker.h"
#include "host/look/host_style.h"
#include "host/window/painter.h"
#include "host/windows.h"

#include <benchmark/benchmark.h>

namespace {

constexpr VoPoint kSize = {1200, 800};

VoControl& AddControl(VoControl& window, int index) {
    const auto name = [index](const char* kind) {
        return VoContentDataRef({.text = VoString::FromUTF8(kind + std::to_string(index))});
    };
    switch (index % 4) {
    case 0:
        return window.Add<VoTracker>(VoString(), std::make_shared<VoValuePercents>(0.4));
    case 1:
        return window.Add<VoButton>(VoString(), name("Button "));
    case 2:
        return window.Add<VoStatic>(VoString(), name("Label "));
    default:
        return window.Add<VoCheckBox>(VoString(), name("Check "));
    }
}

void PaintControls(benchmark::State& state) {
    VoHostWindows windows;
    windows.SetDefaultStyle(std::make_unique<VoHostStyle>());
    VoWindow window(nullptr, "bench", "bench", kSize);
    window.Options().autoSaveState = false;
    for (int i = 0; i < 200; ++i) {
        VoControl& control = AddControl(window, i);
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
