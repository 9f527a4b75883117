#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;

// A player on a board of the live event.
struct EventLeaderboardData {
    int32_t userId = 0, eventXP = 0, rank = 0;
    std::string name;  // plain text
    int32_t age = 0;
    TagEnum nation{};

    // A leaderboard from the server. If the home player isn't in the list, they are appended to it.
    struct Board {
        std::vector<EventLeaderboardData> rows;
        int32_t rank = -1;     // the home player's rank
        int32_t position = 0;  // the home player's index in `rows`
    };
    static Board GetLeaderboardData(const JsonValue& records);
    static EventLeaderboardData GetByServer(const JsonValue& record);
    static EventLeaderboardData OfPlayer(int32_t rank);  // the home player
};

}  // namespace game
