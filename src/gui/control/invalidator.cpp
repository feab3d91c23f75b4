#include "gui/control/invalidator.h"

#include <chrono>

namespace {

constexpr std::chrono::milliseconds kPause(50);

} // namespace

VoControlInvalidator::VoControlInvalidator(VoControl* control)
    : worker_([this](VoThread&) {
          Run();
          return 0;
      }) {
    SetControl(control);
    invalidate_.AddMemberHandler<&VoControlInvalidator::OnInvalidate>(*this);
    worker_.SetPriority(VoThread::Priority::kLowest);
    worker_.Start();
}

VoControlInvalidator::~VoControlInvalidator() {
    ended_.release();
    isActive_ = true;
    isActive_.notify_one();
    worker_.Wait();
    StopReceiving();
}

void VoControlInvalidator::SetControl(VoControl* control) {
    control_ = control;
    isRequested_ = false;
    isActive_ = control != nullptr;
    isActive_.notify_one();
}

void VoControlInvalidator::Run() {
    for (;;) {
        isActive_.wait(false); // nobody looks
        if (ended_.try_acquire_for(kPause))
            return;
        VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
        if (windows && isRequested_ && !isPosted_.exchange(true))
            invalidate_.Fire(*windows, {});
    }
}

void VoControlInvalidator::OnInvalidate(VoOnNotifyParams&) {
    isPosted_ = false;
    if (!control_)
        SetControl(nullptr); // it has ended
    else if (isRequested_.exchange(false))
        control_->Repaint();
}
