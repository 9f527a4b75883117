#pragma once

#include <memory>
#include <vector>

#include "battle/tactics/SpellBucket.h"
#include "engine/Pending.h"
#include "server/PlayerID.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class AttackHistoryData;
class SpyData;

// One who takes part in a war between alliances.
struct WorldWarDotData {
    PlayerID player, bestAttackPlayer;
    int32_t age = 0, bestAttackDamage = 0;
    std::shared_ptr<AttackHistoryData> bestAttackHistory;
    std::shared_ptr<SpyData> spyData;
    TagCounts activeCoalitions;                                      // with their levels
    int32_t foodAvailable = 0, goldAvailable = 0, oilAvailable = 0;  // the war loot of this territory
    std::vector<SpellBucket> currentDonatedTroopSpells;              // they defend its stronghold

    const TagCounts& GetActiveCoalitionLevels() const { return activeCoalitions; }
    TagCounts GetDefensiveCoalitionsAndLevels() const;
    std::vector<TagEnum> GetDefensiveCoalitions() const;
    std::vector<TagEnum> GetOffensiveCoalitions() const;
    int32_t GetActiveCoalitionLevel(TagEnum coalition) const;

    PENDING("alliances: a member's side in a war, and the rubies of their territory");
    bool IsGoodGuy() const { return false; }
    int32_t GetRubiesLoot(int32_t /*ageGap*/, bool /*withBonus*/) const { return 0; }
};

}  // namespace game
