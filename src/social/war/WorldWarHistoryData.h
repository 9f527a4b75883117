#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace game {

class JsonValue;

// A war that is over, as the list of an alliance's wars shows it. "Good" is the player's alliance, "bad" its opponent.
struct WorldWarHistoryData {
    static constexpr int32_t NO_GLORY = INT32_MAX;  // the server didn't say

    double TimeSinceBattle = 0;  // seconds
    std::string GoodAllianceTitle, BadAllianceTitle;
    int32_t GoodAllianceCrest = 0, BadAllianceCrest = 0;
    int32_t GoodAllianceStars = 0, BadAllianceStars = 0;
    int32_t GoodAllianceMemberCount = 0, BadAllianceMemberCount = 0;
    int32_t GoodGloryDelta = NO_GLORY, BadGloryDelta = NO_GLORY;
    int32_t GoodAllianceXP = -1, BadAllianceXP = -1;        // -1: the server didn't say
    int32_t GoodAllianceLevel = -1, BadAllianceLevel = -1;  // the same
    bool IsDraw = false;

    // Reads the server's list, the newest war first. Damaged entries are logged and left out.
    static std::vector<WorldWarHistoryData> GetManyFromServer(const JsonValue& list, int32_t ownAllianceId, double now);
};

}  // namespace game
