#pragma once

#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// A building that trains troops.
class TroopFactoryHelperConfig {
  public:
    explicit TroopFactoryHelperConfig(const BXmlNode& node);
    TagEnum capStat;  // the room that its units take: TROOPS or AIR_TROOPS
    std::vector<TagEnum> troopTypes;
};

}  // namespace game
