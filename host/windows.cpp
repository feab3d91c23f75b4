#include "host/windows.h"

VoHostWindows::VoHostWindows() {
    VoSetWindowsConfiguration(this);
}

VoHostWindows::~VoHostWindows() {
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
