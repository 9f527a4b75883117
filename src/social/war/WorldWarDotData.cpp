#include "social/war/WorldWarDotData.h"

#include "world/rules/UtilItemKinds.h"

namespace game {

TagCounts WorldWarDotData::GetDefensiveCoalitionsAndLevels() const {
    TagCounts defensive;
    for (const auto& [coalition, level] : activeCoalitions)
        if (Util::IsDefensiveCoalition(coalition)) defensive.Add(coalition, level);
    return defensive;
}

std::vector<TagEnum> WorldWarDotData::GetDefensiveCoalitions() const {
    std::vector<TagEnum> found;
    for (const auto& [coalition, level] : GetDefensiveCoalitionsAndLevels()) found.push_back(coalition);
    return found;
}

std::vector<TagEnum> WorldWarDotData::GetOffensiveCoalitions() const {
    std::vector<TagEnum> found;
    for (const auto& [coalition, level] : activeCoalitions)
        if (!Util::IsDefensiveCoalition(coalition)) found.push_back(coalition);
    return found;
}

int32_t WorldWarDotData::GetActiveCoalitionLevel(TagEnum coalition) const {
    for (const auto& [active, level] : activeCoalitions)
        if (active == coalition) return level;
    return 0;
}

}  // namespace game
