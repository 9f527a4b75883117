#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

// The cost of clearing a piece of land. It depends on how many were cleared before, not on the position.
struct ExpansionCost {
    int32_t number = 0;  // the place in the order of purchases, from 1 on
    TagEnum resource{};
    int32_t amount = 0;
    int32_t originalAmount = 0;  // before a discount
    float time = 0;              // minutes, to a hundredth

    static ExpansionCost GetByXml(const BXmlNode& node);
    static std::vector<ExpansionCost> GetManyByXml(const BXmlNodeIterator& nodes);
};

// The objects and the rewards on cleared land of a tier.
struct ExpansionClearConfig {
    int32_t number = 0;  // the tier
    std::vector<TagEnum> objectsSpawned;
    std::vector<DeltaConfig> rewards;

    static ExpansionClearConfig GetByXml(const BXmlNode& node);
    static std::vector<ExpansionClearConfig> GetManyByXml(const BXmlNodeIterator& nodes);
};

// The numbers by which a city's land grows.
struct ExpansionsConfig {
    int32_t citizenCost = 0;
    int32_t overrideNumCitizens = 0;  // replaces citizenCost while GlobalVars::TimeCitizenConfigEnabled
    double timeScale = 1;             // to a thousandth
    std::vector<int32_t> ageLimits;   // how many expansions each age allows, the first age first
    std::vector<ExpansionCost> rampingCosts;
    std::vector<ExpansionClearConfig> expansionClears;

    static ExpansionsConfig GetByXml(const BXmlNode& node);
    const ExpansionClearConfig* GetExpansionClear(int32_t tier) const;  // null: it has none

    // Of the configuration in use. Without prices they answer an empty one.
    static int32_t GetNumRampingCosts();
    static ExpansionCost GetRampingCost(int32_t expansionNum);  // from 0 on; the last price holds for all further ones
    static ExpansionCost GetMaxRampingCost();
};

}  // namespace game
