// A window of 200 mixed controls, painted whole, beside a plain fill of the same size.
#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/static_text.h"
#include "host/look/host_style.h"
#include "host/window/painter.h"
#include "host/windows.h"

#include <benchmark/benchmark.h>

namespace {

/// Stands for a control that shows a value.
class Value final : public VoControlContent {
public:
    explicit Value(VoControl* parent)
        : VoControlContent(parent, {}, VoContentDataRef({.text = VoString("0.0 dB"), .textFlags = 25})) {
        SetControlType(VoControlType::kTracker);
    }
    VoControlFace GetFace() const override { return {.last = 0.4}; }
};

constexpr VoPoint kSize = {1200, 800};

VoControl& AddControl(VoControl& window, int index) {
    const auto name = [index](const char* kind) {
        return VoContentDataRef({.text = VoString::FromUTF8(kind + std::to_string(index))});
    };
    switch (index % 4) {
    case 0:
        return window.Add<Value>();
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
