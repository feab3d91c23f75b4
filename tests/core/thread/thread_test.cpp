/*
 * Tests locks, a semaphore, the lock shared with a host, and threads, often by letting a second
 * thread compete with the test's own. Results come back through captured variables, which are read
 * after a join or a wait, or through atomics while both threads run. `Lock` returns 0 when it
 * succeeds and 1 after a timeout. `HasRealTimePriority` looks at the calling thread, so the thread
 * that holds the lock has to ask for itself.
 */
#include "core/thread/gui_lock.h"
#include "core/thread/thread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <csignal>
#include <fstream>
#include <string>
#include <thread>
#include <tuple>

namespace {

/// Returns whether the calling thread currently has a real-time priority.
bool HasRealTimePriority() {
    // Counted from 1. Splitting at white space finds this field only while the thread's name, the
    // second field, contains no space.
    constexpr int kPriorityField = 18;
    std::ifstream status("/proc/thread-self/stat");
    std::string field;
    for (int i = 0; i < kPriorityField; ++i)
        status >> field;
    // Linux reports the real-time priority 1 as -2, and threads without a real-time priority as 0
    // to 39, so the sign is enough.
    return field.starts_with('-');
}

TEST(Lock, IsReentrantAndDoesntWaitForTimeoutZero) {
    VoLock lock;
    const VoScopedLock outer(lock);
    const VoScopedLock inner(lock);
    std::uint32_t busy = 0;
    // This needs another thread, because the current one could simply enter its own lock again.
    // The join makes it valid to read `busy` afterwards.
    std::thread([&] { busy = lock.Lock(0); }).join();
    EXPECT_EQ(busy, 1u);
    const VoScopedLock none(nullptr, 0); // doesn't throw, because there is no lock
}

// Otherwise, other programs could interrupt the thread that holds the lock while the audio thread is waiting.
// The edit lock is held for longer, and Linux may end programs that use a real-time priority for so long.
TEST(Lock, OwnerGetsTheRealTimePriorityOfWaitingThreadsExceptForTheEditLock) {
    using namespace std::chrono_literals;
    // The first case ends as soon as the priority is raised, so its 10 s are only a limit. The
    // second case uses up its 100 ms, because it has to show that nothing happens.
    for (const auto& [rank, isRaisedExpected, maxWait] :
         {std::tuple{VoLockRank::kPlugin, true, 10'000ms}, {VoLockRank::kEdit, false, 100ms}}) {
        VoLock lock(rank);
        lock.Lock();
        std::atomic<bool> isRefused = false;
        std::thread audioThread([&] {
            const sched_param priority{.sched_priority = 1};
            isRefused = pthread_setschedparam(pthread_self(), SCHED_FIFO, &priority) != 0;
            const VoScopedLock wait(lock);
        });
        const auto end = std::chrono::steady_clock::now() + maxWait;
        bool isRaised = false;
        while (!isRaised && !isRefused && std::chrono::steady_clock::now() < end)
            isRaised = HasRealTimePriority();
        // This must precede the join, because the audio thread ends only after it got the lock.
        lock.Unlock();
        audioThread.join();
        // Skipping returns from the test. It has to follow the join, because destroying a joinable
        // `std::thread` ends the program.
        if (isRefused)
            GTEST_SKIP() << "Only some users may set real-time priorities.";
        EXPECT_EQ(isRaised, isRaisedExpected);
    }
}

// A new semaphore has no signal. Two calls of `Unlock` leave just one, so the first wait after
// them succeeds and the second times out.
TEST(Lock, SemaphoreHoldsOneSignal) {
    VoSemaphore signal;
    EXPECT_EQ(signal.Lock(0), 1u);
    signal.Unlock();
    signal.Unlock();
    EXPECT_EQ(signal.Lock(5), 0u);
    EXPECT_EQ(signal.Lock(5), 1u);
    EXPECT_THROW(VoScopedLock(signal, 0), VoException);
}

TEST(GuiLock, CallsTheHostInTheExpectedOrder) {
    struct Host final : VoEmulatedSynchronizer {
        VoSynchronizer& GetInternalLock() override { return inner; }
        void BeginWait(VoLockMode) override { log += "begin "; }
        bool TryAcquire(VoLockMode) override {
            log += "try ";
            // With one failure to go, the counter becomes 0, which refuses, and then -1, which
            // succeeds. This gives two tries.
            return --remainingFailures < 0;
        }
        void ConfirmAcquired(VoLockMode) override { log += "taken "; }
        void EndWait(bool success, VoLockMode) override { log += success ? "won " : "lost "; }
        bool ReleaseOneLevel(VoLockMode) override {
            log += "back";
            return true;
        }
        VoLock inner;
        std::string log;
        int remainingFailures = 0;
    };
    Host patient;
    patient.remainingFailures = 1;
    { const VoScopedEmulatedLock lock(&patient, VoLockMode::kExclusive); }
    EXPECT_EQ(patient.log, "begin try try taken won back");
    Host hasty;
    hasty.remainingFailures = 100;
    // A timeout of 0 still allows one try, and a failed wait is ended without confirming or
    // releasing anything.
    EXPECT_EQ(hasty.Acquire(VoLockMode::kShared, 0), 1u);
    EXPECT_EQ(hasty.log, "begin try lost ");
}

// Otherwise a thread of the library could receive a signal for which the host is waiting with `sigwait`.
TEST(Thread, LeavesSignalsToTheHost) {
    VoThread thread([](VoThread&) {
        sigset_t blocked;
        // With a null pointer for the new set, this only reads the mask.
        pthread_sigmask(SIG_BLOCK, nullptr, &blocked);
        return static_cast<std::uint32_t>(sigismember(&blocked, SIGTERM));
    });
    thread.Start();
    thread.Wait();
    EXPECT_EQ(thread.GetResult(), 1u);
}

TEST(Thread, DestructorStopsAndJoins) {
    for (int i = 0; i < 50; ++i) {
        // This needs no atomic, because the destructor joins the thread between the write and the
        // read.
        bool ended = false;
        {
            VoThread thread([&](VoThread& self) {
                while (!self.IsStopRequested())
                    std::this_thread::yield();
                ended = true;
                return 0u;
            });
            thread.Start();
        }
        EXPECT_TRUE(ended);
    }
}

TEST(Thread, NotifiesAlsoAfterAnException) {
    struct Target : VoEventTarget {
        void OnFinished(VoOnThreadNotifyParams& params) { result = params.thread->GetResult(); }
        std::uint32_t result = 0;
    } target;
    VoThread thread([](VoThread&) -> std::uint32_t { throw 5; });
    EXPECT_THROW(thread.Wait(), VoException);
    thread.GetFinishedEvent().AddMemberHandler<&Target::OnFinished>(target);
    thread.NotifyWhenFinished(target);
    thread.SetPriority(VoThread::Priority::kLowest);
    thread.Start();
    EXPECT_TRUE(thread.Wait());
    // The system may already have given the number of the finished thread to another thread. `SetPriority`
    // must not change the priority of that thread.
    thread.SetPriority(VoThread::Priority::kLow);
    EXPECT_TRUE(target.DeliverNextEvent());
    EXPECT_EQ(target.result, 0xFFFFFFFF);
}

TEST(Thread, DetachedThreadDeletesItself) {
    VoSemaphore ended;
    const auto object = std::make_shared<int>();
    auto thread = std::make_unique<VoThread>([object](VoThread&) -> std::uint32_t { throw 5; });
    thread->OnRunFinished([&](VoThread& self) {
        EXPECT_EQ(self.GetResult(), 0xFFFFFFFF);
        ended.Unlock();
    });
    VoThread::StartDetached(std::move(thread));
    EXPECT_EQ(ended.Lock(), 0u);
    // The thread's function holds a copy of `object`. The count returns to 1 only when that
    // function is destroyed, which may be after the callback has signaled.
    while (object.use_count() != 1)
        std::this_thread::yield();
}

} // namespace
