#pragma once

#include "core/thread/thread.h"
#include "gui/control/control.h"

#include <atomic>
#include <semaphore>

/// Lets any thread ask for a control to be painted again: a meter, a spectrum. A worker passes the wishes of
/// 50 ms on as one, so the asking thread never waits for the user interface.
class VoControlInvalidator : public VoEventTarget {
public:
    explicit VoControlInvalidator(VoControl* control = nullptr);
    ~VoControlInvalidator() override;

    /// On the user-interface thread. Null while there is nothing to show.
    void SetControl(VoControl* control);
    bool IsActive() const { return isActive_ && VoGetWindowsConfiguration(); }
    /// Takes no lock.
    void RequestRepaint() {
        if (IsActive())
            isRequested_ = true;
    }

private:
    void Run();
    void OnInvalidate(VoOnNotifyParams&);

    VoLink<VoControl> control_;
    std::atomic<bool> isActive_ = false;
    std::atomic<bool> isRequested_ = false;
    std::atomic<bool> isPosted_ = false; ///< until the user-interface thread has seen the request
    std::binary_semaphore ended_{0};
    VoNotifyEvent invalidate_;
    VoThread worker_;
};
