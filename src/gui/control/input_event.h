#pragma once

#include "graphics/geometry.h"

#include <cstdint>

class VoControl;

/// The kinds of input events. The functions of `VoInputEvent` rely on the order: mouse events come first, and
/// presses, releases and double clicks each have the order left, right, middle.
enum class VoInputKind {
    kLeftPress,
    kRightPress,
    kMiddlePress,
    kLeftRelease,
    kRightRelease,
    kMiddleRelease,
    kLeftDoubleClick, ///< sent instead of the second press of a double click
    kRightDoubleClick,
    kMiddleDoubleClick,
    kMouseMove,
    kWheel,
    kMouseEnter,
    kMouseLeave,
    kKeyDown,
    kKeyUp,
    kCharacter, ///< text that the pressed key has typed
    kFocusGained,
    kFocusLost,
    kActivation,       ///< the window became active or inactive
    kCollapsedChanged, ///< the control was collapsed or expanded
    kHidden,           ///< the control or one of its parents was hidden
    kMenuResult,
};

/// The distance in pixels that the mouse may move during a click. A longer movement is a drag.
constexpr int kVoMaxClickDistance = 3;

/// Mouse buttons and modifier keys that are held during an event.
enum VoModifier : std::uint8_t {
    kVoLeftButtonHeld = 1,
    kVoRightButtonHeld = 4,
    kVoControlHeld = 16,
    kVoAltHeld = 32,
    kVoShiftHeld = 64,
};

/// Key codes. The code of a letter key is the uppercase letter, the code of a digit key is the digit.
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

/// An input event, or a change of state that a control is notified of.
struct VoInputEvent {
    VoInputKind kind = VoInputKind::kMouseMove;
    VoPoint point = {}; ///< mouse position in the coordinates of the control that gets the event
    std::uint8_t modifiers = 0;
    std::uint32_t key = 0;       ///< key code, or for kCharacter the typed UTF-16 character
    bool isRepeat = false;       ///< kKeyDown: the key is held and repeats
    std::int32_t wheelDelta = 0; ///< 120 per notch, positive away from the user
    bool isActive = false;       ///< kActivation: whether the window is active now
    /// kActivation: the window that was active before this one, or is active after it. kMenuResult: the menu.
    VoControl* relatedWindow = nullptr;
    std::int32_t result = 0; ///< kMenuResult: 1 = item chosen, 2 = canceled

    constexpr bool IsMouseEvent() const { return kind <= VoInputKind::kMouseLeave; }
    /// Returns whether the event is the press of a mouse button. The second press of a double click is
    /// reported as a double click instead.
    constexpr bool IsPress() const { return kind <= VoInputKind::kMiddlePress; }
    constexpr bool IsRelease() const {
        return kind >= VoInputKind::kLeftRelease && kind <= VoInputKind::kMiddleRelease;
    }
    constexpr bool IsDoubleClick() const {
        return kind >= VoInputKind::kLeftDoubleClick && kind <= VoInputKind::kMiddleDoubleClick;
    }
    /// Returns the number of complete notches that the wheel was turned.
    constexpr int GetWheelNotches() const { return wheelDelta / 120; }
    constexpr bool IsKeyEvent() const {
        return kind >= VoInputKind::kKeyDown && kind <= VoInputKind::kCharacter;
    }
    constexpr bool IsHeld(std::uint8_t modifier) const { return (modifiers & modifier) != 0; }
    constexpr bool IsKeyDown(std::uint32_t code) const {
        return kind == VoInputKind::kKeyDown && key == code;
    }
    constexpr bool IsKeyUp(std::uint32_t code) const { return kind == VoInputKind::kKeyUp && key == code; }
};
