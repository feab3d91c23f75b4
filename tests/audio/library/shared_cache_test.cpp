/*
 * Tests a cache that shares one object per key while somebody holds it, and the disposer below it,
 * which destroys released objects on a thread of its own. Because destruction happens later, tests
 * must call WaitUntilDestroyed before they count living objects. The last test stalls a simulated
 * disk to prove that a stuck loader holds up neither the disposer nor other objects; the test and
 * the loader's thread coordinate through the atomic flags of Disk.
 */
#include "audio/library/shared_cache.h"
#include "audio/samples/multisample.h"
#include "tests/audio/samples/multisample_file.h"

#include <gtest/gtest.h>

#include <atomic>
#include <barrier>
#include <thread>

namespace {

// The deleted copy constructor also rules out moving, so a factory has to return a temporary,
// which is built directly in its final place. That keeps the counts exact. The living count is not
// reset between tests, so a test that expects 0 relies on earlier ones having released their
// objects.
class Counted {
public:
    static inline std::atomic<int> made = 0;
    static inline std::atomic<int> living = 0;

    Counted() { ++made, ++living; }
    Counted(const Counted&) = delete;
    ~Counted() { --living; }
    int value = 1;
};

class SharedCache : public testing::Test {
protected:
    std::shared_ptr<Counted> Acquire(const VoString& key) {
        return cache_.Acquire(key, [] { return Counted(); });
    }

    VoDisposer disposer_;
    // Uses the disposer, so it must be declared after it and is destroyed first.
    VoSharedCache<Counted> cache_{disposer_};
};

struct Disk {
    std::atomic<bool> isBlocked = false;
    std::atomic<bool> isReaderWaiting = false;
    std::atomic<bool> isFileClosed = false;
    std::atomic<int> reads = 0;
};

/// A file on a simulated disk, which can stop responding. It responds again after 20 seconds, so that a
/// failed test doesn't wait forever.
class FileOnDisk final : public VoStream {
public:
    FileOnDisk(Disk& disk, std::unique_ptr<VoStream> content) : disk_(disk), content_(std::move(content)) {}
    ~FileOnDisk() override { disk_.isFileClosed = true; }

    std::size_t Read(std::span<std::byte> buffer) override {
        // Counted before the wait, so a blocked read is already included.
        ++disk_.reads;
        for (int i = 0; i < 20'000 && disk_.isBlocked; ++i) {
            disk_.isReaderWaiting = true;
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        disk_.isReaderWaiting = false;
        return content_->Read(buffer);
    }
    void Seek(std::int64_t offset, VoSeekOrigin origin) override { content_->Seek(offset, origin); }
    std::int64_t GetPosition() override { return content_->GetPosition(); }
    std::int64_t GetSize() override { return content_->GetSize(); }

private:
    Disk& disk_;
    const std::unique_ptr<VoStream> content_;
};

} // namespace

TEST_F(SharedCache, SharesObjectsWithTheSameKeyWhileInUse) {
    std::shared_ptr<Counted> kick = Acquire("Kick.wav");
    EXPECT_EQ(Acquire("Kick.wav"), kick);
    // Keys are case-sensitive.
    EXPECT_NE(Acquire("kick.wav"), kick);
    kick->value = 2;
    kick.reset();
    // Checks the value instead of the pointer, as a new object may get the address of the old one.
    EXPECT_EQ(Acquire("Kick.wav")->value, 1);
}

TEST_F(SharedCache, FailedLoadReturnsNullAndCanBeRepeated) {
    // The failure must not leave an entry behind that would block the key for the next call.
    const auto fail = []() -> Counted { throw std::bad_alloc(); };
    EXPECT_EQ(cache_.Acquire("a", fail), nullptr);
    EXPECT_NE(Acquire("a"), nullptr);
}

TEST_F(SharedCache, CreatesOneObjectPerKeyForAllThreads) {
    constexpr int kThreads = 8;
    constexpr int kRounds = 200;
    const VoString keys[] = {"a", "b", "c"};
    Counted::made = 0;
    std::barrier allHold(kThreads);
    std::vector<std::thread> threads;
    for (int thread = 0; thread < kThreads; ++thread)
        threads.emplace_back([&, thread] {
            for (int round = 0; round < kRounds; ++round) {
                std::shared_ptr<Counted> held[3];
                // Threads start at different keys, for example thread 1 with b, c, a, so that they
                // compete for the same key in changing order.
                for (int i = 0; i < 3; ++i)
                    held[i] = Acquire(keys[(thread + i) % 3]);
                // Nobody releases anything until all threads hold all keys, so one round can't
                // create a second object for a key. The second barrier makes sure that everything
                // is released before the next round starts.
                allHold.arrive_and_wait();
                for (std::shared_ptr<Counted>& object : held)
                    object.reset();
                allHold.arrive_and_wait();
            }
        });
    for (std::thread& thread : threads)
        thread.join();
    // Each of the 200 rounds has to create its three objects anew, 600 in all.
    EXPECT_EQ(Counted::made, 3 * kRounds);
    disposer_.WaitUntilDestroyed();
    EXPECT_EQ(Counted::living, 0);
}

TEST(Disposer, DestroysObjectsOnItsOwnThread) {
    struct Witness {
        std::thread::id* destroyer;
        ~Witness() { *destroyer = std::this_thread::get_id(); }
    };
    std::thread::id early;
    std::thread::id late;
    std::shared_ptr<Witness> held;
    {
        VoDisposer disposer;
        // Released while the disposer exists, so the disposer's thread destroys it. The end of the
        // block has to wait for that, or reading the thread's ID below would be a race.
        disposer.MakeShared<Witness>([&] { return Witness{&early}; }).reset();
        // Outlives the disposer, so the thread that releases it must destroy it.
        held = disposer.MakeShared<Witness>([&] { return Witness{&late}; });
    }
    EXPECT_NE(early, std::thread::id());
    EXPECT_NE(early, std::this_thread::get_id());
    held.reset();
    EXPECT_EQ(late, std::this_thread::get_id());
}

TEST(Disposer, DoesNotWaitForABlockedLoader) {
    const auto waitFor = [](const std::atomic<bool>& condition) {
        while (!condition)
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
    };
    constexpr int kTracks = 16;
    MultiSampleFile file(kTracks);
    file.AddSample(1, 5000);
    Disk disk;
    VoDisposer disposer;
    std::shared_ptr<VoMultiSample> multisample = disposer.MakeShared<VoMultiSample>([&] {
        return VoMultiSample(std::make_unique<FileOnDisk>(disk, file.Make()), VoMultiSample::kUnlimited);
    });
    // Blocked only now, because creating the multisample may have to read the file.
    disk.isBlocked = true;
    multisample->RequestLoad(0, 0);
    // Releasing the multisample earlier could catch the loader before it is stuck in a read.
    waitFor(disk.isReaderWaiting);
    multisample.reset();
    disposer.WaitUntilDestroyed();
    disposer.MakeShared<Counted>([] { return Counted(); }).reset();
    disposer.WaitUntilDestroyed();
    EXPECT_EQ(Counted::living, 0) << "the blocked loader must not delay the destruction of other objects";
    EXPECT_TRUE(disk.isReaderWaiting);
    // The stuck read has already been counted, so from here on only further reads are.
    disk.reads = 0;
    disk.isBlocked = false;
    // The loader's thread uses the local disk until it closes the file, so the test must not end
    // before that.
    waitFor(disk.isFileClosed);
    EXPECT_LT(disk.reads, kTracks) << "the loader must stop before the end of the record";
}
