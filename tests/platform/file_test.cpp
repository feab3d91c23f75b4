#include "platform/file.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>
#include <unistd.h>
#include <vector>

// What reads a pipe may have been busy until the end.
TEST(SystemFile, ReadsWhatAPipesSenderStillHadWhenItIsOver) {
    struct {
        std::size_t piece;
        std::chrono::milliseconds pause;
        std::size_t all;   ///< 0 for a sender without an end
        std::int64_t pace; ///< of a recorder, in a second
    } const cases[] = {
        {1 << 20, std::chrono::milliseconds(0), 1 << 20, 0}, // more than fits
        {1 << 20, std::chrono::milliseconds(0), 0, 0},
        {1 << 20, std::chrono::milliseconds(0), 0, 1 << 18},
        {100, std::chrono::milliseconds(2), 0, 0},
        {100, std::chrono::milliseconds(2), 0, 50'000},        // a recorder that goes on
        {1000, std::chrono::milliseconds(2), 500'000, 55'000}, // nine seconds that were collected
    };
    for (const auto& [piece, pause, all, pace] : cases) {
        SCOPED_TRACE(testing::Message() << piece << " " << all << " " << pace);
        int ends[2];
        ASSERT_EQ(::pipe(ends), 0);
        VoSystemFile pipe(ends[0]), sender(ends[1]);
        pipe.EndWhen([] { return true; });
        pipe.SetPace(pace);
        std::atomic<bool> isRead = false;
        std::thread sending([&, piece = piece, pause = pause, all = all] {
            const std::vector<std::byte> bytes(piece);
            for (std::size_t sent = 0; (all == 0 || sent < all) && !isRead; sent += piece) {
                sender.Write(bytes);
                std::this_thread::sleep_for(pause);
            }
            sender.Close();
        });
        std::vector<std::byte> buffer(1 << 16);
        std::size_t count = buffer.size(), got = 0;
        while (count == buffer.size() && got < std::size_t{1} << 30 && pipe.Read(buffer, count))
            got += count;
        isRead = true;
        EXPECT_LT(got, std::size_t{1} << 30);
        if (all > 0) {
            EXPECT_EQ(got, all);
        }
        while (::read(pipe.GetDescriptor(), buffer.data(), buffer.size()) > 0)
            continue; // lets it end
        sending.join();
    }
}

// The time that a sender gets for its last bytes begins when it is over, however long nothing came before.
TEST(SystemFile, ReadsWhatFollowsALongSilence) {
    int ends[2];
    ASSERT_EQ(::pipe(ends), 0);
    VoSystemFile pipe(ends[0]), sender(ends[1]);
    static const VoSystemFile* watched;
    watched = &pipe;
    static bool isOver; // from the first bytes on
    isOver = false;
    pipe.EndWhen([] { return isOver = isOver || watched->CountWaiting() > 0; });
    std::vector<std::byte> bytes(1 << 20), read(bytes.size());
    std::thread sending([&] {
        std::this_thread::sleep_for(std::chrono::milliseconds(600));
        sender.Write(bytes);
        sender.Close();
    });
    std::size_t count = 0;
    EXPECT_TRUE(pipe.Read(read, count));
    EXPECT_EQ(count, bytes.size());
    while (::read(pipe.GetDescriptor(), read.data(), read.size()) > 0)
        continue; // lets it end
    sending.join();
}
