/*
 * Turns BXml nodes into the gifts of an emissary, in the order the nodes list them, and into the
 * loot table of a box.
 */
#include "world/visitors/EmissaryHelperConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

EmissaryHelperConfig::EmissaryHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& reward : node.FindChildren("reward"))
        rewards.push_back({Util::BXmlTagEnumNoEdit(reward, "type"), Util::BXmlInt(reward, "amount", 0),
                           Util::BXmlString(reward, "name", "")});
}

// Takes the first box if several are listed, and gives null if there is none. The pointer goes
// into the rewards vector, so it holds only while that vector is unchanged.
const EmissaryHelperConfig::Reward* EmissaryHelperConfig::FindSupplyDropReward() const {
    const auto found = std::ranges::find(rewards, TagEnum::supplydrop, &Reward::tag);
    return found == rewards.end() ? nullptr : &*found;
}

SupplyDropHelperConfig::SupplyDropHelperConfig(const BXmlNode& node)
    : lootTable(Util::BXmlString(node, "lootTable", "")) {}

REGISTER_HELPER_CONFIG(EmissaryHelperConfig);

REGISTER_HELPER_CONFIG(SupplyDropHelperConfig);

}  // namespace game
