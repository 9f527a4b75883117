/*
 * Answers questions about the loaded settings without changing them. Most table lookups go through
 * SettingAt, which replaces a position outside the table with a fallback, or through SettingOfAge,
 * which first turns an age into a position. An empty table therefore yields fallbacks and no
 * invalid access. Some answers also depend on the home player or the road level, which come from
 * SettingsHooks at the time of the call.
 */
#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GlobalVarsHooks.h"
#include "config/tags/TagEnum.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// The bounds are compared as signed numbers, so a negative position is caught too. In a table of 3
// entries the positions 0 to 2 are valid, and -1 or 3 gives otherwise.
template <class T>
T SettingAt(const std::vector<T>& table, int64_t position, T otherwise) {
    return position >= 0 && position < std::ssize(table) ? table[static_cast<size_t>(position)] : otherwise;
}

// Ages count from 1.
template <class T>
T SettingOfAge(const std::vector<T>& table, int32_t age, T otherwise = {}) {
    // Widened before the subtraction, so even the smallest int32_t cannot overflow. Age 1 reads
    // position 0, and age 0 becomes -1 and gives the fallback.
    return SettingAt(table, int64_t{age} - 1, otherwise);
}

// Without a home player the stat is 0, which callers treat as no bonus.
int32_t HomePlayerStat(TagEnum stat) {
    const PlayerModel* player = SettingsHooks().GetHomePlayer();
    return player ? SettingsHooks().GetTotalStat(*player, stat) : 0;
}

}  // namespace

bool GlobalVars::AllowMapEditor() {
    return ALLOW_MAP_EDITOR;
}
int32_t GlobalVars::GetMaximumAllowedAge() {
    return MAXIMUM_ALLOWED_AGE;
}
int32_t GlobalVars::GetTroopQueueOverflowAmount() {
    return troopQueueOverflowAmount;
}
int32_t GlobalVars::GetMaxClaimableInventoryTroops() {
    return maxClaimableInventoryTroops;
}
int32_t GlobalVars::GetDefenderTechTankThreshold() {
    return defender_tech_tank_threshold;
}
int32_t GlobalVars::GetDefenderTechTankReduction() {
    return defender_tech_tank_reduction;
}
int32_t GlobalVars::GetDefenderBlessingTankThreshold() {
    return defender_blessing_tank_threshold;
}
int32_t GlobalVars::GetDefenderBlessingTankReduction() {
    return defender_blessing_tank_reduction;
}
int32_t GlobalVars::GetFrenchExtraDonationCap() {
    return m_frenchExtraDonationCap;
}
int32_t GlobalVars::GeneralCooldownCostDivisor() {
    // A setting of 0 becomes 1, so the result can be used as a divisor.
    return m_generalCooldownCostDivisor ? m_generalCooldownCostDivisor : 1;
}

int32_t GlobalVars::AgeLevelReqs(int32_t age) {
    return SettingOfAge(m_ageLevelReqs, age);
}
int32_t GlobalVars::HouseHealth(int32_t age) {
    // An age outside the table gets the health of age 1, or 0 if the table is empty.
    return SettingOfAge(m_houseHealth, age, SettingOfAge(m_houseHealth, 1));
}
int32_t GlobalVars::EstateHealth(int32_t age) {
    return SettingOfAge(m_estateHealth, age, SettingOfAge(m_estateHealth, 1));
}
int32_t GlobalVars::huntingDamage(int32_t age) {
    return SettingOfAge(m_huntingDamageAgeConfigs, age);
}
int32_t GlobalVars::nextMatchCostAmount(int32_t age) {
    return SettingOfAge(m_nextMatchConfigs, age);
}
int32_t GlobalVars::GetWonderReplaceCitizens(int32_t age) {
    return SettingOfAge(m_wonder_replace_citizens, age);
}
double GlobalVars::GetWonderReplaceTime(int32_t age) {
    return SettingOfAge(m_wonder_replace_time, age) * 60;
}
int32_t GlobalVars::GetAllianceXPWarBaseDefeated(int32_t age) {
    return SettingOfAge(m_alliance_xp_war_base_defeated, age);
}

int32_t GlobalVars::GetLevelForAge(int32_t age) {
    for (const auto& [mappedAge, level] : mapPlayerAgeToTroopLevel)
        if (mappedAge == age) return level;
    // Tells an age without a mapping apart from a real level.
    return -1;
}

// The amount that an age adds to the ages before it.
int32_t GlobalVars::GetExpectedBuildingAmount(int32_t age, TagEnum building) {
    // The age itself needs an entry. So -1 means an unknown age, while 0 means a known age that
    // has none of this building so far.
    if (!expected_building_counts.ContainsKey(age)) return -1;
    int32_t amount = 0;
    // Sums over all ages from 1 up to the given one, whatever order the dictionary has. With 2
    // added at age 1, nothing at age 2 and 1 at age 3, the answer for age 3 is 3.
    for (const auto& [addingAge, additions] : expected_building_counts) {
        const int32_t* added = addingAge >= 1 && addingAge <= age ? additions.Find(building) : nullptr;
        if (added) amount += *added;
    }
    return amount;
}

int32_t GlobalVars::GetWonderReplaceCostAmount(int32_t age) {
    const int32_t cost = SettingOfAge(m_wonder_replace_costs, age);
    const int32_t discount = HomePlayerStat(TagEnum::TECH_WONDER_SWAP_BONUS);
    // Also the way out when there is no home player. Otherwise the discount is a percentage: a
    // cost of 1000 with a discount of 25 becomes 750.
    if (discount < 1) return cost;
    return engine::RoundHalfEven(static_cast<float>(cost) * (static_cast<float>(100 - discount) / 100));
}

int32_t GlobalVars::GetNationChangeCostAmount(int32_t changesMade) {
    // Once the changes run past the table, its last entry stays the price: with costs 0, 100 and
    // 200, the fifth change still costs 200. An empty table makes the inner lookup ask for
    // position -1 and gives 0.
    return SettingAt(m_nation_change_costs, changesMade,
                     SettingAt(m_nation_change_costs, std::ssize(m_nation_change_costs) - 1, 0));
}

int32_t GlobalVars::RoadNetworkHealthBonus() {
    const std::optional<int32_t> level = SettingsHooks().GetRoadLevel();
    // Levels below 1 use the first entry, level 3 uses position 2. No level, or one beyond the
    // table, gives no bonus.
    return level ? SettingAt(m_roadNetworkHealthBonus, std::max(1, *level) - 1, 0) : 0;
}

TagEnum GlobalVars::GetCrownSalePackage(const std::string& storeProduct) {
    const TagEnum* package = CrownSalePackageLookup.Find(storeProduct);
    return package ? *package : TagEnum::NULL_TAG;
}

bool GlobalVars::IsTagFunctionalityDisabled(TagEnum tag) {
    // Only these two tags depend on a switch. Any other tag counts as enabled.
    return (tag == TagEnum::parliament && !EnableAllianceLaws) || (tag == TagEnum::trap_ambush_air && !EnableGCIRadar);
}

float GlobalVars::GetLootProtectionByAgeDelta(int32_t attackerAge, int32_t defenderAge) {
    // The age gap is limited to the positions 0 to 5. Attacker age 9 against defender age 2 gives
    // 7 and uses entry 5, while an attacker of lower age uses entry 0.
    return SettingAt(m_lootProtectionByAgeDelta, std::clamp(attackerAge - defenderAge, 0, 5), 0.0f);
}

float GlobalVars::townhallDeltaCoefficient(int32_t delta) {
    // The delta is not clamped here, so a negative one or one past the table gives 0.05.
    return SettingAt(m_townhallDeltaCoefficient, delta, 0.05f);
}
float GlobalVars::GetOilTownhallDeltaCoefficient(int32_t delta) {
    return SettingAt(m_oilTownHallDeltaCoefficient, delta, 0.05f);
}
float GlobalVars::townhallProtectionByLevel(int32_t age) {
    return SettingOfAge(m_townhallProtectionByLevel, age);
}
float GlobalVars::townhallProtectionByLevelWarLootContainer(int32_t age) {
    return SettingOfAge(m_townhallProtectionByLevelWarLootContainer, age);
}
float GlobalVars::GetOilTownhallProtectionByLevel(int32_t age) {
    return SettingOfAge(m_oilTownHallProtectionByLevel, age);
}
int32_t GlobalVars::GetOilCapThatCanBeStolen(int32_t age) {
    return SettingOfAge(m_oilCapThatCanBeStolen, age);
}

int32_t GlobalVars::resourceCapThatCanBeStolen(int32_t age) {
    constexpr int32_t WITHOUT_TABLE = 200000;
    // Tested here and not left to SettingOfAge, so that a missing entry is logged and gets the
    // large fallback, while an entry of 0 is returned as it is.
    if (age >= 1 && age <= std::ssize(m_resourceCapThatCanBeStolen))
        return SettingOfAge(m_resourceCapThatCanBeStolen, age);
    // The placeholders are numbered, not in order: {1} is the reason and {2} the table size.
    DBG::Log(
        "Could not get the stolen resource cap for battle. Looking for age {0}. Our list goes up to {2}. "
        "Exception: {1}",
        DBG::ERROR, DBG::Main, age, "no entry for that age", m_resourceCapThatCanBeStolen.size());
    return WITHOUT_TABLE;
}

int32_t GlobalVars::rubiesDeltaMultiplier(int32_t delta) {
    return SettingAt(m_ageDeltaOverpowerPenaltyRubiesMultiplier, delta, 1);
}
int32_t GlobalVars::rubiesDeltaDivisor(int32_t delta) {
    return SettingAt(m_ageDeltaOverpowerPenaltyRubiesDivisor, delta, 50);
}
int32_t GlobalVars::VictoryStarFragmentAmount(int32_t stars) {
    // The number of stars is the position itself, so the first entry belongs to 0 stars.
    return SettingAt(m_victoryStarFragmentAmount, stars, 2);
}

// The greatest tier below the number counts; of equal tiers the first.
int32_t GlobalVars::GetDefenseReward(int32_t troopsDestroyed) {
    // Starting from 0 means that a tier of 0 or less never counts. The comparison with the number
    // is strict: with tiers 10 and 20, destroying 20 troops still earns the reward of tier 10, and
    // 21 earns that of tier 20. The tiers need not be sorted.
    int32_t reached = 0, reward = 0;
    for (const auto& [tier, amount] : m_defenseRewards)
        if (tier > reached && tier < troopsDestroyed) {
            reached = tier;
            reward = amount;
        }
    return reward;
}

}  // namespace game
