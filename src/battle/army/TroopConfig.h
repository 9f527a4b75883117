#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "battle/army/TroopLevelConfig.h"

namespace game {

class PlayerModel;
template <class TKey, class TValue>
class DeferredConfigDictionary;

// The configuration of a kind of troop, with static functions that look a troop up by its tag.
//
// An omitted player is the home player, and an omitted level the one that the player has researched. An omitted nation
// is that of the current player (in a replay the attacker), but for names that of the home player. An undefined level
// is logged and treated as an empty one.
struct TroopConfig {
    TagEnum entityId{};
    TagEnum type{};      // general, mercenary, defender …
    TagEnum category{};  // type_infantry, type_air …
    TagEnum generalAbility{};
    bool strongholdSpell = false;
    bool hasRangeRadiusGraphic = false;  // a circle shows how far it reaches
    bool infoWinShowDeployedUnits = false, infoWinShowCastOnDeathUnits = false;
    int32_t maxLevel = 0;
    SmallerDictionary<TagEnum, LocID> descriptionIDs;  // by nation
    std::vector<TroopLevelConfig> troopLevelConfigs;

    // --- reading (TroopConfigXml.cpp); both tables create an entry on first access
    using Table = DeferredConfigDictionary<TagEnum, TroopConfig>;
    using AgeTable = DeferredConfigDictionary<TagEnum, SmallerDictionary<int32_t, int32_t>>;  // the level of each age
    static std::shared_ptr<Table> GetManyByXml(const BXmlNodeIterator& nodes);
    static std::shared_ptr<AgeTable> GetTroopAges(const BXmlNodeIterator& nodes);
    static SmallerDictionary<TagEnum, int32_t> GetTroopMaxLevels(const BXmlNodeIterator& nodes);
    static TroopConfig GetByXml(const BXmlNode& node, bool shouldHandoff);
    static void ClearCaches();

    // --- the definition
    static std::shared_ptr<const TroopConfig> Get(TagEnum troop);  // null: no such troop
    static bool ValidateType(TagEnum troop);                       // whether there is one
    static TagEnum GetType(TagEnum troop);
    static TagEnum GetTroopType(TagEnum troop) { return GetType(troop); }
    static TagEnum GetTroopCategory(TagEnum troop);
    static bool IsInfantry(TagEnum troop) { return GetTroopCategory(troop) == TagEnum::type_infantry; }
    static bool IsCavalry(TagEnum troop) { return GetTroopCategory(troop) == TagEnum::type_cavalry; }
    static bool IsSiege(TagEnum troop) { return GetTroopCategory(troop) == TagEnum::type_siege || IsHealer(troop); }
    static bool IsAir(TagEnum troop) { return GetTroopCategory(troop) == TagEnum::type_air; }
    static bool IsHealer(TagEnum troop) { return GetTroopCategory(troop) == TagEnum::healer; }
    static bool IsMercenary(TagEnum troop) { return GetType(troop) == TagEnum::mercenary; }
    static bool IsBarracksUnit(TagEnum kind);
    // Looks the tag up in the troop's entity definition.
    static bool HasTag(TagEnum troop, TagEnum tag);  // false, and logged, if there is no definition
    static bool IsFactoryUnit(TagEnum troop);
    static bool ShouldTroopIgnoreLibraryTechs(TagEnum troop);

    // --- levels
    static int32_t GetMaxLevel(TagEnum troop);      // 0: no such troop
    static int32_t GetUpgradeLevel(TagEnum troop);  // the player's, at least 1
    static int32_t GetNextLevel(TagEnum troop);     // the level that research would bring
    static bool UnitAtMaxLevel(TagEnum troop) { return GetUpgradeLevel(troop) >= GetMaxLevel(troop); }
    // A level above the highest counts as that one. Null, and logged, for one that isn't defined.
    static std::shared_ptr<const TroopLevelConfig> GetLevelConfig(TagEnum troop, TagEnum nation, int32_t level);
    static std::shared_ptr<const TroopLevelConfig> GetLevelConfig(TagEnum troop, int32_t level);
    static TagEnum GetNationConfigLookup(TagEnum troop, TagEnum nation, int32_t level);
    static bool HasNation(TagEnum troop, TagEnum nation, int32_t level);  // whether the nation has its own definition

#define TROOP_VALUE(operation, field)                                                                  \
    static decltype(TroopLevelConfig::field) operation(TagEnum troop, TagEnum nation, int32_t level) { \
        return Level(troop, nation, level).field;                                                      \
    }                                                                                                  \
    static decltype(TroopLevelConfig::field) operation(TagEnum troop, int32_t level) {                 \
        return Level(troop, level).field;                                                              \
    }
#include "battle/army/TroopValues.inc"
#undef TROOP_VALUE
    static int32_t GetUpgradeXP(TagEnum troop, int32_t level, TagEnum nation) { return Level(troop, nation, level).xp; }
    static int32_t GetUpgradeXP(TagEnum troop, int32_t level) { return Level(troop, level).xp; }
    static float GetPersistentAttackRadius(TagEnum troop, int32_t level);
    static float GetMaxLevelAttackSpeed(TagEnum troop, TagEnum nation);
    static float GetTroopNetworkEffectCap(TagEnum troop, TagEnum effectType, int32_t level);
    static bool IsStealth(TagEnum troop) { return Level(troop, GetUpgradeLevel(troop)).stealth; }
    static int32_t GetDeployCountUndectable(TagEnum troop);

    // --- texts
#define TROOP_TEXT(operation, usualNation)                                                                        \
    static std::string operation(TagEnum troop, TagEnum nation, int32_t level) {                                  \
        return Level(troop, nation, level).operation();                                                           \
    }                                                                                                             \
    static std::string operation(TagEnum troop, TagEnum nation) {                                                 \
        return operation(troop, nation, GetUpgradeLevel(troop));                                                  \
    }                                                                                                             \
    static std::string operation(TagEnum troop, int32_t level) { return operation(troop, usualNation(), level); } \
    static std::string operation(TagEnum troop) { return operation(troop, usualNation()); }
    TROOP_TEXT(GetDisplayName, HomeNation)
    TROOP_TEXT(GetPreferredTargetDesc, CurrentNation)
    TROOP_TEXT(GetDamageBonusDesc, CurrentNation)
    TROOP_TEXT(GetWeaknessDesc, CurrentNation)
#undef TROOP_TEXT
    std::string GetDescriptionInstance(TagEnum nation) const;
    static std::string GetDescription(TagEnum troop, TagEnum nation, int32_t level);
    static std::string GetDescription(TagEnum troop, int32_t level) {
        return GetDescription(troop, HomeNation(), level);
    }
    static std::string GetDescription(TagEnum troop) { return GetDescription(troop, GetUpgradeLevel(troop)); }

    // --- percent that a player adds (TroopConfigBonuses.cpp); the master is the troop that carried it into battle
    static float GetHealthBonus(const PlayerModel& pm, TagEnum troop, TagEnum troopMasterType);
    static float GetHealthBonus(TagEnum troop);
    static float GetDamageBonus(const PlayerModel& pm, TagEnum troop, TagEnum troopMasterType);
    static float GetDamageBonus(TagEnum troop);
    static int32_t GetUniversityDamageBonus(TagEnum troop);
    static int32_t GetUniversityHealthBonus(TagEnum troop);

    // --- values with the bonuses (TroopConfigStats.cpp)
    static float GetMaxHealthWithBonuses(const PlayerModel& pm, TagEnum troop, TagEnum troopNation, int32_t level,
                                         TagEnum troopMasterType);
    static float GetMaxHealthWithBonusesAtHome(TagEnum troop, TagEnum nation, int32_t level, TagEnum troopMasterType);
    static float GetMaxHealthWithBonusesAtHome(TagEnum troop, int32_t level, TagEnum troopMasterType);
    static float GetMaxLevelMaxHealthWithBonusesAtHome(TagEnum troop, TagEnum troopNation);
    static float GetMaxLevelMaxHealthWithBonuses(TagEnum troop);
    // Without the flat bonus, unlike the health.
    static float GetDamageWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop, TagEnum troopMasterType);
    static float GetDamageWithBonuses(TagEnum troop, TagEnum nation, int32_t level);
    static float GetDamageWithBonuses(TagEnum troop, int32_t level);
    static float GetMaxLevelDamageWithBonuses(TagEnum troop, TagEnum nation);
    static float GetMaxLevelDamageWithBonuses(TagEnum troop);
    static float GetDamageMultiplierWithBonusesForTarget(TagEnum troop, int32_t level, TagEnum target,
                                                         const TroopLevelConfig* levelConfig = nullptr);
    static float GetAttackSpeedWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop);
    static float GetAttackSpeedWithBonuses(TagEnum troop, TagEnum nation, int32_t level);
    static float GetAttackSpeedWithBonuses(TagEnum troop, int32_t level);
    static float GetAttackRadiusWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop);
    static float GetAttackRadiusWithBonuses(TagEnum troop, TagEnum nation, int32_t level);
    static float GetAttackRadiusWithBonuses(TagEnum troop, int32_t level);
    static float GetMultiAttackCountWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop);
    static float GetMultiAttackCountWithBonuses(TagEnum troop, TagEnum nation, int32_t level);
    static int32_t HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(TagEnum troop, TagEnum nation, int32_t level);
    static int32_t HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(TagEnum troop, int32_t level);
    static float GetFirstDeployInSecondsWithBonuses(const PlayerModel& pm, TagEnum troop, int32_t level);
    static float GetDeployCooldownInSecondsWithBonuses(const PlayerModel& pm, TagEnum troop, int32_t level);
    // Expertise adds points, not percent.
    static int32_t GetFlatDamageBonus(const PlayerModel& pm, TagEnum troop, TagEnum nation, int32_t level);
    static int32_t GetFlatDamageBonus(TagEnum troop, TagEnum nation, int32_t level);
    static int32_t GetFlatHPBonus(const PlayerModel& pm, TagEnum troop, TagEnum nation, int32_t level);
    static int32_t GetFlatHPBonus(TagEnum troop, TagEnum nation, int32_t level);
    static TagEnum GetExpertiseDamageTag(TagEnum troop, TagEnum nation, int32_t level);
    static TagEnum GetExpertiseDamageTag(TagEnum troop);
    static TagEnum GetExpertiseHPTag(TagEnum troop, TagEnum nation, int32_t level);
    static TagEnum GetExpertiseHPTag(TagEnum troop);

    // --- researching the next level (TroopConfigCosts.cpp); NULL_TAG stands for the player's nation
    static TagEnum GetResearchCostType(TagEnum troop, TagEnum nation = TagEnum::NULL_TAG);
    static int32_t GetResearchCostAmount(TagEnum troop, TagEnum nation = TagEnum::NULL_TAG);
    static int32_t GetResearchCostAmount(TagEnum troop, const TroopLevelConfig& nextLevelConfig);
    static int32_t GetOriginalResearchCostAmount(TagEnum troop, TagEnum nation = TagEnum::NULL_TAG);
    static int32_t GetOriginalResearchCostAmount(TagEnum troop, const TroopLevelConfig& nextLevelConfig);
    static int32_t ApplyResearchCostDiscount(TagEnum troop, TagEnum resourceCostType, int32_t researchCostAmount);
    static int32_t GetResearchCostPercentDiscount(TagEnum troop, TagEnum nation = TagEnum::NULL_TAG);
    static int32_t GetResearchCostPercentDiscount(TagEnum troop, const TroopLevelConfig* nextLevelConfig);
    static double GetResearchTime(TagEnum troop, const TroopLevelConfig* nextLevelConfig = nullptr);
    static float GetResearchTimeDiscount(TagEnum troop);
    static double GetResearchTimeScale(TagEnum troop);

    // --- training one unit
    static double GetBuildTime(TagEnum troop, TagEnum nation, int32_t level);  // a guided sequence may shorten it
    static double GetBuildTime(TagEnum troop, int32_t level) { return Level(troop, level).buildTime; }
    static TagEnum GetBuildCostType(TagEnum troop, int32_t level) { return Level(troop, level).buildCostType; }
    static int32_t GetBuildCostAmount(TagEnum troop, int32_t level) { return Level(troop, level).buildCostAmount; }
    // The housing that one unit takes.
    static int32_t GetQueueCost(const PlayerModel& pm, TagEnum troop, TagEnum nation, int32_t level);
    static int32_t GetQueueCost(const PlayerModel& pm, TagEnum troop, int32_t level);
    static int32_t GetQueueCost(TagEnum troop, TagEnum nation, int32_t level);
    static int32_t GetQueueCost(TagEnum troop, int32_t level);

  private:
    // Valid until the caches are cleared.
    static const TroopLevelConfig& Level(TagEnum troop, TagEnum nation, int32_t level);
    static const TroopLevelConfig& Level(TagEnum troop, int32_t level) { return Level(troop, CurrentNation(), level); }
    static const TroopLevelConfig& NextLevel(TagEnum troop, TagEnum nation);
    static TagEnum CurrentNation();
    static TagEnum HomeNation();
};

}  // namespace game
