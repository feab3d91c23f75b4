/*
 * Runs one function on a system thread and tracks its state. `Start` and `StartDetached` create
 * the thread, and `Run` does the work, then the notifications, then marks the end. `mutex_` guards
 * what `Wait` and `SetPriority` share with the running thread.
 */
#include "core/thread/thread.h"

#include "core/table_row.h"
#include "platform/thread.h"

#include <chrono>
#include <system_error>

namespace {

constexpr std::uint32_t kFailed = 0xFFFFFFFF;

int GetNiceness(VoThread::Priority priority) {
    // The entries follow the order of the enum, so `kHigh` (4) gives -5. Lower values get more
    // processor time.
    constexpr int kNiceness[] = {19, 10, 5, 0, -5, -10, -20};
    return VoGetTableRow(kNiceness, priority);
}

} // namespace

VoThread::~VoThread() {
    RequestStop();
    if (thread_.joinable())
        thread_.join();
}

void VoThread::Start() {
    if (thread_.joinable())
        return;
    // A stop that was requested before the start is discarded here.
    stopRequested_ = false;
    try {
        thread_ = std::thread([this] { Run(); });
    } catch (const std::system_error&) {
        VoThrow(VoTranslate("Could not create system thread."));
    }
}

void VoThread::StartDetached(std::unique_ptr<VoThread> thread) {
    try {
        // The lambda owns the object, so the destructor runs on the new thread itself. `thread_`
        // is empty there, which avoids a join with itself.
        std::thread([self = std::move(thread)] { self->Run(); }).detach();
    } catch (const std::system_error&) {
        VoThrow(VoTranslate("Could not create system thread."));
    }
}

void VoThread::Run() noexcept {
    VoBlockProcessSignals();
    {
        const std::scoped_lock guard(mutex_);
        systemThread_ = VoGetSystemThreadID();
        if (priority_ != Priority::kNormal)
            VoSetSystemThreadNiceness(systemThread_, GetNiceness(priority_));
    }
    result_ = VoCatchAll("VoThreadProc", kFailed, [this] { return work_(*this); });
    if (onRunFinished_)
        VoCatchAll("VoThreadProc", false, [this] { return onRunFinished_(*this), true; });
    if (notifyTarget_)
        VoCatchAll("VoThreadProc", false, [this] { return finished_.Fire(*notifyTarget_, {nullptr, this}); });
    const std::scoped_lock guard(mutex_);
    // This is set after the callbacks, so that `Wait` returns only when they are done.
    hasFinished_ = true;
    systemThread_ = 0;
    finishedCondition_.notify_all();
}

bool VoThread::Wait(std::uint32_t timeout) {
    if (!thread_.joinable())
        VoThrow(VoTranslate("Could not wait for a thread."));
    std::unique_lock guard(mutex_);
    const auto hasFinished = [this] { return hasFinished_; };
    if (timeout != kVoWaitForever)
        return finishedCondition_.wait_for(guard, std::chrono::milliseconds(timeout), hasFinished);
    finishedCondition_.wait(guard, hasFinished);
    return true;
}

void VoThread::SetPriority(Priority priority) {
    const std::scoped_lock guard(mutex_);
    // Before the start, the value is only stored, and `Run` applies it later.
    priority_ = priority;
    if (systemThread_ != 0 && !VoSetSystemThreadNiceness(systemThread_, GetNiceness(priority)))
        VoThrow(VoTranslate("Could not set thread priority."));
}
