/*
 * Answers questions about a kind of troop from the tables of the loaded game configuration. Values
 * of a level are read through Level, which relies on GetLevelConfig to pick the entry for a nation
 * and supplies a default entry where there is none. A missing table, troop or player gives a
 * neutral answer such as null, NULL_TAG, 0 or empty text, so callers needn't check first.
 */
#include "battle/army/TroopConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/bxml/DeferredConfigDictionary.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"

namespace game {

// Pointers from Get and GetLevelConfig share ownership and keep their configuration alive past
// this call. References from Level don't.
void TroopConfig::ClearCaches() {
    const GameConfig& gc = Main::gameConfig();
    if (gc.troops) gc.troops->ClearCache();
    if (gc.troopAges) gc.troopAges->ClearCache();
}

TagEnum TroopConfig::CurrentNation() {
    const PlayerModel* player = Main::GetCurrentPlayerModel();
    return player ? player->GetNation() : TagEnum::DEFAULT;
}

TagEnum TroopConfig::HomeNation() {
    return Main::pm() ? Main::pm()->GetNation() : TagEnum::DEFAULT;
}

std::shared_ptr<const TroopConfig> TroopConfig::Get(TagEnum troop) {
    const auto& troops = Main::gameConfig().troops;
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

bool TroopConfig::IsBarracksUnit(TagEnum kind) {
    using enum TagEnum;
    constexpr TagEnum UNITS[] = {soldier,      rangedsiege, cavalry,     rangedcav, archer,
                                 batteringram, lightsiege,  supplywagon, afv,       attack_heli};
    return std::ranges::count(UNITS, kind) > 0;
}

bool TroopConfig::HasTag(TagEnum troop, TagEnum tag) {
    const EntityConfig* entity = EntityConfig::Get(troop);
    if (!entity) DBG::Log("No valid entity found.", DBG::ERROR);
    return entity && entity->HasTag(tag);
}

bool TroopConfig::IsFactoryUnit(TagEnum troop) {
    return Util::KindHasTag(troop, TagEnum::oil_barracks_troop);
}

bool TroopConfig::ShouldTroopIgnoreLibraryTechs(TagEnum troop) {
    return Util::KindHasTag(troop, TagEnum::ignore_library_techs);
}

int32_t TroopConfig::GetMaxLevel(TagEnum troop) {
    // The generic tag has the maximum level of the first general.
    const auto& levels = Main::gameConfig().troopMaxLevels;
    const int32_t* level = troop == TagEnum::general ? levels.Find(TagEnum::general_torvald) : nullptr;
    // Also serves the generic tag if the first general has no entry.
    if (!level) level = levels.Find(troop);
    return level ? *level : 0;
}

int32_t TroopConfig::GetUpgradeLevel(TagEnum troop) {
    const PlayerModel* player = Main::GetCurrentPlayerModel();
    return player ? std::max(player->GetTroopLevel(troop), 1) : 1;
}

int32_t TroopConfig::GetNextLevel(TagEnum troop) {
    // Tested first, so a troop at its maximum keeps its level instead of going past it. Below
    // that, an unlocked troop at level 3 gives 4, and a locked one gives 1, as does a missing home
    // player.
    if (UnitAtMaxLevel(troop)) return GetUpgradeLevel(troop);
    return Main::pm() && Main::pm()->IsTroopUnlocked(troop) ? GetUpgradeLevel(troop) + 1 : 1;
}

std::shared_ptr<const TroopLevelConfig> TroopConfig::GetLevelConfig(TagEnum troop, TagEnum nation, int32_t level) {
    if (const auto config = Get(troop)) {
        // Only the upper end is capped: with a maximum of 10, level 12 reads the entry of level
        // 10, while a level below the lowest entry finds nothing. The log message below shows the
        // capped level.
        level = std::min(level, config->maxLevel);
        const TroopLevelConfig* common = nullptr;
        for (const TroopLevelConfig& entry : config->troopLevelConfigs) {
            if (entry.level != level) continue;
            // The nation's own entry wins wherever it stands in the list; a DEFAULT entry is only
            // remembered until the search ends. The returned pointer refers to the entry but
            // shares ownership of the whole configuration that contains it.
            if (entry.nation == nation) return {config, &entry};
            if (entry.nation == TagEnum::DEFAULT) common = &entry;
        }
        if (common) return {config, common};
    }
    DBG::Log("troop level config not found for: {0} level: {1} nation: {2}", DBG::SEVERE, DBG::System, troop, level,
             nation);
    return nullptr;
}

std::shared_ptr<const TroopLevelConfig> TroopConfig::GetLevelConfig(TagEnum troop, int32_t level) {
    return GetLevelConfig(troop, CurrentNation(), level);
}

const TroopLevelConfig& TroopConfig::Level(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = GetLevelConfig(troop, nation, level);
    // The local pointer ends here, so the reference relies on the table to keep the entry.
    return config ? *config : *TroopLevelConfig::gDefault();
}

TagEnum TroopConfig::GetNationConfigLookup(TagEnum troop, TagEnum nation, int32_t level) {
    // Gives DEFAULT when the nation has no entry of its own and the common one applies.
    return Level(troop, nation, level).nation;
}

bool TroopConfig::HasNation(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = Get(troop);
    // Neither caps the level nor falls back to DEFAULT, so it can be false where GetLevelConfig
    // finds an entry.
    return config && std::ranges::any_of(config->troopLevelConfigs, [=](const TroopLevelConfig& entry) {
               return entry.level == level && entry.nation == nation;
           });
}

float TroopConfig::GetPersistentAttackRadius(TagEnum troop, int32_t level) {
    return static_cast<float>(Level(troop, level).persistentAttackRadius);
}

float TroopConfig::GetMaxLevelAttackSpeed(TagEnum troop, TagEnum nation) {
    // The level comes from the table of maximum levels, not from the troop's own maxLevel.
    return GetAttackSpeed(troop, nation, GetMaxLevel(troop));
}

float TroopConfig::GetTroopNetworkEffectCap(TagEnum troop, TagEnum effectType, int32_t level) {
    return Level(troop, level).GetTroopNetworkEffectCap(effectType);
}

int32_t TroopConfig::GetDeployCountUndectable(TagEnum troop) {
    return Level(troop, GetUpgradeLevel(troop)).deployCountUndetectable;
}

std::string TroopConfig::GetDescriptionInstance(TagEnum nation) const {
    const LocID* text = descriptionIDs.Find(nation);
    if (!text) text = descriptionIDs.Find(TagEnum::DEFAULT);
    return text ? LocMgr::Get(*text) : std::string();
}

std::string TroopConfig::GetDescription(TagEnum troop, TagEnum nation, int32_t level) {
    const auto config = Get(troop);
    // The text follows the nation of the level entry in use. If that is the common one, the
    // DEFAULT description is shown even when the nation has a text of its own.
    return config ? config->GetDescriptionInstance(GetNationConfigLookup(troop, nation, level)) : std::string();
}

}  // namespace game
