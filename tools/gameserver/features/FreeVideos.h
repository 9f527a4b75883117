#pragma once

#include <cstdint>
#include <string_view>

#include "Service.h"

namespace gameserver {

// Limits how many videos of one purpose a player may use in each period. The client begins a period when it first
// checks whether a video is left, and the server learns of that only with the first use. So the client sends the
// period's end, which tells one period from the next.
struct FreeVideos {
    std::string_view used, periodEnd;  // the player's amounts that count them
    int64_t most, seconds;

    // Whether `count` videos are left in the period with this end. Without an end it is the running period, or one that
    // begins now.
    bool AreLeft(Call& call, int64_t count, const JsonValue& endOfPeriod) const;
    void Use(Call& call, int64_t count, const JsonValue& endOfPeriod) const;

  private:
    struct Period {
        int64_t end, used;
    };
    Period PeriodOf(Call& call, const JsonValue& endOfPeriod) const;
};

}  // namespace gameserver
