#include "core/thread/lock.h"

#include "core/error/exception.h"

#include <cassert>
#include <chrono>

#ifndef NDEBUG
namespace {

// How often this thread holds locks of each rank. Plain data: a destructor here would keep the library
// loaded.
thread_local int heldLocks[5] = {};

} // namespace

void VoLockOrder::Check(VoLockRank rank) {
    // There is one GUI lock: who holds it takes it again without waiting.
    if (rank == VoLockRank::kNone || (rank == VoLockRank::kGui && heldLocks[static_cast<int>(rank)] > 0))
        return;
    for (int higher = static_cast<int>(rank) + 1; higher < 5; ++higher)
        assert(heldLocks[higher] == 0 && "locks are taken in the order of their ranks");
}

void VoLockOrder::Count(VoLockRank rank, int change) {
    heldLocks[static_cast<int>(rank)] += change;
}
#endif

std::uint32_t VoLock::Lock(std::uint32_t timeout) {
    VoLockOrder::Check(rank_);
    if (timeout != 0)
        mutex_.lock();
    else if (!mutex_.try_lock())
        return 1;
    VoLockOrder::Count(rank_, 1);
    return 0;
}

void VoLock::Unlock() {
    VoLockOrder::Count(rank_, -1);
    mutex_.unlock();
}

std::uint32_t VoSemaphore::Lock(std::uint32_t timeout) {
    std::unique_lock guard(mutex_);
    const auto isSignalled = [this] { return signal_; };
    if (timeout == kVoWaitForever)
        signalled_.wait(guard, isSignalled);
    else if (!signalled_.wait_for(guard, std::chrono::milliseconds(timeout), isSignalled))
        return 1;
    signal_ = false;
    return 0;
}

void VoSemaphore::Unlock() {
    {
        const std::scoped_lock guard(mutex_);
        signal_ = true;
    }
    signalled_.notify_one();
}

VoScopedLock::VoScopedLock(VoSynchronizer* lock, std::uint32_t timeout) : lock_(lock) {
    if (lock_ && lock_->Lock(timeout) != 0)
        VoThrow("Could not acquire mutex.");
}
