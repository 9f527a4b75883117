#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;

// A player on a leaderboard. Each player's own record is written by ClientModel::GenerateLeaderboardData.
struct LeaderboardData {
    int32_t id = -1;
    std::string name;
    int32_t xp = 0, age = 1, trophies = -1;
    TagEnum nation{};
    int32_t league = -1, division = -1, season = -1;  // -1 each: in none
    int32_t allianceId = -1, allianceCrest = -1;
    std::string allianceName;
    int32_t playerDataVersion = 1;  // of the client that wrote the city

    static std::optional<LeaderboardData> LoadObject(const JsonValue& record);  // none if a required field is missing
    // The best players first. A record that can't be read is left out.
    static std::vector<LeaderboardData> LoadObjects(const JsonValue& records);
};

}  // namespace game
