#include "host/windows.h"

VoHostWindows::VoHostWindows() {
    VoSetWindowsConfiguration(this);
}

VoHostWindows::~VoHostWindows() {
    help_.reset();
    VoSetWindowsConfiguration(nullptr);
    StopReceiving();
}

VoModule* VoHostWindows::GetApplicationModule() {
    if (!module_) {
        module_ = std::make_unique<VoModule>();
        module_->Initialize();
    }
    return module_.get();
}

void VoHostWindows::ShowHelp(VoControl& control) {
    help_.reset();
    // With the mouse elsewhere, somebody uses the keys and asks about what they go to.
    VoControl* const focused = control.GetFocusedControl();
    const bool isByKeys =
        control.IsWindow() && focused && !control.GetOwnRect().Contains(control.GetCursorPosition());
    help_ = VoHostHelpWindow::Open(isByKeys ? *focused : control);
}
