#pragma once

#include "core/thread/gui_lock.h"

#include <atomic>
#include <thread>

/// The host's GUI lock. A thread can acquire it several times. Two threads can never hold it at the same
/// time, even if both only read.
class VoHostGuiLock final : public VoEmulatedSynchronizer {
public:
    VoSynchronizer& GetInternalLock() override { return internalLock_; }
    void BeginWait(VoLockMode) override { ++waitingThreadCount_; }
    bool TryAcquire(VoLockMode) override;
    void ConfirmAcquired(VoLockMode) override {}
    void EndWait(bool, VoLockMode) override { --waitingThreadCount_; }
    bool ReleaseOneLevel(VoLockMode) override;

    /// A scope in which the current thread doesn't hold the lock, even if it has acquired it several times
    /// before. Modal loops use this class, so that other threads can acquire the lock in the meantime.
    class ScopedUnlock {
    public:
        explicit ScopedUnlock(VoHostGuiLock& lock);
        ~ScopedUnlock();
        ScopedUnlock(const ScopedUnlock&) = delete;
        ScopedUnlock& operator=(const ScopedUnlock&) = delete;

    private:
        VoHostGuiLock& lock_;
        int lockCount_;
    };

private:
    VoLock internalLock_;
    std::thread::id owningThread_;
    int lockCount_ = 0;
    int waitingThreadCount_ = 0;
};
