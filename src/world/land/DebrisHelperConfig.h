#pragma once

#include <cstdint>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// What it takes to clear a tree or a rock away, and what that gives.
class DebrisHelperConfig {
  public:
    explicit DebrisHelperConfig(const BXmlNode& node);

    double time = 0;  // whole seconds
    TagEnum costType{};
    int32_t costAmount = 0, xp = 0, numCitizens = 0;
    std::vector<int32_t> crownRewardWeights;  // each amount as often as its weight says
};

}  // namespace game
