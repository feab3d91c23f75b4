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
    help_ = VoHostHelpWindow::Open(control);
}
