#include "host/window_system.h"

VoHostWindowSystem::VoHostWindowSystem() {
    VoSetWindowsConfiguration(this);
}

VoHostWindowSystem::~VoHostWindowSystem() {
    helpWindow_.reset();
    VoSetWindowsConfiguration(nullptr);
    StopReceiving();
}

VoModule* VoHostWindowSystem::GetApplicationModule() {
    if (!applicationModule_) {
        applicationModule_ = std::make_unique<VoModule>();
        applicationModule_->Initialize();
    }
    return applicationModule_.get();
}

void VoHostWindowSystem::ShowHelp(VoControl& control) {
    helpWindow_.reset();
    // If the mouse is outside the window, the user has pressed F1 to get help for the focused control.
    VoControl* const focusedControl = control.GetFocusedControl();
    const bool isKeyboardUsed =
        control.IsWindow() && focusedControl && !control.GetOwnRect().Contains(control.GetCursorPosition());
    helpWindow_ = VoHostHelpWindow::OpenFor(isKeyboardUsed ? *focusedControl : control);
}
