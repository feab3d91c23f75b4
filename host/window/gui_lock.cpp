/*
 * Counts the nested acquisitions of the owning thread, and lets a scope release all of them and
 * acquire as many again at its end.
 */
#include "host/window/gui_lock.h"

bool VoHostGuiLock::TryAcquire(VoLockMode) {
    const std::thread::id self = std::this_thread::get_id();
    // The owner isn't reset on release, so it only matters while the count is positive.
    if (lockCount_ > 0 && owningThread_ != self)
        return false;
    owningThread_ = self;
    ++lockCount_;
    return true;
}

bool VoHostGuiLock::ReleaseOneLevel(VoLockMode) {
    return --lockCount_ == 0 && waitingThreadCount_ > 0;
}

VoHostGuiLock::ScopedUnlock::ScopedUnlock(VoHostGuiLock& lock) : lock_(lock) {
    {
        const VoScopedLock guard(lock.internalLock_);
        // For a thread that isn't the owner, both loops do nothing.
        lockCount_ = lock.owningThread_ == std::this_thread::get_id() ? lock.lockCount_ : 0;
    }
    for (int level = 0; level < lockCount_; ++level)
        lock.Release(VoLockMode::kExclusive);
}

VoHostGuiLock::ScopedUnlock::~ScopedUnlock() {
    for (int level = 0; level < lockCount_; ++level)
        lock_.Acquire(VoLockMode::kExclusive);
}
