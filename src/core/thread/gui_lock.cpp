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
    VoLockOrder::Check(VoLockRank::kGui);
    VoSynchronizer& inner = GetInner();
    {
        const VoScopedLock guard(inner);
        BeginWait(mode);
    }
    do {
        {
            const VoScopedLock guard(inner);
            if (TryTake(mode)) {
                // A waiter with a time-out leaves the queue before it is told that it holds the lock.
                if (timeout == kVoWaitForever) {
                    Taken(mode);
                    EndWait(true, mode);
                } else {
                    EndWait(true, mode);
                    Taken(mode);
                }
                VoLockOrder::Count(VoLockRank::kGui, 1);
                return 0;
            }
        }
        std::this_thread::yield();
    } while (isTimeLeft());
    const VoScopedLock guard(inner);
    EndWait(false, mode);
    return 1;
}

void VoEmulatedSynchronizer::Release(VoLockMode mode, bool yield) {
    VoLockOrder::Count(VoLockRank::kGui, -1);
    bool othersWait = false;
    {
        const VoScopedLock guard(GetInner());
        othersWait = GiveBack(mode);
    }
    if (othersWait && yield)
        std::this_thread::yield();
}

VoScopedEmulatedLock::VoScopedEmulatedLock(VoEmulatedSynchronizer* lock, VoLockMode mode,
                                           std::uint32_t timeout)
    : lock_(lock), mode_(mode) {
    if (lock_ && lock_->Acquire(mode, timeout) != 0)
        VoThrow("Could not acquire emulated synchronization object.");
}
