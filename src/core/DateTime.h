#pragma once

#include <algorithm>
#include <chrono>
#include <cstdint>

namespace game {

// A calendar moment in steps of 100 ns from year 1 on. Moments of the server are UTC; those of the configuration have
// no time zone of their own.
using DateTime = std::chrono::sys_time<std::chrono::duration<int64_t, std::ratio<1, 10'000'000>>>;

inline constexpr DateTime MIN_DATE_TIME = std::chrono::sys_days(std::chrono::year(1) / 1 / 1);  // stands for no date

// Moments from outside may lie beyond the calendar. They are clamped to half of the type's range, so that the
// difference between any two fits into it, too.
constexpr DateTime FromEpochMilliseconds(int64_t milliseconds) {
    constexpr int64_t TICKS = 10'000, MOST = INT64_MAX / TICKS / 2;
    return DateTime(DateTime::duration(std::clamp(milliseconds, -MOST, MOST) * TICKS));
}

}  // namespace game
