#pragma once

#include "core/event/event.h"

/// A pressed key on its way to the shortcuts that it triggers.
struct VoOnKeyboardShortcutParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    std::uint32_t keyCode = 0;
    std::uint8_t modifiers = 0;
    std::int32_t x = 0; ///< of the mouse, in the window
    std::int32_t y = 0;
    bool isPreview = false;
    std::intptr_t user[2] = {}; ///< the words of the shortcut that is being called

    bool Names(const VoObject& object) const { return sender == &object; }
};

/// A handler that is called for one key with its modifiers only.
struct VoKeyboardShortcut {
    std::uint32_t keyCode = 0;
    std::uint8_t modifiers = 0;
    bool isSubset = false;  ///< further modifiers may be held as well
    bool isPreview = false; ///< comes before the control that has the focus, not after it
    std::intptr_t user[2] = {};
    VoEventTarget* target = nullptr;
    std::function<void(VoOnKeyboardShortcutParams& params)> call = {};

    bool Matches(const VoOnKeyboardShortcutParams& params) const {
        const int held = isSubset ? params.modifiers & modifiers : params.modifiers;
        return isPreview == params.isPreview && keyCode == params.keyCode && held == modifiers;
    }
    void Call(VoOnKeyboardShortcutParams& params) const {
        std::copy(std::begin(user), std::end(user), std::begin(params.user));
        call(params);
    }
};

using VoOnKeyboardShortcut = VoEvent<VoOnKeyboardShortcutParams, VoKeyboardShortcut>;
