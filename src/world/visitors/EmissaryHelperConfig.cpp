#include "world/visitors/EmissaryHelperConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"

namespace game {

EmissaryHelperConfig::EmissaryHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& reward : node.FindChildren("reward"))
        rewards.push_back({Util::BXmlTagEnumNoEdit(reward, "type"), Util::BXmlInt(reward, "amount", 0),
                           Util::BXmlString(reward, "name", "")});
}

const EmissaryHelperConfig::Reward* EmissaryHelperConfig::FindSupplyDropReward() const {
    const auto found = std::ranges::find(rewards, TagEnum::supplydrop, &Reward::tag);
    return found == rewards.end() ? nullptr : &*found;
}

SupplyDropHelperConfig::SupplyDropHelperConfig(const BXmlNode& node)
    : lootTable(Util::BXmlString(node, "lootTable", "")) {}

}  // namespace game
