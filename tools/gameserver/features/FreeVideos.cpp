/*
 * Counts a player's videos in two stored amounts, the end of the period and the number used in it;
 * a new period resets the count only when Use writes it.
 */
#include "features/FreeVideos.h"

#include <algorithm>

#include "features/Stock.h"

namespace gameserver {

FreeVideos::Period FreeVideos::PeriodOf(Call& call, const JsonValue& endOfPeriod) const {
    constexpr int64_t LONGEST_VIDEO = 600;  // it may outlast its period
    const int64_t known = ReadAmount(call.database, call.player, periodEnd), latest = call.Seconds() + seconds;
    const int64_t named = endOfPeriod.ToLong(latest);
    // An end that is too old is replaced, and one too far ahead is cut to a full period from now.
    const int64_t end = named > call.Seconds() - LONGEST_VIDEO ? std::min(named, latest) : latest;
    // A period that would begin before the known end is still the known one. With 100 seconds and
    // a known end of 1000, an end of 1050 begins at 950 and keeps the count; 1100 begins a new
    // one.
    if (end - seconds < known) return {known, ReadAmount(call.database, call.player, used)};
    return {end, 0};
}

bool FreeVideos::AreLeft(Call& call, int64_t count, const JsonValue& endOfPeriod) const {
    return PeriodOf(call, endOfPeriod).used + count <= most;
}

void FreeVideos::Use(Call& call, int64_t count, const JsonValue& endOfPeriod) const {
    const Period period = PeriodOf(call, endOfPeriod);
    SetAmount(call.database, call.player, periodEnd, period.end);
    SetAmount(call.database, call.player, used, period.used + count);
}

}  // namespace gameserver
