#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "liveops/events/EventRewardSource.h"
#include "liveops/offers/SaleItem.h"

namespace game {

// What the places on the boards of a live event earn: each bracket begins with a rank.
struct EventLeaderboardConfig {
    using Brackets = std::map<int32_t, std::vector<SaleItem>>;
    Brackets globalLeaderboardRewards, groupLeaderboardRewards;
    int32_t globalNumToDisplay = 0;
    int32_t groupSize = 0;  // below 1: there are no groups
    int32_t eventMinXP = 0;

    static EventLeaderboardConfig GetByServer(const JsonValue& record);
    static EventLeaderboardConfig GetByXml(const BXmlNode& node);

    bool IsGroupLeaderboardEnabled() const { return groupSize > 0; }
    const Brackets& GetBrackets(EventRewardSource board) const;  // none for what isn't a board
    // Returns the rewards of the bracket that contains the rank.
    static const std::vector<SaleItem>* FindRewards(const Brackets& brackets, int32_t rank);
    static SaleItem GetTopReward(EventRewardSource board);  // of the current event; an empty one without any
};

}  // namespace game
