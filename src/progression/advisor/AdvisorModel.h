#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

enum class EAdvisorCategory : int32_t { None, Economy, Army, Defenses, Techs };

// The advisor's recommendation in one category.
struct AdvisorElement {
    EAdvisorCategory m_category = EAdvisorCategory::None;
    TagEnum m_entityID{};    // NULL_TAG: nothing to recommend; none: a technology
    std::string m_stringID;  // of the technology
    int32_t m_level = 0;     // that it leads to
    bool m_bIsUpgrade = false;
    int32_t m_crownCost = 0, m_resourceCost = 0;
    TagEnum m_resourceCostType{};

    std::string GetDisplayName(int32_t /*level*/) const { return {}; }
};

// Recommends what to build next.
struct AdvisorModel {
    PENDING("the advisor");
    static void Init() {}
    static void Update() {}
    static std::vector<AdvisorElement> GetElementsToBeShown() { return {}; }
    static std::string GetAdvisorCategoryLocString(EAdvisorCategory) { return {}; }
    static bool IsItemOffMarket(TagEnum) { return false; }
    static void Reset() {}
    static bool DidInitialize() { return false; }
    static void MarkItemAsPurchased(TagEnum /*kind*/, int32_t /*level*/, bool /*isUpgrade*/) {}
};

}  // namespace game
