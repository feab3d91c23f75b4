#pragma once

#include "core/thread/lock.h"

/// How the GUI lock is held: by several readers, or by one that changes something.
enum class VoLockMode : std::uint32_t { kShared = 0, kExclusive = 1 };

/// The GUI lock, which the host supplies. It never blocks: whoever wants it asks again and again and lets
/// other threads run in between. Every operation below is called with `GetInner` held. The lock is re-entrant
/// for its thread in either mode.
class VoEmulatedSynchronizer {
public:
    virtual VoSynchronizer& GetInner() = 0;
    virtual void BeginWait(VoLockMode mode) = 0;
    /// True when the lock was taken.
    virtual bool TryTake(VoLockMode mode) = 0;
    virtual void Taken(VoLockMode mode) = 0;
    virtual void EndWait(bool success, VoLockMode mode) = 0;
    /// True when other threads wait for the lock.
    virtual bool GiveBack(VoLockMode mode) = 0;

    /// 0 when the lock was taken, 1 when the time ran out.
    std::uint32_t Acquire(VoLockMode mode, std::uint32_t timeout = kVoWaitForever);
    /// Lets a waiting thread run unless told otherwise.
    void Release(VoLockMode mode, bool yield = true);

protected:
    ~VoEmulatedSynchronizer() = default;
};

/// Holds such a lock for a scope. Raises "Could not acquire emulated synchronization object." on failure.
class VoScopedEmulatedLock {
public:
    /// Null holds nothing.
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
