/*
 * Reads achievements and their tiers from binary XML. GetManyByXml builds one config for each node
 * in the order given, and GetByXml reads the tiers of each in turn. An achievement without tiers
 * is refused with an exception.
 */
#include "liveops/quests/AchievementConfig.h"

#include <stdexcept>

#include "config/bxml/AttributeTable.h"

namespace game {

AchievementTierConfig AchievementTierConfig::GetByXml(const BXmlNode& node) {
    return {
        .number = Util::BXmlInt(node, "number", 0),
        .amount = Util::BXmlInt(node, "amount", 0),
        .descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true),
        .persistentPlayerDeltas =
            DeltaConfig::GetManyByXml(node.FindChild("persistentPlayerDeltas").FindChildren("delta")),
        .alternateStat = Util::BXmlTagEnum(node, "alternateStat", TagEnum::NULL_TAG),
        .achievementId = Util::BXmlString(node, "achievementID", ""),
    };
}

AchievementConfig AchievementConfig::GetByXml(const BXmlNode& node) {
    AchievementConfig config;
    config.name = Util::BXmlTagEnumNoEdit(node, "name");
    config.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    config.count_type = Util::BXmlString(node, "count_type", "");
    config.lifetimeStat = Util::BXmlTagEnumNoEdit(node, "lifetimeStat");
    for (const BXmlNode& tier : node.FindChildren("tier"))
        config.tiers.push_back(AchievementTierConfig::GetByXml(tier));
    // Achievement::GetCurrentTier relies on this: once all are claimed, it returns the last tier.
    if (config.tiers.empty()) throw std::invalid_argument("expected at least one tier");
    config.streakTempCounter = Util::BXmlTagEnumNoEdit(node, "tempCounter");
    config.streakPermanentCounter = Util::BXmlTagEnumNoEdit(node, "permanentCounter");
    // Not an attribute of its own: naming a temporary counter is what makes a streak.
    config.isStreak = config.streakTempCounter != TagEnum::NULL_TAG;
    return config;
}

std::vector<AchievementConfig> AchievementConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<AchievementConfig> configs;
    for (const BXmlNode& node : nodes)
        configs.push_back(ReadEntry("achievement", node.FindAttributeValue("name"), [&] { return GetByXml(node); }));
    return configs;
}

}  // namespace game
