#pragma once

#include "core/event/event.h"

#include <atomic>
#include <functional>
#include <memory>
#include <thread>

class VoThread;

/// A worker thread has ended.
struct VoOnThreadNotifyParams {
    VoEventTarget* dispatcher = nullptr;
    VoThread* thread = nullptr;
};

/// A worker thread over a callable that looks at `IsStopRequested` now and then. Its end stops and joins the
/// thread, so declare it as the last member of the object that it works on.
///
/// The work must not leave behind `thread_local` objects with destructors: a thread that ends while the
/// library is being unloaded would wait for the loader for ever.
class VoThread {
public:
    enum class Priority { kIdle, kLowest, kLow, kNormal, kHigh, kHighest, kCritical, kCount };

    explicit VoThread(std::function<std::uint32_t(VoThread&)> work) : work_(std::move(work)) {}
    ~VoThread();
    VoThread(const VoThread&) = delete;
    VoThread& operator=(const VoThread&) = delete;

    /// Raises "Could not create system thread.". A second start does nothing.
    void Start();
    /// Starts a thread that nobody waits for: it ends itself after its run, before the library is unloaded.
    static void StartAlone(std::unique_ptr<VoThread> thread);
    void RequestStop() { stopRequested_ = true; }
    bool IsStopRequested() const { return stopRequested_; }
    /// True when the thread ended within the time-out in milliseconds.
    bool Wait(std::uint32_t timeout = kVoWaitForever);
    /// Before the start the priority is only remembered, and a refusal then is silent.
    void SetPriority(Priority priority);
    /// What the work returned; 0xFFFFFFFF after a failure.
    std::uint32_t GetResult() const { return result_; }

    /// What the thread does right after its work, also after one that failed.
    void OnRunFinished(std::function<void(VoThread&)> action) { onRunFinished_ = std::move(action); }
    /// Posts the finished event to `target` at the end of the run.
    void NotifyWhenFinished(VoEventTarget& target) { notifyTarget_ = &target; }
    VoEvent<VoOnThreadNotifyParams>& GetFinishedEvent() { return finished_; }

private:
    void Run() noexcept;

    std::function<std::uint32_t(VoThread&)> work_;
    std::function<void(VoThread&)> onRunFinished_;
    VoEvent<VoOnThreadNotifyParams> finished_;
    VoEventTarget* notifyTarget_ = nullptr;
    std::atomic<std::uint32_t> result_ = 0;
    std::atomic<bool> stopRequested_ = false;
    std::condition_variable ended_;
    std::mutex mutex_; ///< guards the next three
    bool hasEnded_ = false;
    Priority priority_ = Priority::kNormal;
    int systemThread_ = 0; ///< 0 unless the thread runs: the system gives the number to others afterwards
    std::thread thread_;
};
