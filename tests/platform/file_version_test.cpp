/*
 * Checks from which moment a file's change time can be relied on to reveal the next change, with a
 * table of change times and current times.
 */
#include "platform/file_system.h"

#include <gtest/gtest.h>

TEST(FileVersion, IsSettledWhenTheNextChangeGetsAnotherTime) {
    using std::chrono::milliseconds;
    // An even number of whole seconds, so a clock with two-second steps could have produced it.
    // The 4 ms added below rule out such a clock, and a much shorter wait is enough.
    constexpr milliseconds kNoon(1'800'000'000'000);
    const struct {
        milliseconds changed, now;
        bool isSettled;
        const char* why;
    } cases[] = {
        {kNoon, kNoon + milliseconds(1999), false, "FAT counts every other second"},
        {kNoon, kNoon + milliseconds(2000), true, "and this one is over"},
        {kNoon + milliseconds(4), kNoon + milliseconds(14), false, "the clock ticks every 10 ms"},
        {kNoon + milliseconds(4), kNoon + milliseconds(104), true, "and has done so"},
        {kNoon + std::chrono::hours(1), kNoon, true, "a drive with a clock of its own"},
    };
    for (const auto& [changed, now, isSettled, why] : cases) {
        const VoFileVersion version{{}, 0, std::chrono::nanoseconds(changed).count()};
        EXPECT_EQ(version.IsSettled(std::chrono::system_clock::time_point(now)), isSettled) << why;
    }
}
