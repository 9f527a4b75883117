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

    // A board as the server lists it. Its own player comes last if the list lacks them.
    struct Board {
        std::vector<EventLeaderboardData> rows;
        int32_t rank = -1;     // the player's
        int32_t position = 0;  // and their row
    };
    static Board GetLeaderboardData(const JsonValue& records);
    static EventLeaderboardData GetByServer(const JsonValue& record);
    static EventLeaderboardData OfPlayer(int32_t rank);  // the home player
};

}  // namespace game
