#pragma once

#include <cstdint>

#include "config/bxml/BXmlNode.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"

namespace game {

// One level of a table of costs. Skills name their table, which several of them may share.
struct MasterySkillCostConfig {
    int32_t id = 0;  // of the table
    int32_t costAmount = 0, xpReward = 0, timeInSecs = 0;
    TagEnum costType{};  // GOLD, FOOD or OIL

    using Tables = SmallerDictionary<int32_t, GameConfig::List<MasterySkillCostConfig>>;
    static Tables GetManyManyByXml(const BXmlNodeIterator& tiers);
    static int32_t GetUpgradeXP(int32_t skillID, int32_t level);  // 0 for one that there isn't
};

// One level of a table of bonuses.
struct MasterySkillGrowthConfig {
    int32_t id = 0;     // of the table
    int32_t bonus = 0;  // in all at that level: percent, or a flat amount

    using Tables = SmallerDictionary<int32_t, GameConfig::List<MasterySkillGrowthConfig>>;
    static Tables GetManyManyByXml(const BXmlNodeIterator& tiers);
};

}  // namespace game
