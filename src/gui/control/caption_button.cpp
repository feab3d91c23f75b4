/*
 * Toggles switch buttons on a click, and saves and loads their state as an XML attribute named
 * after the button.
 */
#include "gui/control/caption_button.h"

#include "data/xml/tokenizer.h"
#include "gui/control/control.h"

void VoCaptionButton::Click(VoControl& control) {
    if (isSwitch_)
        *state_ = !*state_;
    control.Repaint();
    clickEvent_.Fire(*VoGetWindowsConfiguration(), {nullptr, &control, this});
}

void VoCaptionButton::SaveState(VoXMLItem& state) const {
    if (isSwitch_)
        state.SetAttribute(VoToValidXMLName(name_), IsSwitched() ? "1" : "0");
}

void VoCaptionButton::LoadState(const VoXMLItem& state) {
    // Passes the current state as the default for a missing attribute.
    if (isSwitch_)
        *state_ = state.GetInteger(VoToValidXMLName(name_), IsSwitched()) != 0;
}
