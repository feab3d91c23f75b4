/*
 * Acquires the GUI lock by polling and releases it one level at a time. Each attempt holds the
 * internal lock only briefly, because a releasing thread needs it too. `BeginWait` comes before
 * the first attempt, and `EndWait` reports either success or the timeout.
 */
#include "core/thread/gui_lock.h"

#include "core/error/exception.h"

#include <chrono>
#include <thread>

std::uint32_t VoEmulatedSynchronizer::Acquire(VoLockMode mode, std::uint32_t timeout) {
    const auto start = std::chrono::steady_clock::now();
    const auto isTimeLeft = [&] {
        return timeout == kVoWaitForever ||
               std::chrono::steady_clock::now() - start < std::chrono::milliseconds(timeout);
    };
    VoLockOrder::AssertOrder(VoLockRank::kGui);
    VoSynchronizer& internalLock = GetInternalLock();
    {
        const VoScopedLock guard(internalLock);
        BeginWait(mode);
    }
    // The time is checked after an attempt, so a timeout of 0 still tries once.
    do {
        {
            const VoScopedLock guard(internalLock);
            if (TryAcquire(mode)) {
                // Keep this order, because hosts expect it: `EndWait` comes first only if there is a timeout.
                if (timeout == kVoWaitForever) {
                    ConfirmAcquired(mode);
                    EndWait(true, mode);
                } else {
                    EndWait(true, mode);
                    ConfirmAcquired(mode);
                }
                VoLockOrder::ChangeLockCount(VoLockRank::kGui, 1);
                return 0;
            }
        }
        std::this_thread::yield();
    } while (isTimeLeft());
    const VoScopedLock guard(internalLock);
    EndWait(false, mode);
    return 1;
}

void VoEmulatedSynchronizer::Release(VoLockMode mode, bool yield) {
    VoLockOrder::ChangeLockCount(VoLockRank::kGui, -1);
    bool othersWait = false;
    {
        const VoScopedLock guard(GetInternalLock());
        othersWait = ReleaseOneLevel(mode);
    }
    // Yields only after the guard is gone, because waiting threads need the internal lock for
    // their next attempt.
    if (othersWait && yield)
        std::this_thread::yield();
}

VoScopedEmulatedLock::VoScopedEmulatedLock(VoEmulatedSynchronizer* lock, VoLockMode mode,
                                           std::uint32_t timeout)
    : lock_(lock), mode_(mode) {
    // If this throws, the destructor doesn't run, so a lock that wasn't acquired isn't released.
    if (lock_ && lock_->Acquire(mode, timeout) != 0)
        VoThrow("Could not acquire emulated synchronization object.");
}
