#include "gui/control/invalidator.h"

#include <chrono>

namespace {

constexpr std::chrono::milliseconds kPause(50);

} // namespace

VoControlInvalidator::VoControlInvalidator(VoControl* control)
    : worker_([this](VoThread& thread) { return Run(thread); }) {
    SetControl(control);
    invalidate_.AddMemberHandler<&VoControlInvalidator::OnInvalidate>(*this);
    worker_.SetPriority(VoThread::Priority::kLowest);
    worker_.Start();
}

VoControlInvalidator::~VoControlInvalidator() {
    worker_.RequestStop();
    worker_.Wait();
    StopReceiving();
}

void VoControlInvalidator::SetControl(VoControl* control) {
    control_ = control;
    isActive_ = control != nullptr;
    isRequested_ = false;
}

std::uint32_t VoControlInvalidator::Run(VoThread& thread) {
    while (!thread.IsStopRequested()) {
        std::this_thread::sleep_for(kPause);
        VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
        if (windows && isRequested_ && !isPosted_.exchange(true))
            invalidate_.Fire(*windows, {});
    }
    return 0;
}

void VoControlInvalidator::OnInvalidate(VoOnNotifyParams&) {
    isPosted_ = false;
    if (isRequested_.exchange(false) && control_)
        control_->Repaint();
}
