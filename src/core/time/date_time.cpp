/*
 * Reads the local clock and turns dates into counts of days and microseconds. Both counts take the
 * days up to the first of the month from the Gregorian calendar and then add the day, without any
 * conversion between time zones.
 */
#include "core/time/date_time.h"

#include <algorithm>
#include <chrono>
#include <ctime>

namespace {

/// Returns the number of days from January 1 of `fromYear` to the first day of a month in `toYear`.
std::int64_t GetDaysBetween(int fromYear, int toYear, unsigned toMonth) {
    using namespace std::chrono;
    const sys_days from = year(fromYear) / January / 1;
    // The clamp keeps the date valid: month 0 counts as January and 13 as December.
    const sys_days to = year(toYear) / month(std::clamp(toMonth, 1u, 12u)) / 1;
    return (to - from).count();
}

} // namespace

VoDateTime VoDateTime::Now() {
    const auto now = std::chrono::system_clock::now();
    const std::time_t seconds = std::chrono::system_clock::to_time_t(now);
    const auto fraction = now - std::chrono::floor<std::chrono::seconds>(now);
    std::tm local{};
    ::localtime_r(&seconds, &local);
    return {
        static_cast<std::uint8_t>(local.tm_hour),
        static_cast<std::uint8_t>(local.tm_min),
        static_cast<std::uint8_t>(local.tm_sec),
        static_cast<std::uint32_t>(std::chrono::duration_cast<std::chrono::microseconds>(fraction).count()),
        static_cast<std::uint16_t>(local.tm_year + 1900),
        static_cast<std::uint8_t>(local.tm_mon + 1),
        static_cast<std::uint8_t>(local.tm_mday)};
}

std::uint32_t VoDateTime::DayOfYear() const {
    // March 1, 2024 gives 60 + 1 - 1 = 60.
    return static_cast<std::uint32_t>(GetDaysBetween(year, year, month) + day - 1);
}

std::int64_t VoDateTime::ToMicroseconds() const {
    // January 2 of the year 1 at 01:00 gives 1 day, so 25 hours or 90,000,000,000 microseconds.
    const std::int64_t days = GetDaysBetween(1, year, month) + day - 1;
    return (((days * 24 + hour) * 60 + minute) * 60 + second) * 1'000'000 + microseconds;
}
