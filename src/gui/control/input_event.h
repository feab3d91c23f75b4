#pragma once

#include "graphics/geometry.h"

#include <cstdint>

class VoControl;

/// Those of the buttons come first, in threes; then the others of the mouse.
enum class VoInputKind {
    kPress, ///< of the left button
    kRightPress,
    kMiddlePress,
    kRelease,
    kRightRelease,
    kMiddleRelease,
    kDoubleClick, ///< in place of the second press
    kRightDoubleClick,
    kMiddleDoubleClick,
    kMove,
    kWheel,
    kEnter,
    kLeave,
    kKeyDown,
    kKeyUp,
    kCharacter, ///< what a key down typed
    kFocusGained,
    kFocusLost,
    kActivation, ///< a window became active or inactive
    kCollapsed,  ///< or expanded again
    kHidden,     ///< the control was to be seen and no longer is
    kMenuResult,
};

/// Pixels that a hand may move in a click.
constexpr int kVoClickWay = 3;

/// Buttons and keys that are held during an event.
enum VoModifier : std::uint8_t {
    kVoLeftButtonHeld = 1,
    kVoRightButtonHeld = 4,
    kVoControlHeld = 16,
    kVoAltHeld = 32,
    kVoShiftHeld = 64,
};

/// Codes of the keys that the toolkit knows; letters and digits have those of their capital characters.
enum VoKey : std::uint32_t {
    kVoKeyBackspace = 8,
    kVoKeyTab = 9,
    kVoKeyEnter = 13,
    kVoKeyEscape = 27,
    kVoKeySpace = 32,
    kVoKeyPageUp = 33,
    kVoKeyPageDown = 34,
    kVoKeyEnd = 35,
    kVoKeyHome = 36,
    kVoKeyLeft = 37,
    kVoKeyUp = 38,
    kVoKeyRight = 39,
    kVoKeyDown = 40,
    kVoKeyInsert = 45,
    kVoKeyDelete = 46,
    kVoKeyF1 = 112,
};

/// Something that a person did, or that happened to a control.
struct VoInputEvent {
    VoInputKind kind = VoInputKind::kMove;
    VoPoint point = {}; ///< the mouse, in the control that gets the event
    std::uint8_t modifiers = 0;
    std::uint32_t key = 0;      ///< the key's code, or the typed character (UTF-16)
    bool isRepeat = false;      ///< kKeyDown: the key went down before, and is still held
    std::int32_t wheel = 0;     ///< 120 a notch, positive away from the user
    bool isActive = false;      ///< kActivation: what the window became
    VoControl* other = nullptr; ///< kActivation: the window that became the opposite; kMenuResult: the menu
    std::int32_t result = 0;    ///< kMenuResult: 1 chosen, 2 cancelled

    constexpr bool IsMouse() const { return kind <= VoInputKind::kLeave; }
    /// The second of two quick presses is a double click.
    constexpr bool IsPress() const { return kind <= VoInputKind::kMiddlePress; }
    constexpr bool IsRelease() const {
        return kind >= VoInputKind::kRelease && kind <= VoInputKind::kMiddleRelease;
    }
    constexpr bool IsDoubleClick() const {
        return kind >= VoInputKind::kDoubleClick && kind <= VoInputKind::kMiddleDoubleClick;
    }
    /// Whole ones of the wheel.
    constexpr int GetNotches() const { return wheel / 120; }
    constexpr bool IsKey() const { return kind >= VoInputKind::kKeyDown && kind <= VoInputKind::kCharacter; }
    constexpr bool IsHeld(std::uint8_t modifier) const { return (modifiers & modifier) != 0; }
    constexpr bool IsKeyDown(std::uint32_t code) const {
        return kind == VoInputKind::kKeyDown && key == code;
    }
    constexpr bool IsKeyUp(std::uint32_t code) const { return kind == VoInputKind::kKeyUp && key == code; }
};
