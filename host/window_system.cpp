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
    // F1 shows the help of the control under the mouse. If the mouse is outside the window, `control` is the
    // window itself. Then the focused control is used instead.
    VoControl* const focusedControl = control.GetFocusedControl();
    const bool isKeyboardUsed =
        control.IsWindow() && focusedControl && !control.GetOwnRect().Contains(control.GetCursorPosition());
    helpWindow_ = VoHostHelpWindow::OpenFor(isKeyboardUsed ? *focusedControl : control);
}
