#pragma once

#include "core/thread/thread.h"
#include "gui/control/control.h"

#include <atomic>
#include <semaphore>

/// Lets any thread request repaints of a control, for example of a level meter. A worker thread combines the
/// requests of 50 ms into one event, so that callers never wait for the user-interface thread.
class VoControlInvalidator : public VoEventTarget {
public:
    explicit VoControlInvalidator(VoControl* control = nullptr);
    ~VoControlInvalidator() override;

    /// Sets the control to repaint, or null for none. Call it on the user-interface thread.
    void SetControl(VoControl* control);
    bool IsActive() const { return isActive_ && VoGetWindowsConfiguration(); }
    /// Requests a repaint. Any thread may call it, because it takes no lock.
    void RequestRepaint() {
        if (IsActive())
            isRepaintRequested_ = true;
    }

private:
    void Run();
    void OnInvalidate(VoOnNotifyParams&);

    VoLink<VoControl> control_;
    std::atomic<bool> isActive_ = false;
    std::atomic<bool> isRepaintRequested_ = false;
    std::atomic<bool> isEventPosted_ = false; ///< the posted event hasn't been handled yet
    std::binary_semaphore stopRequest_{0};
    VoNotifyEvent repaintEvent_;
    VoThread worker_;
};
