#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "progression/wonders/WonderBonus.h"

namespace game {

struct BXmlNode;

// How a kind of wonder is built, and its powers.
class WonderHelperConfig {
  public:
    explicit WonderHelperConfig(const BXmlNode& node);

    using Bonuses = std::vector<WonderBonus>;
    const Bonuses& GetWonderBonus(TagEnum kind) const;  // in their order; empty: it has no such power
    bool HasWonderBonus(TagEnum kind) const { return wonderBonuses.ContainsKey(kind); }

    // --- of each stage
    int32_t numCitizens = 0, overrideNumCitizens = 0;  // the second while GlobalVars::TimeCitizenConfigEnabled
    double timeScale = 1;
    int64_t workTime = 0;  // seconds

    // --- of all stages together
    TagEnum contributionType{};
    int32_t contributionAmount = 0, originalContributionAmount = 0;  // the second before a sale
    int32_t totalXp = 0;
    int32_t stages = 1;

    SmallerDictionary<TagEnum, Bonuses> wonderBonuses;  // by the kind of power
    std::vector<TagEnum> boostTags;                     // whom its boost reaches
};

}  // namespace game
