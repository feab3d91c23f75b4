#pragma once

#include <cstdint>

/// A date and time in the local time zone.
struct VoDateTime {
    std::uint8_t hour = 0;
    std::uint8_t minute = 0;
    std::uint8_t second = 0;
    std::uint32_t microseconds = 0;
    std::uint16_t year = 1980;
    std::uint8_t month = 1;
    std::uint8_t day = 1;

    static VoDateTime Now();
    /// Returns the number of days since January 1, which is 0 for January 1.
    std::uint32_t DayOfYear() const;
    /// Returns the number of microseconds since the start of the year 1.
    std::int64_t ToMicroseconds() const;
};
