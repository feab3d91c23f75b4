#pragma once

#include "core/thread/gui_lock.h"

#include <atomic>
#include <thread>

/// The GUI lock: one re-entrant mutex, whose holder may read and change alike.
class VoHostGuiLock final : public VoEmulatedSynchronizer {
public:
    VoSynchronizer& GetInner() override { return inner_; }
    void BeginWait(VoLockMode) override { ++waiting_; }
    bool TryTake(VoLockMode) override;
    void Taken(VoLockMode) override {}
    void EndWait(bool, VoLockMode) override { --waiting_; }
    bool GiveBack(VoLockMode) override;

    /// Gives up every level that this thread holds, and takes as many back at the end of the scope: for loops
    /// in which others work.
    class Pause {
    public:
        explicit Pause(VoHostGuiLock& lock);
        ~Pause();
        Pause(const Pause&) = delete;
        Pause& operator=(const Pause&) = delete;

    private:
        VoHostGuiLock& lock_;
        int levels_;
    };

private:
    VoLock inner_;
    std::thread::id holder_;
    int levels_ = 0;
    int waiting_ = 0;
};
