#include "host/window/gui_lock.h"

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
    {
        const VoScopedLock guard(lock.inner_);
        levels_ = lock.holder_ == std::this_thread::get_id() ? lock.levels_ : 0;
    }
    for (int level = 0; level < levels_; ++level)
        lock.Release(VoLockMode::kExclusive);
}

VoHostGuiLock::Pause::~Pause() {
    for (int level = 0; level < levels_; ++level)
        lock_.Acquire(VoLockMode::kExclusive);
}
