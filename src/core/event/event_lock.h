#pragma once

#include "core/thread/lock.h"

/// Returns the re-entrant lock that protects the handlers and queues of all events. This is the library's own
/// lock until the host installs another one.
VoSynchronizer& VoGetEventLock();
/// Sets the lock that `VoGetEventLock` returns. Null restores the library's own lock.
void VoInstallEventLock(VoSynchronizer* lock);

class VoScopedEventLock {
public:
    VoScopedEventLock() : lock_(VoGetEventLock()) { lock_.Lock(); }
    ~VoScopedEventLock() { lock_.Unlock(); }
    VoScopedEventLock(const VoScopedEventLock&) = delete;
    VoScopedEventLock& operator=(const VoScopedEventLock&) = delete;

    /// Releases the lock until the end of a scope, and then locks it again.
    class ScopedUnlock {
    public:
        explicit ScopedUnlock(VoScopedEventLock& lock) : lock_(lock.lock_) { lock_.Unlock(); }
        ~ScopedUnlock() { lock_.Lock(); }
        ScopedUnlock(const ScopedUnlock&) = delete;
        ScopedUnlock& operator=(const ScopedUnlock&) = delete;

    private:
        VoSynchronizer& lock_;
    };

private:
    VoSynchronizer& lock_;
};
