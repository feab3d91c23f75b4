#include "host/window/keyboard.h"

#include <SDL2/SDL.h>

namespace {

constexpr std::pair<SDL_Keycode, std::uint32_t> kNamedKeys[] = {
    {SDLK_RETURN, kVoKeyEnter},  {SDLK_KP_ENTER, kVoKeyEnter}, {SDLK_TAB, kVoKeyTab},
    {SDLK_ESCAPE, kVoKeyEscape}, {SDLK_SPACE, kVoKeySpace},    {SDLK_BACKSPACE, kVoKeyBackspace},
    {SDLK_DELETE, kVoKeyDelete}, {SDLK_INSERT, kVoKeyInsert},  {SDLK_HOME, kVoKeyHome},
    {SDLK_END, kVoKeyEnd},       {SDLK_PAGEUP, kVoKeyPageUp},  {SDLK_PAGEDOWN, kVoKeyPageDown},
    {SDLK_LEFT, kVoKeyLeft},     {SDLK_RIGHT, kVoKeyRight},    {SDLK_UP, kVoKeyUp},
    {SDLK_DOWN, kVoKeyDown},     {SDLK_F1, kVoKeyF1},
};

/// What the keys of a keypad do, and which digits they type while NumLock is on. Shift turns that off.
struct KeypadKey {
    SDL_Keycode key;
    std::uint32_t code;
    std::uint32_t digit;
};
constexpr KeypadKey kKeypad[] = {
    {SDLK_KP_0, kVoKeyInsert, '0'},   {SDLK_KP_1, kVoKeyEnd, '1'},       {SDLK_KP_2, kVoKeyDown, '2'},
    {SDLK_KP_3, kVoKeyPageDown, '3'}, {SDLK_KP_4, kVoKeyLeft, '4'},      {SDLK_KP_5, 0, '5'},
    {SDLK_KP_6, kVoKeyRight, '6'},    {SDLK_KP_7, kVoKeyHome, '7'},      {SDLK_KP_8, kVoKeyUp, '8'},
    {SDLK_KP_9, kVoKeyPageUp, '9'},   {SDLK_KP_PERIOD, kVoKeyDelete, 0},
};

bool IsLetterOrDigit(SDL_Keycode key) {
    return (key >= SDLK_a && key <= SDLK_z) || (key >= SDLK_0 && key <= SDLK_9);
}

/// What an English keyboard has in a place.
SDL_Keycode GetEnglishKey(SDL_Scancode place) {
    if (place >= SDL_SCANCODE_A && place <= SDL_SCANCODE_Z)
        return SDLK_a + (place - SDL_SCANCODE_A);
    if (place >= SDL_SCANCODE_1 && place <= SDL_SCANCODE_9)
        return SDLK_1 + (place - SDL_SCANCODE_1);
    return place == SDL_SCANCODE_0 ? SDLK_0 : SDLK_UNKNOWN;
}

} // namespace

std::uint32_t VoGetKeyCode(const SDL_Keysym& key) {
    for (const auto& [known, code] : kNamedKeys)
        if (key.sym == known)
            return code;
    const bool typesDigits = (key.mod & KMOD_NUM) != 0 && (key.mod & KMOD_SHIFT) == 0;
    for (const KeypadKey& known : kKeypad)
        if (key.sym == known.key)
            return typesDigits ? known.digit : known.code;
    SDL_Keycode character = key.sym;
    if (!IsLetterOrDigit(character)) {
        character = GetEnglishKey(key.scancode);
        if (character == SDLK_UNKNOWN || SDL_GetScancodeFromKey(character) != SDL_SCANCODE_UNKNOWN)
            return 0;
    }
    return static_cast<std::uint32_t>(character >= SDLK_a ? character - SDLK_a + 'A' : character);
}

void VoHostKeyboard::Handle(const SDL_Event& event) {
    if (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP)
        HandleKey(event.key.keysym, event.type == SDL_KEYDOWN, event.key.repeat != 0);
    else if (event.type == SDL_TEXTINPUT)
        Type(VoString::FromUTF8(event.text.text));
}

void VoHostKeyboard::HandleKey(const SDL_Keysym& key, bool isDown, bool isRepeat) {
    character_ = key.sym;
    modifiers_ = key.mod;
    std::uint8_t held = 0;
    if ((modifiers_ & KMOD_CTRL) != 0)
        held |= kVoControlHeld;
    if ((modifiers_ & KMOD_ALT) != 0)
        held |= kVoAltHeld;
    if ((modifiers_ & KMOD_SHIFT) != 0)
        held |= kVoShiftHeld;
    desktop_.HoldKeys(held);
    if (const std::uint32_t code = VoGetKeyCode(key); code != 0)
        isDown ? desktop_.PressKey(code, isRepeat) : desktop_.ReleaseKey(code);
}

void VoHostKeyboard::Type(const VoString& text) {
    // The system has a text for Ctrl+1 and Alt+V, too. On many layouts the right Alt key is AltGr: what it makes
    // of a key is typed, and so is the blank that follows while it is still held.
    const bool isPlain =
        character_ != SDLK_SPACE && text.GetLength() == 1 && VoToLower(text[0]) == character_;
    if ((modifiers_ & (KMOD_CTRL | KMOD_LALT)) != 0 || ((modifiers_ & KMOD_RALT) != 0 && isPlain))
        return;
    for (int i = 0; i < text.GetLength(); ++i)
        desktop_.TypeCharacter(text[i]);
}
