#pragma once

#include "core/event/event.h"

#include <atomic>
#include <functional>
#include <memory>
#include <thread>

class VoThread;

/// The parameters of the event `VoThread::GetFinishedEvent`.
struct VoOnThreadNotifyParams {
    VoEventTarget* dispatcher = nullptr;
    VoThread* thread = nullptr;
};

/// A thread that runs one function. The function should check `IsStopRequested` regularly, because the
/// destructor requests the stop and waits for the thread. If the function uses the object that contains the
/// `VoThread`, make the `VoThread` the last member of that object, so that it is destroyed first.
///
/// The function must not create `thread_local` objects with destructors, because a thread that ends while the
/// library is unloaded would wait forever.
class VoThread {
public:
    enum class Priority { kIdle, kLowest, kLow, kNormal, kHigh, kHighest, kCritical, kCount };

    explicit VoThread(std::function<std::uint32_t(VoThread&)> work) : work_(std::move(work)) {}
    ~VoThread();
    VoThread(const VoThread&) = delete;
    VoThread& operator=(const VoThread&) = delete;

    /// Starts the thread, unless it was started before. Throws "Could not create system thread." on failure.
    void Start();
    /// Starts a thread that deletes its `VoThread` object when it has finished. The thread must finish before
    /// the library is unloaded.
    static void StartDetached(std::unique_ptr<VoThread> thread);
    void RequestStop() { stopRequested_ = true; }
    bool IsStopRequested() const { return stopRequested_; }
    /// Waits until the thread has finished. Returns false after the timeout, which is in milliseconds.
    bool Wait(std::uint32_t timeout = kVoWaitForever);
    /// Sets the priority. Throws if the thread is running and the system refuses the priority.
    void SetPriority(Priority priority);
    /// Returns the result of the thread's function, or 0xFFFFFFFF if the function has thrown an exception.
    std::uint32_t GetResult() const { return result_; }

    /// Sets a function that the thread calls at its end, even if its main function has thrown an exception.
    void OnRunFinished(std::function<void(VoThread&)> action) { onRunFinished_ = std::move(action); }
    /// Posts the event `GetFinishedEvent` to `target` when the thread has finished.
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
    std::condition_variable finishedCondition_;
    std::mutex mutex_; ///< protects the next three members
    bool hasFinished_ = false;
    Priority priority_ = Priority::kNormal;
    /// The kernel's ID of the running thread. It is set to 0 when the thread ends, because the system may
    /// then give the same ID to another thread.
    int systemThread_ = 0;
    std::thread thread_;
};
