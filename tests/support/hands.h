#pragma once

#include "host/window/desktop.h"

#include <initializer_list>
#include <string_view>

/// What a person does with mouse and keys, some of which may be held meanwhile. All that follows from it has happened
/// when an operation ends.
class Hands {
public:
    explicit Hands(VoHostDesktop& desktop) : desktop_(desktop) {}

    void Click(VoPoint place, std::uint8_t held = 0, VoClick button = VoClick::kLeft) {
        Drag({place}, held, button);
    }
    void DoubleClick(VoPoint place) {
        Click(place);
        desktop_.DoubleClickButton(VoClick::kLeft);
        desktop_.ReleaseButton(VoClick::kLeft);
        desktop_.Settle();
    }
    /// From the first place to the last with the button down.
    void Drag(std::initializer_list<VoPoint> way, std::uint8_t held = 0, VoClick button = VoClick::kLeft) {
        desktop_.HoldKeys(held);
        desktop_.MoveMouse(*way.begin());
        desktop_.PressButton(button);
        for (const VoPoint* place = way.begin() + 1; place != way.end(); ++place) {
            desktop_.MoveMouse(*place);
            desktop_.Settle();
        }
        desktop_.ReleaseButton(button);
        desktop_.HoldKeys(0);
        desktop_.Settle();
    }
    void Press(std::uint32_t key, std::uint8_t held = 0) {
        desktop_.HoldKeys(held);
        desktop_.PressKey(key);
        desktop_.ReleaseKey(key);
        desktop_.HoldKeys(0);
        desktop_.Settle();
    }
    void Type(std::string_view text) {
        for (const char letter : text) {
            desktop_.TypeCharacter(static_cast<char16_t>(letter));
            desktop_.Settle();
        }
    }

private:
    VoHostDesktop& desktop_;
};
