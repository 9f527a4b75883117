#include "world/boosts/BoostEffectConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "player/PlayerModel.h"

namespace game {

BoostEffectConfig BoostEffectConfig::GetByXml(const BXmlNode& node) {
    BoostEffectConfig effect;
    effect.type = Util::BXmlTagEnumNoEdit(node, "type");
    effect.amount = Util::BXmlInt(node, "amount", 0);
    effect.min = Util::BXmlInt(node, "min", 0);
    effect.max = Util::BXmlInt(node, "max", 0);
    effect.isPercent = Util::BXmlBool(node, "isPercent", true);
    effect.effectSpriteID = Util::BXmlString(node, "effectSpriteID", "icon_action_boost_amount");
    effect.effectTitle = Util::BXmlString(node, "effectTitle", "action_sub_boost_amount");
    effect.effectDesc = Util::BXmlString(node, "effectDesc", "");
    effect.shouldShow = Util::BXmlBool(node, "shouldShow", true);
    effect.isUiNegative = Util::BXmlBool(node, "isUiNegative", false);
    return effect;
}

std::vector<BoostEffectConfig> BoostEffectConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<BoostEffectConfig>(nodes);
}

int32_t BoostEffectConfig::GetCoalitionBoostedAmount(const PlayerModel& player) const {
    const int64_t bonus = int64_t{player.GetTotalStat(TagEnum::TECH_COALITION_POWER_BONUS)} +
                          player.GetTotalStat(TagEnum::coalition_training_boost);
    if (bonus < 1) return amount;
    return engine::RoundTowardZero(static_cast<float>(bonus + 100) / 100.0f * static_cast<float>(amount));
}

}  // namespace game
