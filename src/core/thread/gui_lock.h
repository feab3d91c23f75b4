#pragma once

#include "core/thread/lock.h"

/// The mode in which a thread holds the GUI lock. Several threads can hold it in shared mode, to read data.
/// Only one thread can hold it in exclusive mode, to change data.
enum class VoLockMode : std::uint32_t { kShared = 0, kExclusive = 1 };

/// The GUI lock, which the host implements. Threads don't sleep while they wait for it. Instead, they try
/// again and let other threads run in between. A thread that holds the lock can acquire it again.
///
/// `Acquire` and `Release` hold the internal lock while they call any virtual function except
/// `GetInternalLock`.
class VoEmulatedSynchronizer {
public:
    virtual VoSynchronizer& GetInternalLock() = 0;
    virtual void BeginWait(VoLockMode mode) = 0;
    /// Returns true if the lock was acquired.
    virtual bool TryAcquire(VoLockMode mode) = 0;
    virtual void ConfirmAcquired(VoLockMode mode) = 0;
    virtual void EndWait(bool success, VoLockMode mode) = 0;
    /// Undoes one call of `TryAcquire`. Returns true if the lock is free now and other threads want it.
    virtual bool ReleaseOneLevel(VoLockMode mode) = 0;

    /// Returns 0 if the lock was acquired, or 1 after the timeout.
    std::uint32_t Acquire(VoLockMode mode, std::uint32_t timeout = kVoWaitForever);
    /// Releases the lock. If `yield` is true, lets waiting threads run before this thread continues.
    void Release(VoLockMode mode, bool yield = true);

protected:
    ~VoEmulatedSynchronizer() = default;
};

/// Holds the GUI lock until the end of a scope. Throws "Could not acquire emulated synchronization object."
/// after the timeout.
class VoScopedEmulatedLock {
public:
    /// If `lock` is null, the object does nothing.
    VoScopedEmulatedLock(VoEmulatedSynchronizer* lock, VoLockMode mode,
                         std::uint32_t timeout = kVoWaitForever);
    ~VoScopedEmulatedLock() {
        if (lock_)
            lock_->Release(mode_);
    }
    VoScopedEmulatedLock(const VoScopedEmulatedLock&) = delete;
    VoScopedEmulatedLock& operator=(const VoScopedEmulatedLock&) = delete;

private:
    VoEmulatedSynchronizer* lock_;
    VoLockMode mode_;
};
