#pragma once

#include "host/window/desktop.h"

#include <string_view>
#include <vector>

/// Simulates a user with mouse and keyboard. Each function also processes the events that follow from the
/// input. `modifiers` are the modifier keys that are held at the same time.
class SimulatedUser {
public:
    explicit SimulatedUser(VoHostDesktop& desktop) : desktop_(desktop) {}

    void Click(VoPoint position, std::uint8_t modifiers = 0, VoClick button = VoClick::kLeft) {
        Drag({position}, modifiers, button);
    }
    void DoubleClick(VoPoint position) {
        Click(position);
        desktop_.PressButtonForDoubleClick(VoClick::kLeft);
        desktop_.ReleaseButton(VoClick::kLeft);
        desktop_.ProcessEvents();
    }
    /// Moves the mouse from the first to the last position while `button` is pressed.
    void Drag(const std::vector<VoPoint>& positions, std::uint8_t modifiers = 0,
              VoClick button = VoClick::kLeft) {
        desktop_.SetModifierKeys(modifiers);
        desktop_.MoveMouse(positions.front());
        desktop_.PressButton(button);
        for (std::size_t i = 1; i < positions.size(); ++i) {
            desktop_.MoveMouse(positions[i]);
            desktop_.ProcessEvents();
        }
        desktop_.ReleaseButton(button);
        desktop_.SetModifierKeys(0);
        desktop_.ProcessEvents();
    }
    void Press(std::uint32_t key, std::uint8_t modifiers = 0) {
        desktop_.SetModifierKeys(modifiers);
        desktop_.PressKey(key);
        desktop_.ReleaseKey(key);
        desktop_.SetModifierKeys(0);
        desktop_.ProcessEvents();
    }
    void Type(std::string_view text) {
        for (const char letter : text) {
            desktop_.TypeCharacter(static_cast<char16_t>(letter));
            desktop_.ProcessEvents();
        }
    }

private:
    VoHostDesktop& desktop_;
};
