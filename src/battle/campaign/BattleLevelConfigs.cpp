/*
 * Fills plain records for horde levels, their buildings and their variants from configuration
 * nodes, and decides whether the star bonus is on cooldown. The RandomLevelBuilderConfig
 * constructor drives the reading: it goes through the levels, each of which reads its own
 * buildings, and then through the variants. Attributes that are absent take the default given in
 * the call that reads them.
 */
#include "battle/campaign/BattleLevelConfigs.h"

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"

namespace game {

// Without any ranges, a node describes exactly one building of level 1. The counts come from the
// attributes minNum and maxNum, which are shorter than the field names.
RandomBuildingConfig RandomBuildingConfig::GetByXml(const BXmlNode& node) {
    return {
        .buildingType = Util::BXmlTagEnum(node, "type", TagEnum::NULL_TAG),
        .category = Util::BXmlTagEnum(node, "category", TagEnum::NULL_TAG),
        .size = Util::BXmlInt(node, "size", 0),
        .minLevel = Util::BXmlInt(node, "minLevel", 1),
        .maxLevel = Util::BXmlInt(node, "maxLevel", 1),
        .minNumber = Util::BXmlInt(node, "minNum", 1),
        .maxNumber = Util::BXmlInt(node, "maxNum", 1),
        .minKhanLevel = Util::BXmlInt(node, "minKhanLevel", 1),
        .maxKhanLevel = Util::BXmlInt(node, "maxKhanLevel", 1),
    };
}

MongolLevelConfig MongolLevelConfig::GetByXml(const BXmlNode& node) {
    MongolLevelConfig config;
    config.hasKhan = Util::BXmlBool(node, "hasKhan", false);
    config.mapFile = Util::BXmlString(node, "mapFile", "");
    config.level = Util::BXmlInt(node, "level", 0);
    config.age = Util::BXmlInt(node, "age", 0);
    config.excludedVariants = Util::BXmlString(node, "excludedVariants", "");
    config.ftue = Util::BXmlString(node, "ftue", "");
    for (const BXmlNode building : node.FindChildren("building"))
        config.levelBuildings.push_back(RandomBuildingConfig::GetByXml(building));
    return config;
}

// Designated initializers must follow the order in which the fields are declared, so moving a
// field in the struct means moving it here too.
MongolVariantConfig MongolVariantConfig::GetByXml(const BXmlNode& node) {
    return {
        .number = Util::BXmlInt(node, "number", 0),
        .type = Util::BXmlTagEnum(node, "type", TagEnum::NULL_TAG),
        .buildingSize = Util::BXmlInt(node, "buildingSize", 0),
        .levelDelta = Util::BXmlInt(node, "levelDelta", 0),
        .amount = Util::BXmlInt(node, "amount", 0),
        .oldBuildingType = Util::BXmlTagEnum(node, "oldBuildingType", TagEnum::NULL_TAG),
        .newBuildingType = Util::BXmlTagEnum(node, "newBuildingType", TagEnum::NULL_TAG),
    };
}

std::vector<MongolVariantConfig> MongolVariantConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<MongolVariantConfig> variants;
    for (const BXmlNode node : nodes) variants.push_back(GetByXml(node));
    return variants;
}

RandomLevelBuilderConfig::RandomLevelBuilderConfig(const BXmlNode& root) {
    const BXmlNode specs = root.FindChild("mongolSpecs");
    for (const BXmlNode level : specs.FindChild("mongolLevels").FindChildren("mongolLevel"))
        mongolLevels.push_back(MongolLevelConfig::GetByXml(level));
    mongolLevelVariants = MongolVariantConfig::GetManyByXml(specs.FindChild("levelVariants").FindChildren("variant"));
}

bool VictoryStarBonusConfig::IsOnCooldown() const {
    constexpr int32_t STARS_OF_FULL_BONUS = 10;
    // Both conditions must hold. With 7 stars and a resetTime of 500 the cooldown lasts while the
    // time is below 500 and is over at 500; with 10 stars it is over whatever the time.
    return starProgress < STARS_OF_FULL_BONUS && Main::getTime() < resetTime;
}

}  // namespace game
