#include "host/window/gui_lock.h"

#include <utility>

bool VoHostGuiLock::TryTake(VoLockMode) {
    const std::thread::id self = std::this_thread::get_id();
    if (levels_ > 0 && holder_ != self)
        return false;
    holder_ = self;
    ++levels_;
    return true;
}

bool VoHostGuiLock::GiveBack(VoLockMode) {
    return --levels_ == 0 && waiting_ > 0;
}

VoHostGuiLock::Pause::Pause(VoHostGuiLock& lock) : lock_(lock) {
    const VoScopedLock guard(lock.inner_);
    levels_ = lock.holder_ == std::this_thread::get_id() ? std::exchange(lock.levels_, 0) : 0;
}

VoHostGuiLock::Pause::~Pause() {
    if (levels_ == 0)
        return;
    lock_.Acquire(VoLockMode::kExclusive);
    const VoScopedLock guard(lock_.inner_);
    lock_.levels_ = levels_;
}
