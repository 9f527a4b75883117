#pragma once

#include "world/upgrades/StatsHelper.h"

namespace game {

// One who takes part in a war between alliances.
struct WorldWarDotData {
    TagCounts activeCoalitions;  // with their levels

    const TagCounts& GetActiveCoalitionLevels() const { return activeCoalitions; }
    TagCounts GetDefensiveCoalitionsAndLevels() const;
};

}  // namespace game
