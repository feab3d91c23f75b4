#pragma once

#include "host/window/desktop.h"

struct SDL_Keysym;
union SDL_Event;

/// The code of a key of the machine's keyboard (`VoKey`), 0 for those that the toolkit doesn't know.
///
/// Letters and digits go by the keyboard's layout. Where no key of it gives them, as on a Greek one, they lie
/// where an English keyboard has them.
std::uint32_t VoGetKeyCode(const SDL_Keysym& key);

/// Hands the desktop what a person does on the machine's keyboard.
class VoHostKeyboard {
public:
    explicit VoHostKeyboard(VoHostDesktop& desktop) : desktop_(desktop) {}

    /// Does nothing when the event has to do with no key.
    void Handle(const SDL_Event& event);

private:
    void HandleKey(const SDL_Keysym& key, bool isDown, bool isRepeat);
    void Type(const VoString& text);

    VoHostDesktop& desktop_;
    // Of the last key that went down or up; a text follows the key that typed it.
    std::int32_t character_ = 0;  ///< what it gives by itself
    std::uint16_t modifiers_ = 0; ///< SDL's, held with it
};
