/*
 * Holds the plans for a war as plain values: a plan owns its tiers and a tier owns its effect
 * deltas, so copying a plan copies the whole tree. The static functions build them from XML nodes.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

// References are enough here, so the node types needn't be included.
struct BXmlNode;
struct BXmlNodeIterator;

struct WorldWarPlanTierConfig {
    // GetByXml fills these fields by position; change both together.
    int32_t id = 0, bondsRequired = 0;
    LocID descriptionID{};
    std::vector<DeltaConfig> effectDeltas;

    static WorldWarPlanTierConfig GetByXml(const BXmlNode& node);
    std::string GetDescription() const;
    std::string GetFormattedDescriptionText() const { return FormatDescription(GetDescription()); }
    std::string FormatDescription(const std::string& description) const;  // with the effects' amounts
};

// A plan for a war: what it costs, and what its tiers give.
struct WorldWarPlanConfig {
    TagEnum id{}, baseCostKey{};
    int32_t baseCostAmount = 0;
    std::string sprite;
    LocID titleID{};
    std::vector<WorldWarPlanTierConfig> tiers;

    static std::vector<WorldWarPlanConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static WorldWarPlanConfig GetByXml(const BXmlNode& node);
    std::string GetTitle() const;
};

}  // namespace game
