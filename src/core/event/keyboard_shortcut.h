#pragma once

#include "core/event/event.h"

/// A pressed key on its way to the shortcuts that it may trigger.
struct VoOnKeyboardShortcutParams {
    VoEventTarget* dispatcher = nullptr;
    VoObject* sender = nullptr;
    std::uint32_t keyCode = 0;
    std::uint8_t modifiers = 0;
    std::intptr_t posted[2] = {};
    std::uint8_t kind = 0;
    std::intptr_t user[2] = {}; ///< the words of the shortcut that is being called
};

/// A handler that is called for one key with its modifiers only.
struct VoKeyboardShortcut {
    std::uint32_t keyCode = 0;
    std::uint8_t modifiers = 0;
    bool isSubset = false; ///< further modifiers may be held as well
    std::uint8_t kind = 0;
    std::intptr_t user[2] = {};
    VoEventTarget* target = nullptr;
    std::intptr_t additional = 0;
    void (*call)(VoEventTarget& target, std::intptr_t additional,
                 VoOnKeyboardShortcutParams& params) = nullptr;

    bool Matches(VoOnKeyboardShortcutParams& params) const {
        constexpr std::uint8_t kIgnored = 0x07;
        params.modifiers = static_cast<std::uint8_t>(params.modifiers & ~kIgnored);
        const int held = isSubset ? params.modifiers & modifiers : params.modifiers;
        if (kind != params.kind || keyCode != params.keyCode || held != modifiers)
            return false;
        std::copy(std::begin(user), std::end(user), std::begin(params.user));
        return true;
    }
};

using VoOnKeyboardShortcut = VoEvent<VoOnKeyboardShortcutParams, VoKeyboardShortcut>;
