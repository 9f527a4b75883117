#pragma once

#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

struct BXmlNode;

// The cost and the reward of one use of a mine or one exploration of a ruin. The uses follow a list of these.
struct RampingReward {
    static RampingReward GetByXml(const BXmlNode& node);
    static std::vector<RampingReward> GetManyByXml(const BXmlNode& owner);  // its rampingRewards

    TagEnum type{};
    float time = 0;  // seconds
    int amount = 0;  // the middle of the range, unless it is fixed
    int weight = 1;  // of a random pick
    bool fixedAmount = false;
};

}  // namespace game
