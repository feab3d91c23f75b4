/*
 * Checks day and microsecond counts, which both start at 0, against known dates and the current
 * time.
 */
#include "core/time/date_time.h"

#include <gtest/gtest.h>

TEST(DateTime, CountsDaysAndMicroseconds) {
    const auto date = [](std::uint16_t year, std::uint8_t month, std::uint8_t day) {
        return VoDateTime{.year = year, .month = month, .day = day};
    };
    // 2000 is a leap year, so 31 + 29 = 60 days precede March 1. 1900 isn't one.
    EXPECT_EQ(date(2000, 3, 1).DayOfYear(), 60u);
    EXPECT_EQ(date(1900, 3, 1).DayOfYear(), 59u);
    EXPECT_EQ(date(2004, 12, 31).DayOfYear(), 365u);
    EXPECT_EQ(date(1, 1, 1).ToMicroseconds(), 0);
    EXPECT_EQ(date(1, 1, 2).ToMicroseconds(), 86'400'000'000);
    const VoDateTime now = VoDateTime::Now();
    EXPECT_GT(now.ToMicroseconds(), date(2020, 1, 1).ToMicroseconds());
    EXPECT_LT(now.microseconds, 1'000'000u);
}
