#pragma once

#include "core/event/event.h"

/// A pressed key that may trigger keyboard shortcuts.
struct VoOnKeyboardShortcutParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    std::uint32_t keyCode = 0;
    std::uint8_t modifiers = 0;
    std::int32_t x = 0; ///< mouse position in the window
    std::int32_t y = 0;
    bool isPreview = false;         ///< the focused control hasn't received the key yet
    std::intptr_t userData[2] = {}; ///< copied from the shortcut whose handler is called

    bool RefersTo(const VoObject& object) const { return sender == &object; }
};

/// A handler that is called when the user presses a certain key with certain modifier keys.
struct VoKeyboardShortcut {
    std::uint32_t keyCode = 0;
    std::uint8_t modifiers = 0;
    bool allowsExtraModifiers = false; ///< the shortcut also works while other modifier keys are held
    bool isPreview = false;            ///< called before the focused control receives the key
    std::intptr_t userData[2] = {};
    VoEventTarget* target = nullptr;
    std::function<void(VoOnKeyboardShortcutParams& params)> call = {};

    bool Matches(const VoOnKeyboardShortcutParams& params) const {
        const int comparedModifiers = allowsExtraModifiers ? params.modifiers & modifiers : params.modifiers;
        return isPreview == params.isPreview && keyCode == params.keyCode && comparedModifiers == modifiers;
    }
    void Call(VoOnKeyboardShortcutParams& params) const {
        std::copy(std::begin(userData), std::end(userData), std::begin(params.userData));
        call(params);
    }
};

using VoOnKeyboardShortcut = VoEvent<VoOnKeyboardShortcutParams, VoKeyboardShortcut>;
