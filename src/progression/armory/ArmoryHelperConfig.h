#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// What a building can research, and what it costs to research two things at once.
class ArmoryHelperConfig {
  public:
    explicit ArmoryHelperConfig(const BXmlNode& node);

    int32_t secondSlotCost;
    TagEnum secondSlotCostType;
    std::vector<TagEnum> troopTypes, spellTypes, generalTypes, factoryTypes, aircraftTypes, coalitionTypes;
};

}  // namespace game
