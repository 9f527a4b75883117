/*
 * Reads what debris costs and gives from its node, and spreads the weighted crown amounts into a
 * list from which one even draw is enough.
 */
#include "world/land/DebrisHelperConfig.h"

#include <algorithm>
#include <cmath>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"

namespace game {

DebrisHelperConfig::DebrisHelperConfig(const BXmlNode& node)
    : time(std::trunc(Util::BXmlDouble(node, "time", 0))),
      costType(Util::BXmlTagEnum(node, "costType", TagEnum::NULL_TAG)),
      costAmount(Util::BXmlInt(node, "costAmount", 0)),
      xp(Util::BXmlInt(node, "xp", 0)),
      numCitizens(Util::BXmlInt(node, "numCitizens", 0)) {
    constexpr int32_t HIGHEST_WEIGHT = 1000;
    for (const BXmlNode& reward : node.FindChildren("crownReward")) {
        // A negative weight would become a huge count in the cast below.
        const int32_t weight = std::clamp(Util::BXmlInt(reward, "weight", 0), 0, HIGHEST_WEIGHT);
        // An amount of 5 with weight 3 adds 5, 5, 5.
        crownRewardWeights.insert(crownRewardWeights.end(), static_cast<size_t>(weight),
                                  Util::BXmlInt(reward, "amount", 0));
    }
}

}  // namespace game
