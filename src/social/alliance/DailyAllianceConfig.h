#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"

namespace game {

struct BXmlNode;

// The daily invitation for players who are in no alliance.
struct DailyAllianceConfig {
    int32_t reward = 0;  // crowns, for the first alliance that a player joins
    std::vector<LocID> messages;

    static DailyAllianceConfig MakeConfig(const BXmlNode& node);
    std::string RandomMessage() const;
    std::string BonusRewardDisplay() const { return '+' + std::to_string(reward); }
    std::string BonusRewardDescription() const;
};

}  // namespace game
