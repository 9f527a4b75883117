#pragma once

#include <vector>

#include "battle/tactics/SpellBucket.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

// One who takes part in a war between alliances.
struct WorldWarDotData {
    TagCounts activeCoalitions;                                      // with their levels
    int32_t foodAvailable = 0, goldAvailable = 0, oilAvailable = 0;  // the war loot of this territory
    std::vector<SpellBucket> currentDonatedTroopSpells;  // they defend its stronghold

    const TagCounts& GetActiveCoalitionLevels() const { return activeCoalitions; }
    TagCounts GetDefensiveCoalitionsAndLevels() const;
};

}  // namespace game
