#pragma once

#include <cstdint>
#include <string_view>

#include "Service.h"

namespace gameserver {

// A player may use so many videos of one purpose in each period. The client begins a period when it first asks whether
// there is a video left, and the server hears of that only with the first use: the end that the client names tells one
// period from the next.
struct FreeVideos {
    std::string_view used, periodEnd;  // the player's amounts that count them
    int64_t most, seconds;

    // Whether so many are left in the period that ends then; missing: in one that begins now, or still runs.
    bool AreLeft(Call& call, int64_t count, const JsonValue& endOfPeriod) const;
    void Use(Call& call, int64_t count, const JsonValue& endOfPeriod) const;

  private:
    struct Period {
        int64_t end, used;
    };
    Period PeriodOf(Call& call, const JsonValue& endOfPeriod) const;
};

}  // namespace gameserver
