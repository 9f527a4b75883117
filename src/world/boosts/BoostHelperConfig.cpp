#include "world/boosts/BoostHelperConfig.h"

#include <algorithm>

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

BoostHelperConfig::BoostHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& level : node.FindChildren("config")) {
        effects.push_back(BoostEffectConfig::GetManyByXml(level.FindChildren("effect")));
        m_limits.push_back({Util::BXmlInt(level, "duration", -1), Util::BXmlInt(level, "maxAttackUses", -1),
                            Util::BXmlInt(level, "maxDefenseUses", -1)});
    }
}

BoostHelperConfig::Limits BoostHelperConfig::LimitsOf(int32_t level) const {
    return level >= 1 && level <= std::ssize(m_limits) ? m_limits[static_cast<size_t>(level) - 1] : Limits();
}

const std::vector<BoostEffectConfig>& BoostHelperConfig::GetEffects(int32_t level) const {
    static const std::vector<BoostEffectConfig> none;
    if (effects.empty() || level < 1) return none;
    return effects[std::min(static_cast<size_t>(level), effects.size()) - 1];
}

REGISTER_HELPER_CONFIG(BoostHelperConfig);

}  // namespace game
