/*
 * Turns the base values of a troop's level into the values a player gets. Health and damage are
 * scaled by the percentages from GetHealthBonus and GetDamageBonus, attack speed is scaled down,
 * and radius, rocket count and deployed units get plain additions. Overloads fill in a missing
 * nation, level config or player and end in one method that does the arithmetic. Methods without a
 * PlayerModel parameter use the player that Main supplies, so they don't suit another player's
 * troops.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopBonusRules.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/ArmySettings.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"

// A level's values with the player's bonuses.
namespace game {

namespace {

// MAX_DEBUFF_AMOUNT is the percent of the base that remains at worst. If it were 20, a base of 500
// with -90 percent would give 100 instead of 50. Without this floor a percent below -100 would
// turn the value negative.
float TroopValueWithBonus(float base, float percent) {
    return std::max(base * (percent + 100) / 100, base * (GlobalVars::MAX_DEBUFF_AMOUNT / 100));
}

// The home player's total of a technology; 0 for a troop that ignores the library.
float TroopTech(TagEnum troop, TagEnum stat) {
    return TroopConfig::ShouldTroopIgnoreLibraryTechs(troop) ? 0 : TotalAsReal(*Main::pm(), stat);
}

// Gate for the flat health and damage bonuses; the tag and the barracks check must both hold.
bool HasExpertise(TagEnum troop) {
    return TroopConfig::HasTag(troop, TagEnum::barracks_troop) && TroopConfig::IsBarracksUnit(troop);
}

// Percentage points to take off the attack speed value. The first match decides, so the order
// matters for a kind that also has the mrl tag. For heavytank the artifact stat goes through
// TroopTech too, and is lost along with the technology if the troop ignores the library.
float AttackSpeedReduction(TagEnum troop) {
    if (troop == GENERAL_WITH_TECHS) return TroopTech(troop, TagEnum::TECH_PETRA_ATTACK_SPEED_BONUS);
    if (TroopConfig::HasTag(troop, TagEnum::mrl)) return TroopTech(troop, TagEnum::TECH_MRL_ATTACK_SPEED_BONUS);
    if (troop == TagEnum::rangedsiege) return TroopTech(troop, TagEnum::TECH_RANGEDSIEGE_ATTACK_SPEED_BONUS);
    if (troop != TagEnum::heavytank) return 0;
    return TroopTech(troop, TagEnum::TECH_HEAVYTANK_ATTACK_SPEED_BONUS) +
           TroopTech(troop, TagEnum::artifactMod_IncreaseAttackSpeed_HeavyTanks);
}

// An amount to add to the damage multiplier, not a percent. The attack_heli and machinegun bonuses
// hold against any target, while bazooka needs a world war and one of the three armored targets.
float MultiplierFromTechs(TagEnum troop, TagEnum target) {
    if (troop == TagEnum::attack_heli) return TroopTech(troop, TagEnum::TECH_ATTACK_HELI_MULTIPLIER_BONUS);
    if (troop == TagEnum::machinegun) return TroopTech(troop, TagEnum::TECH_MACHINE_GUN_MULTIPLIER_BONUS);
    const bool isArmored = target == TagEnum::building || target == TagEnum::heavytank || target == TagEnum::wall;
    if (troop != TagEnum::bazooka || !isArmored || !BattleMgr::IsWorldWar()) return 0;
    return TroopTech(troop, TagEnum::TECH_WAR_BAZOOKA_MULTIPLIER_BONUS);
}

// Seconds, not percent. Scouts are left out of the transport stat because their cooldown is cut by
// a percentage in GetDeployCooldownInSecondsWithBonuses. The apc saving is added on top of
// whatever the transport stat gave.
float DeploySecondsSaved(const PlayerModel& pm, TagEnum troop) {
    float seconds = 0;
    if (!Util::IsScoutType(troop) && Util::IsTransportType(troop))
        seconds = TotalAsReal(pm, TagEnum::TECH_TRANSPORT_COOLDOWN_BONUS);
    if (troop == TagEnum::apc) seconds += TotalAsReal(pm, TagEnum::TECH_APC_DEPLOYMENT_COOLDOWN_REDUCTION);
    return seconds;
}

}  // namespace

// The flat bonus is added after the percentage and isn't scaled by it: 1000 health with 20 percent
// and 50 flat gives 1250, not 1260. It also lies outside the floor for debuffs.
float TroopConfig::GetMaxHealthWithBonuses(const PlayerModel& pm, TagEnum troop, TagEnum troopNation, int32_t level,
                                           TagEnum troopMasterType) {
    return TroopValueWithBonus(GetMaxHealth(troop, troopNation, level), GetHealthBonus(pm, troop, troopMasterType)) +
           static_cast<float>(GetFlatHPBonus(pm, troop, troopNation, level));
}

float TroopConfig::GetMaxHealthWithBonusesAtHome(TagEnum troop, TagEnum nation, int32_t level,
                                                 TagEnum troopMasterType) {
    return GetMaxHealthWithBonuses(*Main::pm(), troop, nation, level, troopMasterType);
}

float TroopConfig::GetMaxHealthWithBonusesAtHome(TagEnum troop, int32_t level, TagEnum troopMasterType) {
    return GetMaxHealthWithBonusesAtHome(troop, CurrentNation(), level, troopMasterType);
}

// Passes no master troop, so the health that an apc adds to its soldiers isn't included.
float TroopConfig::GetMaxLevelMaxHealthWithBonusesAtHome(TagEnum troop, TagEnum troopNation) {
    return GetMaxHealthWithBonusesAtHome(troop, troopNation, GetMaxLevel(troop), TagEnum::NULL_TAG);
}

float TroopConfig::GetMaxLevelMaxHealthWithBonuses(TagEnum troop) {
    return GetMaxLevelMaxHealthWithBonusesAtHome(troop, CurrentNation());
}

// Unlike health, the result leaves out the flat expertise bonus; a caller that needs it must add
// GetFlatDamageBonus.
float TroopConfig::GetDamageWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop, TagEnum troopMasterType) {
    return TroopValueWithBonus(levelConfig.damage, GetDamageBonus(*Main::pm(), troop, troopMasterType));
}

float TroopConfig::GetDamageWithBonuses(TagEnum troop, TagEnum nation, int32_t level) {
    return GetDamageWithBonuses(Level(troop, nation, level), troop, TagEnum::NULL_TAG);
}

float TroopConfig::GetDamageWithBonuses(TagEnum troop, int32_t level) {
    return GetDamageWithBonuses(troop, CurrentNation(), level);
}

float TroopConfig::GetMaxLevelDamageWithBonuses(TagEnum troop, TagEnum nation) {
    return GetDamageWithBonuses(troop, nation, GetMaxLevel(troop));
}

float TroopConfig::GetMaxLevelDamageWithBonuses(TagEnum troop) {
    return GetDamageWithBonuses(troop, GetMaxLevel(troop));
}

// A null levelConfig means the config is looked up for the given level. Technology and general
// bonuses are added to the config's multiplier.
float TroopConfig::GetDamageMultiplierWithBonusesForTarget(TagEnum troop, int32_t level, TagEnum target,
                                                           const TroopLevelConfig* levelConfig) {
    const PlayerModel& pm = *Main::pm();
    float multiplier = (levelConfig ? *levelConfig : Level(troop, level)).GetDamageMultiplierForTarget(target);
    multiplier += MultiplierFromTechs(troop, target);
    if (GetType(troop) == TagEnum::general)
        multiplier += TotalAsReal(pm, TagEnum::TECH_GENERAL_BONUS_DAMAGE_AGAINST_GENERALS);
    // The soldier bonus is a percentage of the multiplier rather than an addition: 1.5 with 20
    // percent gives 1.8.
    if (troop != TagEnum::soldier) return multiplier;
    return multiplier * ((TotalAsReal(pm, TagEnum::TECH_SOLDIER_BONUS_DAMAGE_AGAINST_DEFENDER_INFANTRY) + 100) / 100);
}

// A bonus makes the returned number smaller: 2 with a reduction of 25 gives 1.5. Reductions of 100
// or more give 0, never a negative value.
float TroopConfig::GetAttackSpeedWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop) {
    return levelConfig.attackSpeed * (std::max(100 - AttackSpeedReduction(troop), 0.0f) / 100);
}

float TroopConfig::GetAttackSpeedWithBonuses(TagEnum troop, TagEnum nation, int32_t level) {
    return GetAttackSpeedWithBonuses(Level(troop, nation, level), troop);
}

float TroopConfig::GetAttackSpeedWithBonuses(TagEnum troop, int32_t level) {
    return GetAttackSpeedWithBonuses(Level(troop, level), troop);
}

// The technology is added in the same unit as the radius, so a radius of 8 with a bonus of 2 gives
// 10.
float TroopConfig::GetAttackRadiusWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop) {
    if (troop != TagEnum::lightsiege) return levelConfig.attackRadius;
    return levelConfig.attackRadius + TroopTech(troop, TagEnum::TECH_HIGH_EXPLOSIVES_MORTAR_RANGE_BONUS);
}

float TroopConfig::GetAttackRadiusWithBonuses(TagEnum troop, TagEnum nation, int32_t level) {
    return GetAttackRadiusWithBonuses(Level(troop, nation, level), troop);
}

float TroopConfig::GetAttackRadiusWithBonuses(TagEnum troop, int32_t level) {
    return GetAttackRadiusWithBonuses(Level(troop, level), troop);
}

// Returned as a float because the technology total is a real number, so the count may carry a
// fraction.
float TroopConfig::GetMultiAttackCountWithBonuses(const TroopLevelConfig& levelConfig, TagEnum troop) {
    const float more = troop == TagEnum::mrl ? TroopTech(troop, TagEnum::TECH_MRL_ROCKET_AMOUNT_BONUS) : 0;
    return static_cast<float>(levelConfig.multiAttackCount) + more;
}

float TroopConfig::GetMultiAttackCountWithBonuses(TagEnum troop, TagEnum nation, int32_t level) {
    return GetMultiAttackCountWithBonuses(Level(troop, nation, level), troop);
}

// Adds a whole number of units for apc and leaves other troops at their config value. The nation
// and level affect the base count, not the bonus.
int32_t TroopConfig::HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(TagEnum troop, TagEnum nation, int32_t level) {
    const int32_t units = GetNumUnitsDeployedPerUse(troop, nation, level);
    if (troop != TagEnum::apc) return units;
    return units + Main::GetCurrentPlayerModel()->GetTotalStat(TagEnum::TECH_APC_UNIT_COUNT_BONUS);
}

int32_t TroopConfig::HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(TagEnum troop, int32_t level) {
    return HomeCallOnly_GetNumUnitsDeployedPerUseWithBonuses(troop, CurrentNation(), level);
}

float TroopConfig::GetFirstDeployInSecondsWithBonuses(const PlayerModel& pm, TagEnum troop, int32_t level) {
    return static_cast<float>(GetFirstDeployInSeconds(troop, level)) - DeploySecondsSaved(pm, troop);
}

// The scout percentage is applied before the seconds are subtracted. A cooldown of 60 becomes 45
// for a scout with 25 percent, and 50 for a transport that saves 10 seconds.
float TroopConfig::GetDeployCooldownInSecondsWithBonuses(const PlayerModel& pm, TagEnum troop, int32_t level) {
    const float percent = Util::IsScoutType(troop) ? TotalAsReal(pm, TagEnum::TECH_SCOUT_DEPLOY_COOLDOWN_BONUS) : 0;
    return GetDeployCooldownInSeconds(troop, level) * ((100 - percent) / 100) - DeploySecondsSaved(pm, troop);
}

// The expertise tag is built only once the troop has passed HasExpertise; other troops get 0
// without a lookup.
int32_t TroopConfig::GetFlatDamageBonus(const PlayerModel& pm, TagEnum troop, TagEnum nation, int32_t level) {
    return HasExpertise(troop) ? pm.GetTotalStat(GetExpertiseDamageTag(troop, nation, level)) : 0;
}

int32_t TroopConfig::GetFlatDamageBonus(TagEnum troop, TagEnum nation, int32_t level) {
    return GetFlatDamageBonus(*Main::pm(), troop, nation, level);
}

// GetMaxHealthWithBonuses already includes this amount, so adding it to that result would count it
// twice.
int32_t TroopConfig::GetFlatHPBonus(const PlayerModel& pm, TagEnum troop, TagEnum nation, int32_t level) {
    return HasExpertise(troop) ? pm.GetTotalStat(GetExpertiseHPTag(troop, nation, level)) : 0;
}

int32_t TroopConfig::GetFlatHPBonus(TagEnum troop, TagEnum nation, int32_t level) {
    return GetFlatHPBonus(*Main::pm(), troop, nation, level);
}

// The stat depends on troop, nation and level together, so a bonus earned for one combination
// isn't necessarily found under another.
TagEnum TroopConfig::GetExpertiseDamageTag(TagEnum troop, TagEnum nation, int32_t level) {
    return Tag::BuildExpertiseDamageTag(troop, GetNationConfigLookup(troop, nation, level));
}

// Uses the home nation and the troop's present upgrade level, whereas the short overloads for
// health and damage use the current nation.
TagEnum TroopConfig::GetExpertiseDamageTag(TagEnum troop) {
    return GetExpertiseDamageTag(troop, HomeNation(), GetUpgradeLevel(troop));
}

TagEnum TroopConfig::GetExpertiseHPTag(TagEnum troop, TagEnum nation, int32_t level) {
    return Tag::BuildExpertiseHPTag(troop, GetNationConfigLookup(troop, nation, level));
}

TagEnum TroopConfig::GetExpertiseHPTag(TagEnum troop) {
    return GetExpertiseHPTag(troop, HomeNation(), GetUpgradeLevel(troop));
}

}  // namespace game
