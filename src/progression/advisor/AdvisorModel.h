#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "progression/advisor/AdvisorConfig.h"

namespace game {

class EntityController;

// Something that the player could buy next: one more building, a building's next level, or a technology.
struct AdvisorElement {
    EAdvisorCategory m_category = EAdvisorCategory::None;
    EAdvisorPriority m_priority = EAdvisorPriority::Normal;
    TagEnum m_entityID{};    // NULL_TAG: nothing to recommend; none: a technology
    std::string m_stringID;  // of the technology
    int32_t m_level = 0;     // that it leads to
    bool m_bIsUpgrade = false;
    int32_t m_crownCost = 0, m_resourceCost = 0;
    TagEnum m_resourceCostType{};

    std::string GetDisplayName(int32_t level) const;  // -1: whatever the level
};

// Recommends what to buy next: in each category what has the highest priority, and of that the cheapest. The city is
// looked at anew for each answer, so nobody has to report what was bought, built or researched.
struct AdvisorModel {
    static std::vector<AdvisorElement> GetElementsToBeShown();  // one for each category
    static AdvisorElement FindLatestItemAvailable(EAdvisorCategory category);
    // All that can be bought now, the best first.
    static std::vector<AdvisorElement> GetCandidates(EAdvisorCategory category);

    static bool IsItemOffMarket(TagEnum kind);
    static EAdvisorPriority GetPriority(TagEnum kind, int32_t level);
    static std::string GetAdvisorCategoryLocString(EAdvisorCategory category);
};

}  // namespace game
