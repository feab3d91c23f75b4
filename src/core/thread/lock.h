#pragma once

#include "platform/recursive_mutex.h"

#include <condition_variable>
#include <cstdint>
#include <mutex>

/// The timeout for waiting without a limit. All other timeouts are in milliseconds.
inline constexpr std::uint32_t kVoWaitForever = 0xFFFFFFFF;

/// The interface of locks that the host and the library share.
class VoSynchronizer {
public:
    /// Returns 0 if the lock was acquired.
    virtual std::uint32_t Lock(std::uint32_t timeout = kVoWaitForever) = 0;
    virtual void Unlock() = 0;

protected:
    ~VoSynchronizer() = default;
};

/// The order in which a thread must acquire locks. A thread that holds a lock must not acquire a lock of a
/// lower rank. Debug builds check this by an assertion. Locks of the rank `kNone` aren't checked.
enum class VoLockRank : std::uint8_t { kNone, kGui, kEdit, kPlugin, kCache };

/// Functions that check the order of locks in debug builds. `VoLock` and `VoEmulatedSynchronizer` call them.
/// In release builds, the functions do nothing.
class VoLockOrder {
public:
#ifdef NDEBUG
    static void AssertOrder(VoLockRank) {}
    static void ChangeLockCount(VoLockRank, int) {}
#else
    /// Call this before you acquire a lock.
    static void AssertOrder(VoLockRank rank);
    /// Call this after you have acquired (`change` is 1) or released (-1) a lock.
    static void ChangeLockCount(VoLockRank rank, int change);
#endif
};

/// A re-entrant lock. `Lock` returns at once if the timeout is 0. All other timeouts count as unlimited.
///
/// While a thread with real-time priority, such as the audio thread, waits for the lock, the thread that
/// holds the lock gets the same priority. Locks of the rank `kEdit` don't change priorities, because they are
/// held during slow work, and Linux may end a program that computes for too long with real-time priority.
class VoLock final : public VoSynchronizer {
public:
    explicit VoLock(VoLockRank rank = VoLockRank::kNone) : mutex_(rank != VoLockRank::kEdit), rank_(rank) {}
    VoLock(const VoLock&) = delete;
    VoLock& operator=(const VoLock&) = delete;

    std::uint32_t Lock(std::uint32_t timeout = kVoWaitForever) override;
    void Unlock() override;

    // These names are lower-case, because `std::scoped_lock` and similar classes call them.
    void lock() { Lock(); }
    void unlock() { Unlock(); }

private:
    VoRecursiveMutex mutex_;
    [[maybe_unused]] VoLockRank rank_;
};

/// A signal that wakes a waiting thread. `Unlock` sets the signal. `Lock` waits for the signal and resets it.
/// If `Unlock` is called several times in a row, only one call of `Lock` returns.
class VoSemaphore final : public VoSynchronizer {
public:
    std::uint32_t Lock(std::uint32_t timeout = kVoWaitForever) override;
    void Unlock() override;

private:
    std::mutex mutex_;
    std::condition_variable condition_;
    bool isSignaled_ = false;
};

/// Holds a lock until the end of a scope. Throws "Could not acquire mutex." after the timeout.
class VoScopedLock {
public:
    explicit VoScopedLock(VoSynchronizer& lock, std::uint32_t timeout = kVoWaitForever)
        : VoScopedLock(&lock, timeout) {}
    /// If `lock` is null, the object does nothing.
    explicit VoScopedLock(VoSynchronizer* lock, std::uint32_t timeout = kVoWaitForever);
    ~VoScopedLock() {
        if (lock_)
            lock_->Unlock();
    }
    VoScopedLock(const VoScopedLock&) = delete;
    VoScopedLock& operator=(const VoScopedLock&) = delete;

private:
    VoSynchronizer* lock_;
};
