#include "core/thread/gui_lock.h"
#include "core/thread/thread.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

namespace {

TEST(Lock, TriesOnceForZeroAndIsReentrant) {
    VoLock lock;
    const VoScopedLock outer(lock);
    const VoScopedLock inner(lock);
    std::uint32_t busy = 0;
    std::thread([&] { busy = lock.Lock(0); }).join();
    EXPECT_EQ(busy, 1u);
    const VoScopedLock none(nullptr, 0); // holds nothing, and doesn't fail
}

TEST(Lock, SemaphoreHoldsOneSignal) {
    VoSemaphore signal;
    EXPECT_EQ(signal.Lock(0), 1u);
    signal.Unlock();
    signal.Unlock();
    EXPECT_EQ(signal.Lock(5), 0u);
    EXPECT_EQ(signal.Lock(5), 1u);
    EXPECT_THROW(VoScopedLock(signal, 0), VoException);
}

TEST(GuiLock, CallsTheHostInItsOrder) {
    struct Host final : VoEmulatedSynchronizer {
        VoSynchronizer& GetInner() override { return inner; }
        void BeginWait(VoLockMode) override { log += "begin "; }
        bool TryTake(VoLockMode) override {
            log += "try ";
            return --busyFor < 0;
        }
        void Taken(VoLockMode) override { log += "taken "; }
        void EndWait(bool success, VoLockMode) override { log += success ? "won " : "lost "; }
        bool GiveBack(VoLockMode) override {
            log += "back";
            return true;
        }
        VoLock inner;
        std::string log;
        int busyFor = 0;
    };
    Host patient;
    patient.busyFor = 1;
    { const VoScopedEmulatedLock lock(&patient, VoLockMode::kExclusive); }
    EXPECT_EQ(patient.log, "begin try try taken won back");
    Host hasty;
    hasty.busyFor = 100;
    EXPECT_EQ(hasty.Acquire(VoLockMode::kShared, 0), 1u);
    EXPECT_EQ(hasty.log, "begin try lost ");
}

TEST(Thread, IsStoppedAndJoinedByItsEnd) {
    for (int i = 0; i < 50; ++i) {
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

TEST(Thread, ReportsItsEndAfterAnyFailure) {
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
    thread.SetPriority(VoThread::Priority::kLow); // the system's thread is gone, or somebody else's
    EXPECT_TRUE(target.DeliverNext());
    EXPECT_EQ(target.result, 0xFFFFFFFF);
}

TEST(Thread, EndsItselfWhenNobodyWaitsForIt) {
    VoSemaphore ended;
    const auto object = std::make_shared<int>();
    auto thread = std::make_unique<VoThread>([object](VoThread&) -> std::uint32_t { throw 5; });
    thread->OnRunFinished([&](VoThread& self) {
        EXPECT_EQ(self.GetResult(), 0xFFFFFFFF);
        ended.Unlock();
    });
    VoThread::StartAlone(std::move(thread));
    EXPECT_EQ(ended.Lock(), 0u);
    while (object.use_count() != 1)
        std::this_thread::yield();
}

} // namespace
