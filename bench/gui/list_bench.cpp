// Measures a short and a very long list. Opening, scrolling and selecting should take the same time in both.
#include "gui/control/panel.h"
#include "gui/controls/list_box.h"
#include "gui/controls/tree_control.h"
#include "host/look/host_style.h"
#include "host/window_system.h"

#include <benchmark/benchmark.h>

namespace {

// Desktop holds the window system and must be declared before the windows that use it, so that it
// outlives them. Each benchmark takes the number of items as its argument and builds the texts
// before the timed loop. An iteration then performs one or two actions, such as opening,
// scrolling, pressing keys or loading a state, and processes the events, so that work put off
// until then is timed too. OpenList makes a new window in each iteration, while the others keep
// one window.
struct Desktop {
    Desktop() { windows.SetDefaultStyle(std::make_unique<VoHostStyle>()); }
    void ProcessEvents() { windows.GetDesktop().ProcessEvents(); }

    VoHostWindowSystem windows;
};

VoVector<VoString> MakeTexts(std::int64_t count) {
    VoVector<VoString> texts;
    for (std::int64_t index = 0; index < count; ++index)
        texts.push_back(VoString("Item ") + VoString::FromInt64(index));
    return texts;
}

/// A window that is filled by a list box.
struct ListWindow {
    explicit ListWindow(const VoVector<VoString>& texts) : window(nullptr, "list", "", {300, 400}) {
        window.GetOptions().autoSaveState = false;
        window.SetClientControl(&list);
        // The function that makes the items refers to `texts` instead of copying it. So the vector
        // must stay alive and unchanged as long as the list may call the function, and the
        // benchmarks keep it in a variable declared before the window.
        list.SetItems(static_cast<int>(texts.size()), [&texts](int index) {
            return std::make_unique<VoListBoxItem>(VoContentDataRef({.text = texts[index]}));
        });
        window.Show();
    }

    VoWindow window;
    // This initializer adds the list to the window, so it must stay after `window`. It runs before
    // the body of the constructor, which already uses the list.
    VoListBox& list = window.Add<VoListBox>();
};

void OpenList(benchmark::State& state) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    for (auto _ : state) {
        const ListWindow window(texts);
        desktop.ProcessEvents();
    }
}

void ScrollList(benchmark::State& state) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    ListWindow window(texts);
    for (int index = 0; auto _ : state) {
        // The position advances by 7 and wraps at 80: 7, 14 and so on up to 77, then 84 % 80 = 4.
        // So it stays inside the short list too, and both lengths are scrolled through the same
        // positions.
        window.list.SetFirstVisible(index = (index + 7) % 80);
        desktop.ProcessEvents();
    }
}

void SelectItem(benchmark::State& state, bool isMultiSelect) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    ListWindow window(texts);
    window.list.GetListOptions().isMultiSelect = isMultiSelect;
    const VoInputEvent home = {.kind = VoInputKind::kKeyDown, .key = kVoKeyHome};
    const VoInputEvent down = {.kind = VoInputKind::kKeyDown, .key = kVoKeyDown};
    for (auto _ : state) {
        // Home takes back the step of Down. With Down alone, the selection would reach the end of
        // the list of 100 items after about 100 iterations and have nowhere to go.
        window.list.OnInputEvent(down);
        desktop.ProcessEvents();
        window.list.OnInputEvent(home);
        desktop.ProcessEvents();
    }
}

/// Loads the saved state of a list in which all items are checked.
void RestoreList(benchmark::State& state) {
    Desktop desktop;
    const VoVector<VoString> texts = MakeTexts(state.range());
    ListWindow window(texts);
    window.list.GetListOptions().hasCheckBoxes = true;
    for (int index = 0; index < window.list.GetItemCount(); ++index)
        window.list.SetItemCheck(index, VoCheckBoxState::kOn, VoNotify::kNo);
    // The state is saved once, outside the measured time. Each iteration loads it into the list it
    // came from, whose items are already checked.
    VoXMLItem saved;
    window.list.SaveState(saved);
    for (auto _ : state) {
        window.list.LoadState(saved);
        desktop.ProcessEvents();
    }
}

void RestoreTree(benchmark::State& state) {
    Desktop desktop;
    VoWindow window(nullptr, "tree", "", {300, 400});
    window.GetOptions().autoSaveState = false;
    VoTreeControl& tree = window.Add<VoTreeControl>();
    window.SetClientControl(&tree);
    auto root = std::make_unique<VoTreeControlItem>();
    for (const VoString& text : MakeTexts(state.range()))
        root->AppendChild(std::make_unique<VoTreeControlItem>(VoContentDataRef({.text = text})));
    // The control gets the root when all children are attached, so they needn't be added to it one
    // by one.
    tree.SetRoot(std::move(root));
    window.Show();
    VoXMLItem saved;
    tree.SaveState(saved);
    for (auto _ : state) {
        tree.LoadState(saved);
        desktop.ProcessEvents();
    }
}

// The lengths differ by a factor of 1000, so any work done for each item shows clearly in the
// second time.
BENCHMARK(OpenList)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(ScrollList)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SelectItem, OneAtATime, false)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(SelectItem, Several, true)->Arg(100)->Arg(100'000)->Unit(benchmark::kMicrosecond);
// Here the lengths differ by a factor of 100. A time in proportion to the number of items would
// grow by the same factor.
BENCHMARK(RestoreList)->Arg(200)->Arg(20'000)->Unit(benchmark::kMicrosecond);
BENCHMARK(RestoreTree)->Arg(200)->Arg(20'000)->Unit(benchmark::kMicrosecond);

} // namespace
