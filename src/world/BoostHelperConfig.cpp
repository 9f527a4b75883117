/*
 * Reads one list of effects for each "config" node, in document order, and looks them up by level.
 */
#include "world/BoostHelperConfig.h"

#include <algorithm>

#include "config/BXmlNode.h"

namespace game {

BoostHelperConfig::BoostHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& level : node.FindChildren("config"))
        effects.push_back(BoostEffectConfig::GetManyByXml(level.FindChildren("effect")));
}

const std::vector<BoostEffectConfig>& BoostHelperConfig::GetEffects(int32_t level) const {
    static const std::vector<BoostEffectConfig> none;
    if (effects.empty() || level < 1) return none;
    // With three lists, level 5 becomes min(5, 3) - 1 = 2, the last one.
    return effects[std::min(static_cast<size_t>(level), effects.size()) - 1];
}

}  // namespace game
