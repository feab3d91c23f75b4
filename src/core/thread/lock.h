#pragma once

#include <condition_variable>
#include <cstdint>
#include <mutex>

/// Waits without limit where a lock takes a time-out in milliseconds.
inline constexpr std::uint32_t kVoWaitForever = 0xFFFFFFFF;

/// The lock interface that the host and the library share.
class VoSynchronizer {
public:
    /// 0 when the lock was taken.
    virtual std::uint32_t Lock(std::uint32_t timeout = kVoWaitForever) = 0;
    virtual void Unlock() = 0;

protected:
    ~VoSynchronizer() = default;
};

/// Where a lock stands in the one order in which locks are taken: never one of a lower rank while one of a
/// higher rank is held. Debug builds assert it.
enum class VoLockRank : std::uint8_t { kNone, kGui, kEdit, kPlugin, kCache };

/// What a thread holds, for the assertion. `VoLock` keeps account of itself. Nothing in release builds.
class VoLockOrder {
public:
#ifdef NDEBUG
    static void Check(VoLockRank) {}
    static void Count(VoLockRank, int) {}
#else
    /// Before a lock is taken.
    static void Check(VoLockRank rank);
    /// 1 when one was taken, -1 when it was given back.
    static void Count(VoLockRank rank, int change);
#endif
};

/// Re-entrant lock for short sections. A time-out of 0 tries once; any other waits without limit.
class VoLock final : public VoSynchronizer {
public:
    explicit VoLock(VoLockRank rank = VoLockRank::kNone) : rank_(rank) {}
    VoLock(const VoLock&) = delete;
    VoLock& operator=(const VoLock&) = delete;

    std::uint32_t Lock(std::uint32_t timeout = kVoWaitForever) override;
    void Unlock() override;

    // For the guards of the standard library.
    void lock() { Lock(); }
    void unlock() { Unlock(); }

private:
    std::recursive_mutex mutex_;
    [[maybe_unused]] VoLockRank rank_;
};

/// Wakes a waiting thread: `Unlock` sets the signal, `Lock` waits for it and takes it. It holds one at most.
class VoSemaphore final : public VoSynchronizer {
public:
    std::uint32_t Lock(std::uint32_t timeout = kVoWaitForever) override;
    void Unlock() override;

private:
    std::mutex mutex_;
    std::condition_variable signalled_;
    bool signal_ = false;
};

/// Holds a lock for a scope. Raises "Could not acquire mutex." when the lock can't be taken in time.
class VoScopedLock {
public:
    explicit VoScopedLock(VoSynchronizer& lock, std::uint32_t timeout = kVoWaitForever)
        : VoScopedLock(&lock, timeout) {}
    /// Null holds nothing.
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
