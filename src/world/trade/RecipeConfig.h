#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

class JsonValue;

struct RecipeLevelCostConfig {
    int32_t id = 0;
    TagEnum resourceKey{};
    int32_t amount = 0, originalAmount = 0;
    float time = 0, timeScale = 1;

    static RecipeLevelCostConfig GetByXml(const BXmlNode& node);
};

// One offer of a building that trades: what it makes of what the player gives.
struct RecipeConfig {
    using Deltas = std::vector<DeltaConfig>;

    std::string name;
    LocID displayNameID{};
    int32_t minLevel = 0, maxLevel = 0;  // of the building
    double deliveryTime = 0;
    TagEnum prereq{};  // a stat that unlocks it in the place of minLevel
    std::vector<RecipeLevelCostConfig> levelCosts;
    Deltas outputs;  // their type is MERCENARY, BOOST, SHIPMENT, RESOURCE, OBJECT or COALITION

    static RecipeConfig GetByXml(const BXmlNode& node);

    std::string GetDisplayName() const;
    TagEnum Type() const { return outputs.empty() ? TagEnum{} : outputs.front().type; }   // of the first output
    TagEnum Output() const { return outputs.empty() ? TagEnum{} : outputs.front().tag; }  // likewise
    const DeltaConfig* FindOutput(TagEnum type) const;
    bool DoesOutputObject(TagEnum tag) const;
    bool IsOfferedAt(int32_t level) const { return minLevel <= level && level <= maxLevel; }

    const Deltas& GetInputs(int32_t level) const;  // levels beyond the configured ones cost as the first
    // Takes the server's prices: a list with a map of amounts by name for each level. Returns false and keeps the old
    // ones if a price is negative or no number. They change for everybody who shares the definition.
    bool SetInputs(const JsonValue& newInputs) const;

  private:
    mutable std::vector<Deltas> inputs;  // by level
};

}  // namespace game
