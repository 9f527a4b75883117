/*
 * Reads rewards from XML in the order in which FindChildren yields them. An attribute that is
 * absent gets the default given here; fixedAmount is not read and stays false.
 */
#include "world/land/RampingReward.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"

namespace game {

RampingReward RampingReward::GetByXml(const BXmlNode& node) {
    RampingReward reward;
    reward.type = Util::BXmlTagEnum(node, "type", TagEnum::NULL_TAG);
    reward.time = Util::BXmlFloat(node, "time", 0);
    reward.amount = Util::BXmlInt(node, "amount", 0);
    // Without weights in the XML each reward has the same chance.
    reward.weight = Util::BXmlInt(node, "weight", 1);
    return reward;
}

std::vector<RampingReward> RampingReward::GetManyByXml(const BXmlNode& owner) {
    std::vector<RampingReward> rewards;
    for (const BXmlNode& node : owner.FindChild("rampingRewards").FindChildren("reward"))
        rewards.push_back(GetByXml(node));
    return rewards;
}

}  // namespace game
