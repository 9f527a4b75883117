/*
 * Gives the game its time from one of two sources. Normally the device's clock is shifted by the
 * difference to the server's clock that was noted at login. While a battle start time is set,
 * getTime counts fixed steps from it instead, so neither the device's clock nor the warp affects
 * it.
 */
#include <mutex>

#include "app/Main.h"
#include "app/MainContext.h"
#include "core/UtilPlatform.h"
#include "engine/Clock.h"
#include "engine/Math.h"

namespace game {
namespace {

// The server's time at the last login, and the device's time of that moment. Read on any thread.
struct ServerClock {
    std::mutex TimeLock;
    int64_t serverTimeAtLogin = -1;
    double localTimeAtLogin = 0;
    double timeOffset = 0;  // a developer's warp, in seconds
};
ServerClock s_serverClock;

constexpr DateTime EPOCH_START{};

}  // namespace

double Main::GetLocalTimeMiliseconds() {
    return static_cast<double>(engine::Clock::UtcMilliseconds());
}

double Main::GetLocalTime() {
    return GetLocalTimeMiliseconds() / 1000;
}

int64_t Main::serverTimeAtLogin() {
    std::lock_guard lock(s_serverClock.TimeLock);
    return s_serverClock.serverTimeAtLogin;
}

void Main::serverTimeAtLogin(int64_t milliseconds) {
    // Both values change under one lock, so a reader can't pair a new server time with an old
    // device time.
    std::lock_guard lock(s_serverClock.TimeLock);
    s_serverClock.serverTimeAtLogin = milliseconds;
    s_serverClock.localTimeAtLogin = GetLocalTimeMiliseconds();
}

double Main::GetUnwarpedTimeMilliseconds() {
    // The mutex isn't recursive: calling serverTimeAtLogin() while holding it would deadlock, so
    // the fields are read directly.
    std::lock_guard lock(s_serverClock.TimeLock);
    const double local = GetLocalTimeMiliseconds();
    if (s_serverClock.serverTimeAtLogin == -1) return local;
    // With 1,000,000 from the server when the device showed 900,000, a device time of 905,000
    // gives 1,005,000.
    return local - s_serverClock.localTimeAtLogin + static_cast<double>(s_serverClock.serverTimeAtLogin);
}

double Main::getUnwarpedTime() {
    return GetUnwarpedTimeMilliseconds() / 1000;
}

double Main::getTime() {
    const MainContext& main = Context();
    // A start of 1000 and 10 steps give 1001.3.
    if (main.originalBattleStartTime != 0)
        return main.originalBattleStartTime + main.fixedUpdateCount * (FIXED_UPDATE_TIME_MS / 1000.0);
    return getUnwarpedTime() + (Util::HasDeveloperTools() ? s_serverClock.timeOffset : 0);
}

void Main::CreateTimeSinceReplayAndBattleStartTime(double time) {
    Context().originalBattleStartTime = time;
}

double Main::GetTimeOffset() {
    return s_serverClock.timeOffset;
}

void Main::SetTimeOffset(double seconds) {
    s_serverClock.timeOffset = seconds;
}

DateTime Main::GetUnwarpedDateTime() {
    return EPOCH_START + std::chrono::milliseconds(engine::RoundHalfEven<int64_t>(GetUnwarpedTimeMilliseconds()));
}

double Main::ConvertToUnixEpochMilliSeconds(const DateTime& date) {
    const auto ticks = static_cast<double>((date - EPOCH_START).count());
    return static_cast<double>(engine::RoundHalfEven<int64_t>(ticks / 10'000)) / 1000;
}

int64_t Main::ConvertToUnixEpochSeconds(const DateTime& date) {
    // The milliseconds are rounded first, so 1.9996 seconds become 2.0 and give 2, not 1.
    return engine::RoundTowardZero<int64_t>(ConvertToUnixEpochMilliSeconds(date));
}

}  // namespace game
