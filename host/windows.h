#pragma once

#include "core/module/host_interface.h"
#include "core/thread/thread.h"

#include <map>

/// A lock that several readers or one writer hold, each as often as it likes.
class VoHostGuiLock final : public VoEmulatedSynchronizer {
public:
    VoSynchronizer& GetInner() override { return inner_; }
    void BeginWait(VoLockMode) override { ++waiting_; }
    bool TryTake(VoLockMode mode) override;
    void Taken(VoLockMode) override {}
    void EndWait(bool, VoLockMode) override { --waiting_; }
    bool GiveBack(VoLockMode mode) override;

private:
    VoLock inner_;
    std::map<std::thread::id, int> readers_;
    std::thread::id writer_;
    int writes_ = 0;
    int waiting_ = 0;
};

/// A window system without windows: delivers events on a user-interface thread of its own.
class VoHostWindows final : public VoWindowsConfiguration {
public:
    VoHostWindows();
    ~VoHostWindows() override;

    VoEmulatedSynchronizer& GetGuiLock() override { return guiLock_; }
    void WakeUp() override { wake_.Unlock(); }

private:
    VoHostGuiLock guiLock_;
    VoSemaphore wake_;
    VoThread thread_{[this](VoThread& thread) { return Deliver(thread); }};

    std::uint32_t Deliver(VoThread& thread);
};
