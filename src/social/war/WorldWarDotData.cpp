#include "social/war/WorldWarDotData.h"

#include "world/rules/UtilItemKinds.h"

namespace game {

TagCounts WorldWarDotData::GetDefensiveCoalitionsAndLevels() const {
    TagCounts defensive;
    for (const auto& [coalition, level] : activeCoalitions)
        if (Util::IsDefensiveCoalition(coalition)) defensive.Add(coalition, level);
    return defensive;
}

}  // namespace game
