#include "core/thread/lock.h"

#include "core/error/exception.h"

#include <cassert>
#include <chrono>

#ifndef NDEBUG
namespace {

// The number of locks of each rank that this thread holds. Don't use a type with a destructor here, because
// the library couldn't be unloaded then.
thread_local int heldLockCounts[5] = {};

} // namespace

void VoLockOrder::AssertOrder(VoLockRank rank) {
    // A thread that already holds the GUI lock doesn't wait for it. So the order doesn't matter in this case.
    if (rank == VoLockRank::kNone || (rank == VoLockRank::kGui && heldLockCounts[static_cast<int>(rank)] > 0))
        return;
    for (int higher = static_cast<int>(rank) + 1; higher < 5; ++higher)
        assert(heldLockCounts[higher] == 0 && "locks are taken in the order of their ranks");
}

void VoLockOrder::ChangeLockCount(VoLockRank rank, int change) {
    heldLockCounts[static_cast<int>(rank)] += change;
}
#endif

std::uint32_t VoLock::Lock(std::uint32_t timeout) {
    VoLockOrder::AssertOrder(rank_);
    if (timeout != 0)
        mutex_.Lock();
    else if (!mutex_.TryLock())
        return 1;
    VoLockOrder::ChangeLockCount(rank_, 1);
    return 0;
}

void VoLock::Unlock() {
    VoLockOrder::ChangeLockCount(rank_, -1);
    mutex_.Unlock();
}

std::uint32_t VoSemaphore::Lock(std::uint32_t timeout) {
    std::unique_lock guard(mutex_);
    const auto isSignaled = [this] { return isSignaled_; };
    if (timeout == kVoWaitForever)
        condition_.wait(guard, isSignaled);
    else if (!condition_.wait_for(guard, std::chrono::milliseconds(timeout), isSignaled))
        return 1;
    isSignaled_ = false;
    return 0;
}

void VoSemaphore::Unlock() {
    {
        const std::scoped_lock guard(mutex_);
        isSignaled_ = true;
    }
    condition_.notify_one();
}

VoScopedLock::VoScopedLock(VoSynchronizer* lock, std::uint32_t timeout) : lock_(lock) {
    if (lock_ && lock_->Lock(timeout) != 0)
        VoThrow("Could not acquire mutex.");
}
