/*
 * Turns the troop nodes of the config into tables keyed by troop name. GetManyByXml goes through
 * the nodes twice: a first pass settles the text IDs and writes them into the nodes, then the
 * table gets a reader that parses an entry without handing texts over again. GetTroopAges and
 * GetTroopMaxLevels read the same nodes for smaller lookups. The age lookup goes through
 * TroopConfig::GetLevelConfig, so the level configs must be obtainable by the time its reader
 * runs.
 */
#include "battle/army/TroopConfig.h"
#include "config/bxml/AttributeTable.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "core/log/DBG.h"

// Reads the definitions of troops.
namespace game {

namespace {

constexpr AttributeRow<TroopConfig> TROOP_ATTRIBUTES[] = {
    {"name", &TroopConfig::entityId},
    {"type", &TroopConfig::type},
    {"category", &TroopConfig::category},
    {"generalAbility", &TroopConfig::generalAbility},
    {"strongholdSpell", &TroopConfig::strongholdSpell},
    {"hasRangeRadiusGraphic", &TroopConfig::hasRangeRadiusGraphic},
    {"infoWinShowDeployedUnits", &TroopConfig::infoWinShowDeployedUnits},
    {"infoWinShowCastOnDeathUnits", &TroopConfig::infoWinShowCastOnDeathUnits},
    {"maxLevel", &TroopConfig::maxLevel, AttributeForms::COUNT},
};

TagEnum ReadTroopName(const BXmlNode& node) {
    return Util::BXmlTagEnum(node, "name", TagEnum::NULL_TAG);
}

// Falls back to 0 without the attribute, and then the loop over levels in ReadTroopAges doesn't
// run at all.
int32_t ReadTroopMaxLevel(const BXmlNode& node) {
    return ReadEntry("troop", node.FindAttributeValue("name"),
                     [&] { return CheckedCount("maxLevel", Util::BXmlInt(node, "maxLevel", 0)); });
}

// The results are dropped on purpose: what counts is that ReadTroopText stores new IDs in the
// nodes. It has to visit the same desc and config texts that GetByXml reads later.
void HandOffTroopTexts(const BXmlNode& node) {
    for (const BXmlNode& desc : node.FindChildren("desc")) ReadTroopText(desc, "text", "textID", true);
    for (const BXmlNode& level : node.FindChildren("config")) {
        TroopLevelConfig::GetLocByXml(level, true, nullptr);
        for (const BXmlNode& dual : level.FindChildren("dualAttack"))
            TroopLevelConfig::GetLocByXml(dual, true, nullptr);
    }
}

// Maps an age to the lowest level that suits it. Levels 1, 2 and 3 with ages 1, 1 and 2 give {1:
// 1, 2: 3}, and level 2 is logged.
std::shared_ptr<const SmallerDictionary<int32_t, int32_t>> ReadTroopAges(const BXmlNode& node) {
    auto ages = std::make_shared<SmallerDictionary<int32_t, int32_t>>();
    const TagEnum troop = ReadTroopName(node);
    for (int32_t level = 1, last = ReadTroopMaxLevel(node); level <= last; ++level) {
        const auto config = TroopConfig::GetLevelConfig(troop, TagEnum::DEFAULT, level);
        if (!config || config->appropriateAge < 1) continue;
        if (ages->ContainsKey(config->appropriateAge))
            DBG::Log("The troop {0} has several levels for age {1}; the first counts", DBG::WARN, DBG::System, troop,
                     config->appropriateAge);
        else
            ages->Add(config->appropriateAge, level);
    }
    return ages;
}

}  // namespace

std::shared_ptr<TroopConfig::Table> TroopConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    // Must come before the table is made, because its reader passes false and so relies on the IDs
    // already standing in the nodes.
    for (const BXmlNode& node : nodes) HandOffTroopTexts(node);
    return std::make_shared<Table>(nodes, ReadTroopName, [](const BXmlNode& node) {
        return std::make_shared<const TroopConfig>(GetByXml(node, false));
    });
}

std::shared_ptr<TroopConfig::AgeTable> TroopConfig::GetTroopAges(const BXmlNodeIterator& nodes) {
    return std::make_shared<AgeTable>(nodes, ReadTroopName, ReadTroopAges);
}

SmallerDictionary<TagEnum, int32_t> TroopConfig::GetTroopMaxLevels(const BXmlNodeIterator& nodes) {
    SmallerDictionary<TagEnum, int32_t> levels;
    for (const BXmlNode& node : nodes) levels.Set(ReadTroopName(node), ReadTroopMaxLevel(node));
    return levels;
}

TroopConfig TroopConfig::GetByXml(const BXmlNode& node, bool shouldHandoff) {
    return ReadEntry("troop", node.FindAttributeValue("name"), [&] {
        TroopConfig config;
        ReadAttributes<TroopConfig>(node, config, TROOP_ATTRIBUTES);
        // A desc without a nation is filed under NULL_TAG.
        for (const BXmlNode& desc : node.FindChildren("desc"))
            config.descriptionIDs.Set(Util::BXmlTagEnum(desc, "nation", TagEnum::NULL_TAG),
                                      ReadTroopText(desc, "text", "textID", shouldHandoff));
        config.troopLevelConfigs = TroopLevelConfig::GetManyByXml(node.FindChildren("config"), shouldHandoff);
        return config;
    });
}

}  // namespace game
