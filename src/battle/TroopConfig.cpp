/*
 * Reads troop definitions from the configuration and answers questions about them by troop, nation
 * and level. GetManyByXml hands over the texts and makes a table that builds a TroopConfig through
 * GetByXml when it is needed. Get is the way into that table, and GetLevelConfig picks the level
 * entry on which display names, descriptions and the tank general test rest. Unknown troops give
 * null, a neutral value or an empty text, so callers need no check of their own beforehand.
 */
#include "battle/TroopConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/DeferredConfigDictionary.h"
#include "config/UtilBXml.h"
#include "content/GameConfig.h"
#include "content/LocMgr.h"
#include "core/DBG.h"
#include "player/PlayerModel.h"
#include "world/EntityConfig.h"

namespace game {

namespace {

// Texts are handed over when the configuration is read, definitions are made when they are first asked for.
LocID ReadTroopText(const BXmlNode& node, const char* text, const char* id) {
    return Util::BXmlLocID(node, text, id, false);
}

// Without a player the nation is DEFAULT, which leads GetLevelConfig to the common entries.
TagEnum NationOf(const PlayerModel* player) {
    return player ? player->GetNation() : TagEnum::DEFAULT;
}

}  // namespace

TroopLevelConfig TroopLevelConfig::GetByXml(const BXmlNode& node) {
    TroopLevelConfig config;
    config.level = Util::BXmlInt(node, "level", 0);
    config.displayLevel = Util::BXmlInt(node, "displayLevel", 0);
    // A missing, zero or negative display level falls back to the real one: level 7 without
    // displayLevel is shown as 7.
    if (config.displayLevel < 1) config.displayLevel = config.level;
    config.nation = Util::BXmlTagEnum(node, "nation", TagEnum::DEFAULT);
    config.isTankGeneral = Util::BXmlBool(node, "isTankGeneral", false);
    config.displayNameID = ReadTroopText(node, "displayName", "displayNameID");
    return config;
}

std::shared_ptr<TroopConfig::Table> TroopConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    // This pass visits the same text attributes that GetByXml and TroopLevelConfig::GetByXml read
    // later, but passes true as the last argument where ReadTroopText passes false. The returned
    // ids are not needed here, so both places must agree on the attribute names.
    for (const BXmlNode& node : nodes) {
        for (const BXmlNode& desc : node.FindChildren("desc")) Util::BXmlLocID(desc, "text", "textID", true);
        for (const BXmlNode& level : node.FindChildren("config"))
            Util::BXmlLocID(level, "displayName", "displayNameID", true);
    }
    // The table gets the nodes and two functions: one reads the key of a node, the other makes the
    // definition from it.
    return std::make_shared<Table>(
        nodes, [](const BXmlNode& node) { return Util::BXmlTagEnum(node, "name", TagEnum::NULL_TAG); },
        [](const BXmlNode& node) { return std::make_shared<const TroopConfig>(GetByXml(node)); });
}

TroopConfig TroopConfig::GetByXml(const BXmlNode& node) {
    TroopConfig config;
    config.entityId = Util::BXmlTagEnum(node, "name", TagEnum::NULL_TAG);
    config.type = Util::BXmlTagEnum(node, "type", TagEnum::NULL_TAG);
    config.category = Util::BXmlTagEnum(node, "category", TagEnum::NULL_TAG);
    config.maxLevel = Util::BXmlInt(node, "maxLevel", 0);
    config.hasRangeRadiusGraphic = Util::BXmlBool(node, "hasRangeRadiusGraphic", false);
    // One description for each nation named; GetDescription relies on the key DEFAULT for the text
    // that serves the rest.
    for (const BXmlNode& desc : node.FindChildren("desc"))
        config.descriptionIDs.Set(Util::BXmlTagEnum(desc, "nation", TagEnum::NULL_TAG),
                                  ReadTroopText(desc, "text", "textID"));
    for (const BXmlNode& level : node.FindChildren("config"))
        config.troopLevelConfigs.push_back(TroopLevelConfig::GetByXml(level));
    return config;
}

std::shared_ptr<const TroopConfig> TroopConfig::Get(TagEnum troop) {
    const auto& troops = Main::gameConfig().troops;
    // No table in the configuration is treated like an unknown troop.
    return troops ? troops->TryGetValue(troop) : nullptr;
}

bool TroopConfig::ValidateType(TagEnum troop) {
    const auto& troops = Main::gameConfig().troops;
    return troops && troops->ContainsKey(troop);
}

TagEnum TroopConfig::GetType(TagEnum troop) {
    const auto config = Get(troop);
    return config ? config->type : TagEnum::NULL_TAG;
}

TagEnum TroopConfig::GetTroopCategory(TagEnum troop) {
    const auto config = Get(troop);
    return config ? config->category : TagEnum::NULL_TAG;
}

bool TroopConfig::IsFactoryUnit(TagEnum troop) {
    // Asks the entity's definition and not the troop table, so the answer depends on its tag
    // alone.
    const EntityConfig* entity = EntityConfig::Get(troop);
    return entity && entity->HasTag(TagEnum::oil_barracks_troop);
}

int32_t TroopConfig::GetMaxLevel(TagEnum troop) {
    const auto config = Get(troop);
    return config ? config->maxLevel : 0;
}

int32_t TroopConfig::GetUpgradeLevel(TagEnum troop) {
    const PlayerModel* player = Main::GetCurrentPlayerModel();
    // Never below 1, even without a player or for a troop that the player's model gives level 0,
    // so the result can be used to look up a level entry.
    return player ? std::max(player->GetTroopLevel(troop), 1) : 1;
}

std::shared_ptr<const TroopLevelConfig> TroopConfig::GetLevelConfig(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = Get(troop);
    // With a maxLevel of 10, a request for level 12 looks for the entries of level 10. Levels
    // below the range are not raised.
    if (config) level = std::min(level, config->maxLevel);
    const TroopLevelConfig* common = nullptr;
    // Gives the loop something to refer to when the troop is unknown. As both sides of the choice
    // are lasting vectors of the same type, the loop copies neither.
    static const std::vector<TroopLevelConfig> NO_LEVELS;
    for (const TroopLevelConfig& entry : config ? config->troopLevelConfigs : NO_LEVELS) {
        if (entry.level != level) continue;
        // The pointer shares ownership of the whole TroopConfig while it points at one entry
        // inside it, so the entry lives as long as the caller holds the result.
        if (entry.nation == nation) return {config, &entry};
        // The common entry is only remembered, because the nation's own may still follow in the
        // list. It is used once the loop has found none.
        if (entry.nation == TagEnum::DEFAULT) common = &entry;
    }
    if (common) return {config, common};
    DBG::Log("troop level config not found for: {0} level: {1} nation: {2}", DBG::SEVERE, DBG::System, troop, level,
             nation);
    return nullptr;
}

std::shared_ptr<const TroopLevelConfig> TroopConfig::GetLevelConfig(TagEnum troop, int32_t level) {
    return GetLevelConfig(troop, NationOf(Main::GetCurrentPlayerModel()), level);
}

TagEnum TroopConfig::GetNationConfigLookup(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = GetLevelConfig(troop, nation, level);
    // The nation of the entry that applies, which is either the one asked for or DEFAULT.
    // GetDescription uses it so that the text matches the level entry.
    return config ? config->nation : TagEnum::DEFAULT;
}

bool TroopConfig::HasNation(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = Get(troop);
    // Unlike GetLevelConfig this neither lowers the level to maxLevel nor accepts a DEFAULT entry
    // in place of the nation's, and it logs nothing when there is none.
    return config && std::ranges::any_of(config->troopLevelConfigs, [=](const TroopLevelConfig& entry) {
               return entry.level == level && entry.nation == nation;
           });
}

bool TroopConfig::IsTankGeneral(TagEnum troop, int32_t level) {
    const auto config = GetLevelConfig(troop, level);
    return config && config->isTankGeneral;
}

std::string TroopConfig::GetDisplayName(TagEnum troop) {
    return GetDisplayName(troop, NationOf(Main::pm()), GetUpgradeLevel(troop));
}

std::string TroopConfig::GetDisplayName(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = GetLevelConfig(troop, nation, level);
    return config ? LocMgr::Get(config->displayNameID) : std::string();
}

std::string TroopConfig::GetDescription(TagEnum troop) {
    const auto config = Get(troop);
    if (!config) return {};
    const TagEnum nation = GetNationConfigLookup(troop, NationOf(Main::pm()), GetUpgradeLevel(troop));
    const LocID* text = config->descriptionIDs.Find(nation);
    // A nation can have a level entry of its own without a description of its own; then the common
    // text serves. If that is missing too, the result is empty.
    if (!text) text = config->descriptionIDs.Find(TagEnum::DEFAULT);
    return text ? LocMgr::Get(*text) : std::string();
}

}  // namespace game
