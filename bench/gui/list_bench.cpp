// A list of very many items beside one of few: both open, scroll and select alike.
#include "gui/control/panel.h"
#include "gui/controls/list_box.h"
#include "host/look/host_style.h"
#include "host/windows.h"

#include <benchmark/benchmark.h>

namespace {

struct Desktop {
    Desktop() { windows.SetDefaultStyle(std::make_unique<VoHostStyle>()); }
    void Settle() { windows.GetDesktop().Settle(); }

    VoHostWindows windows;
};

VoVector<VoString> MakeTexts(std::int64_t count) {
    VoVector<VoString> texts;
    for (std::int64_t index = 0; index < count; ++index)
        texts.push_back(VoString("Item ") + VoString::FromInt64(index));
    return texts;
}

/// A window that a list fills.
struct ListWindow {
    explicit ListWindow(const VoVector<VoString>& texts) : window(nullptr, "list", "", {300, 400}) {
        window.Options().autoSaveState = false;
        window.SetClientControl(&list);
        list.SetItems(static_cast<int>(texts.size()), [&texts](int index) {
            return std::make_unique<VoListBoxItem>(
                VoContentDataRef({.text = texts[static_cast<std::size_t>(index)]}));
        });
        window.Show();
    }

    VoWindow window;
    VoListBox& list = window.Add<VoListBox>();
};

void OpenList(benchmark::State& state) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    for (auto _ : state) {
        const ListWindow window(texts);
        desktop.Settle();
    }
}

void ScrollList(benchmark::State& state) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    ListWindow window(texts);
    for (int index = 0; auto _ : state) {
        window.list.SetFirstVisible(index = (index + 7) % 80);
        desktop.Settle();
    }
}

void SelectItem(benchmark::State& state, bool isMultiSelect) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    ListWindow window(texts);
    window.list.ListOptions().isMultiSelect = isMultiSelect;
    const VoInputEvent home = {.kind = VoInputKind::kKeyDown, .key = kVoKeyHome};
    const VoInputEvent down = {.kind = VoInputKind::kKeyDown, .key = kVoKeyDown};
    for (auto _ : state) {
        window.list.OnInputEvent(down);
        desktop.Settle();
        window.list.OnInputEvent(home);
        desktop.Settle();
    }
}

BENCHMARK(OpenList)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScrollList)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SelectItem, OneAtATime, false)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SelectItem, Several, true)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);

} // namespace
