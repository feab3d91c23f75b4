#pragma once

#include "core/thread/lock.h"

/// The one lock over all handler lists and queues: the library's own until a host's takes its place. It is
/// re-entrant.
VoSynchronizer& VoGetEventLock();
/// Null puts the library's own lock back.
void VoInstallEventLock(VoSynchronizer* lock);

class VoScopedEventLock {
public:
    VoScopedEventLock() : lock_(VoGetEventLock()) { lock_.Lock(); }
    ~VoScopedEventLock() { lock_.Unlock(); }
    VoScopedEventLock(const VoScopedEventLock&) = delete;
    VoScopedEventLock& operator=(const VoScopedEventLock&) = delete;

    /// Gives the lock back for a scope.
    class Pause {
    public:
        explicit Pause(VoScopedEventLock& held) : lock_(held.lock_) { lock_.Unlock(); }
        ~Pause() { lock_.Lock(); }
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        VoSynchronizer& lock_;
    };

private:
    VoSynchronizer& lock_;
};
