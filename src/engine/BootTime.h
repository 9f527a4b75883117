#pragma once

#include <cstdint>
#include <ctime>

namespace engine {

// Since the machine was started, with the time for which it has slept. Changes of its date and time don't count.
inline int64_t MillisecondsSinceBoot() {
    timespec time{};
    ::clock_gettime(CLOCK_BOOTTIME, &time);
    return int64_t{time.tv_sec} * 1000 + time.tv_nsec / 1'000'000;
}

}  // namespace engine
