/*
 * Puts lines on stderr one at a time, and the lock that keeps them whole also guards the count for
 * the minute.
 */
#include "Log.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <mutex>

#include "Limits.h"
#include "engine/ControlCharacters.h"

namespace gameserver {

void Log(std::string line) noexcept {
    static std::mutex mutex;
    static std::chrono::steady_clock::time_point minuteEnd;
    static int lines = 0;
    std::lock_guard lock(mutex);
    if (const auto now = std::chrono::steady_clock::now(); now >= minuteEnd) {
        minuteEnd = now + std::chrono::minutes(1);
        lines = 0;
    }
    if (lines > Limits::LOG_LINES_A_MINUTE) return;
    line.resize(std::min(line.size(), Limits::LOG_LINE_BYTES));
    line = engine::ReplaceControlCharacters(std::move(line), '?');
    const bool isLast = lines++ == Limits::LOG_LINES_A_MINUTE;
    std::fprintf(stderr, "%s\n", isLast ? "Further lines of this minute are left out." : line.c_str());
}

}  // namespace gameserver
