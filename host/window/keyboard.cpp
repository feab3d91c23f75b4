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

/// A key of the numeric keypad. It types `digit` while NumLock is on and Shift isn't held, otherwise it acts
/// as the key `code`.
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

/// Returns the letter or digit that an English keyboard has at this position.
SDL_Keycode GetEnglishKey(SDL_Scancode scancode) {
    if (scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_Z)
        return SDLK_a + (scancode - SDL_SCANCODE_A);
    if (scancode >= SDL_SCANCODE_1 && scancode <= SDL_SCANCODE_9)
        return SDLK_1 + (scancode - SDL_SCANCODE_1);
    return scancode == SDL_SCANCODE_0 ? SDLK_0 : SDLK_UNKNOWN;
}

} // namespace

std::uint32_t VoGetKeyCode(const SDL_Keysym& key) {
    for (const auto& [knownKey, code] : kNamedKeys)
        if (key.sym == knownKey)
            return code;
    const bool typesDigits = (key.mod & KMOD_NUM) != 0 && (key.mod & KMOD_SHIFT) == 0;
    for (const KeypadKey& knownKey : kKeypad)
        if (key.sym == knownKey.key)
            return typesDigits ? knownKey.digit : knownKey.code;
    SDL_Keycode character = key.sym;
    if (!IsLetterOrDigit(character)) {
        character = GetEnglishKey(key.scancode);
        if (character == SDLK_UNKNOWN || SDL_GetScancodeFromKey(character) != SDL_SCANCODE_UNKNOWN)
            return 0;
    }
    return static_cast<std::uint32_t>(character >= SDLK_a ? character - SDLK_a + 'A' : character);
}

void VoHostKeyboard::HandleEvent(const SDL_Event& event) {
    if (event.type == SDL_KEYDOWN || event.type == SDL_KEYUP)
        HandleKey(event.key.keysym, event.type == SDL_KEYDOWN, event.key.repeat != 0);
    else if (event.type == SDL_TEXTINPUT)
        TypeText(VoString::FromUTF8(event.text.text));
}

void VoHostKeyboard::HandleKey(const SDL_Keysym& key, bool isDown, bool isRepeat) {
    lastCharacter_ = key.sym;
    lastModifiers_ = key.mod;
    std::uint8_t held = 0;
    if ((lastModifiers_ & KMOD_CTRL) != 0)
        held |= kVoControlHeld;
    if ((lastModifiers_ & KMOD_ALT) != 0)
        held |= kVoAltHeld;
    if ((lastModifiers_ & KMOD_SHIFT) != 0)
        held |= kVoShiftHeld;
    desktop_.SetModifierKeys(held);
    if (const std::uint32_t code = VoGetKeyCode(key); code != 0)
        isDown ? desktop_.PressKey(code, isRepeat) : desktop_.ReleaseKey(code);
}

void VoHostKeyboard::TypeText(const VoString& text) {
    // Ignores the text of shortcuts such as Ctrl+1 and Alt+V, which SDL also reports.
    //
    // The right Alt key is AltGr on many layouts. If it has changed the key's character, the text is typed. A
    // space is also typed, because fast typists press it while they still hold AltGr.
    const bool isUnmodified =
        lastCharacter_ != SDLK_SPACE && text.GetLength() == 1 && VoToLower(text[0]) == lastCharacter_;
    if ((lastModifiers_ & (KMOD_CTRL | KMOD_LALT)) != 0 ||
        ((lastModifiers_ & KMOD_RALT) != 0 && isUnmodified))
        return;
    for (int i = 0; i < text.GetLength(); ++i)
        desktop_.TypeCharacter(text[i]);
}
