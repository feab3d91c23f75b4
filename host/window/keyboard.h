#pragma once

#include "host/window/desktop.h"

struct SDL_Keysym;
union SDL_Event;

/// Returns the `VoKey` code of a key, or 0 if the key has none.
///
/// Letters and digits depend on the keyboard layout. If the layout lacks a letter or digit, such as the Latin
/// letters on a Greek keyboard, the key at its position on an English keyboard is used. So shortcuts work
/// with every layout.
std::uint32_t VoGetKeyCode(const SDL_Keysym& key);

/// A translator of SDL's keyboard events into the desktop's keyboard input.
class VoHostKeyboard {
public:
    explicit VoHostKeyboard(VoHostDesktop& desktop) : desktop_(desktop) {}

    /// Passes a keyboard event to the desktop and ignores all other events.
    void HandleEvent(const SDL_Event& event);

private:
    void HandleKey(const SDL_Keysym& key, bool isDown, bool isRepeat);
    void TypeText(const VoString& text);

    VoHostDesktop& desktop_;
    // The last key that was pressed or released. SDL reports a typed text after the key that has typed it.
    std::int32_t lastCharacter_ = 0;  ///< SDL_Keycode: the key's character without modifiers
    std::uint16_t lastModifiers_ = 0; ///< SDL_Keymod: the modifiers held with the key
};
