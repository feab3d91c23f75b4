#pragma once

#include <cstdint>

/// A local date and time.
struct VoDateTime {
    std::uint8_t hour = 0;
    std::uint8_t minute = 0;
    std::uint8_t second = 0;
    std::uint32_t microseconds = 0;
    std::uint16_t year = 1980;
    std::uint8_t month = 1;
    std::uint8_t day = 1;

    static VoDateTime Now();
    /// 0 on the first of January.
    std::uint32_t DayOfYear() const;
    /// Since the start of the year 1.
    std::int64_t ToMicroseconds() const;
};
