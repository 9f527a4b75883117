#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// The research that a building offers, and the price of a second research slot.
class ArmoryHelperConfig {
  public:
    explicit ArmoryHelperConfig(const BXmlNode& node);

    int32_t secondSlotCost;
    TagEnum secondSlotCostType;
    std::vector<TagEnum> troopTypes, spellTypes, generalTypes, factoryTypes, aircraftTypes, coalitionTypes;
};

}  // namespace game
