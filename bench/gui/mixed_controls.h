/*
 * Gives benchmarks a repeatable mixture of controls: the remainder of the index divided by 4 picks
 * the kind, and captions end with the index, so index 5 adds "Button 5". The caller places the
 * returned control.
 */
#pragma once

#include "data/values/value_kinds.h"
#include "gui/control/panel.h"
#include "gui/controls/button.h"
#include "gui/controls/check_box.h"
#include "gui/controls/static_text.h"
#include "gui/controls/tracker.h"

/// Adds a slider, button, label or check box, depending on the index.
inline VoControl& AddMixedControl(VoControl& window, int index) {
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
    // Takes the remainder 3, and as the default makes every path return a control.
    default:
        return window.Add<VoCheckBox>(VoString(), name("Check "));
    }
}
