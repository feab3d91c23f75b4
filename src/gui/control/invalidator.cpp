/*
 * Merges repaint requests from any thread into events that repaint the control. A request only
 * sets a flag; the worker looks at it every 50 ms and fires an event, whose handler does the
 * repaint. Without a control the worker sleeps.
 */
#include "gui/control/invalidator.h"

#include <chrono>

namespace {

constexpr std::chrono::milliseconds kInterval(50);

} // namespace

VoControlInvalidator::VoControlInvalidator(VoControl* control)
    : worker_([this](VoThread&) {
          Run();
          return 0;
      }) {
    SetControl(control);
    repaintEvent_.AddMemberHandler<&VoControlInvalidator::OnInvalidate>(*this);
    worker_.SetPriority(VoThread::Priority::kLowest);
    // Started last, when the control and the event handler are in place.
    worker_.Start();
}

VoControlInvalidator::~VoControlInvalidator() {
    stopRequest_.release();
    // Wakes a worker that sleeps for lack of a control, so that it reaches the stop request.
    isActive_ = true;
    isActive_.notify_one();
    worker_.Wait();
    StopReceiving();
}

void VoControlInvalidator::SetControl(VoControl* control) {
    control_ = control;
    isRepaintRequested_ = false;
    isActive_ = control != nullptr;
    isActive_.notify_one();
}

void VoControlInvalidator::Run() {
    for (;;) {
        isActive_.wait(false); // sleeps while there is no control to repaint
        if (stopRequest_.try_acquire_for(kInterval))
            return;
        VoWindowsConfiguration* const windows = VoGetWindowsConfiguration();
        // The exchange must come last: it marks an event as posted, and without a following `Fire`
        // nothing would clear the mark.
        if (windows && isRepaintRequested_ && !isEventPosted_.exchange(true))
            repaintEvent_.Fire(*windows, {});
    }
}

void VoControlInvalidator::OnInvalidate(VoOnNotifyParams&) {
    isEventPosted_ = false;
    if (!control_)
        SetControl(nullptr); // the control was destroyed
    else if (isRepaintRequested_.exchange(false))
        control_->Repaint();
}
