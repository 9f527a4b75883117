/*
 * Works out by how many percent a building's maximum health is raised or lowered and stores the
 * result in its BuildingHelper. FindHealthBonus drives the work: it asks one method for each
 * source of bonuses, most of which match the building's tags against a table, and adds their
 * answers to a base of 100. The town hall's road bonus is stored beside the percentage, as it is
 * counted in hit points. GetMaxHitPoints reads both stored values, so a change of technology,
 * boost or alliance has no effect on them until FindHealthBonus runs again.
 */
#include <algorithm>
#include <span>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/ArmySettings.h"
#include "player/PlayerModel.h"
#include "progression/museum/UtilArtifacts.h"
#include "world/boosts/BoostsInRange.h"
#include "world/buildings/BuildingHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"

// The percentage bonus on a building's maximum health.
namespace game {

namespace {

// The stat is looked up in the owner's totals or, for the boost table, among the boosts in range.
// Whether several matching rows add up or the first one wins is decided by the loop that reads a
// table, not by the row.
struct HealthBonusRow {
    TagEnum tag;
    TagEnum stat;
};

// A building of the tag gains the owner's total of the stat; several rows add up.
// clang-format off
constexpr HealthBonusRow HEALTH_BONUSES[] = {
    {TagEnum::defensive, TagEnum::TEMPLE_DEFENSE},
    {TagEnum::food_mine, TagEnum::FARM_HEALTH_BONUS},
    {TagEnum::caravan, TagEnum::CARAVAN_HEALTH_BONUS},
    {TagEnum::food_storage, TagEnum::MILL_HEALTH_BONUS},
    {TagEnum::gold_mine, TagEnum::MARKET_HEALTH_BONUS},
    {TagEnum::trade_good_storage, TagEnum::STOREHOUSE_HEALTH_BONUS},
    {TagEnum::castle, TagEnum::TECH_CASTLE_HITPOINT_BONUS},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_BALLISTA_HITPOINT_BONUS},
    {TagEnum::tower_redoubt, TagEnum::TECH_REDOUBT_HITPOINT_BONUS},
    {TagEnum::defender_tower_archer, TagEnum::TECH_TOWER_HITPOINT_BONUS},
    {TagEnum::cannon, TagEnum::TECH_CANNON_HITPOINT_BONUS},
    {TagEnum::defender_tower_soldier, TagEnum::TECH_GARRISON_HITPOINT_BONUS},
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_STABLE_HITPOINT_BONUS},
    {TagEnum::town_hall, TagEnum::TECH_TOWNCENTER_HITPOINT_BONUS},
    {TagEnum::armory, TagEnum::TECH_BLACKSMITH_HITPOINT_BONUS},
    {TagEnum::temple, TagEnum::TECH_TEMPLE_HITPOINT_BONUS},
    {TagEnum::wall, TagEnum::TECH_WALL_HITPOINT_BONUS},
    {TagEnum::citizen_home, TagEnum::TECH_HOUSE_HITPOINT_BONUS},
    {TagEnum::wonder_forbidden_city, TagEnum::TECH_WONDER_TOWNCENTER_HITPOINT_BONUS},
    {TagEnum::oil_barracks, TagEnum::TECH_FACTORY_BUILDING_HEALTH_BONUS},
    {TagEnum::trap_decoy, TagEnum::TECH_DECOY_TRAP_HITPOINT_BONUS},
    {TagEnum::oil_mine, TagEnum::TECH_OIL_MINE_HITPOINT_BONUS},
    {TagEnum::tower_silo, TagEnum::TECH_TOWER_SILO_HITPOINT_BONUS},
    {TagEnum::defender_tower_elite, TagEnum::TECH_DEFENDER_TOWER_ELITE_HITPOINT_BONUS},
    {TagEnum::tower_air, TagEnum::TECH_TOWER_AIR_HITPOINT_BONUS},
    {TagEnum::power_plant, TagEnum::TECH_POWERPLANT_HITPOINT_BONUS},
    {TagEnum::defender_tower_sniper, TagEnum::TECH_SNIPER_TOWER_HEALTH_BONUS},
};

// Only the first matching row applies.
constexpr HealthBonusRow WONDER_HEALTH_BONUSES[] = {
    {TagEnum::wonder_bronze, TagEnum::TECH_BRONZE_WONDER_HITPOINT_BONUS},
    {TagEnum::wonder_classical, TagEnum::TECH_CLASSICAL_WONDER_HITPOINT_BONUS},
    {TagEnum::wonder_gunpowder, TagEnum::TECH_GUNPOWDER_WONDER_HITPOINT_BONUS},
    {TagEnum::wonder_industrial, TagEnum::TECH_INDUSTRIAL_WONDER_HITPOINT_BONUS},
    {TagEnum::wonder_atomic, TagEnum::TECH_ATOMIC_WONDER_HITPOINT_BONUS},
};
// The first match ends the search here too, so the order of the rows decides for a building with
// two of these tags. The cavalry and soldier tower tags also stand in HEALTH_BONUSES, and such a
// tower gains from both tables.
constexpr HealthBonusRow UNIVERSITY_HEALTH_BONUSES[] = {
    {TagEnum::library, TagEnum::TECH_LIBRARY_HITPOINT_BONUS},
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_DEFENDER_TOWER_CAVALRY_HITPOINT_BONUS},
    {TagEnum::defender_tower_soldier, TagEnum::TECH_DEFENDER_TOWER_SOLDIER_HITPOINT_BONUS},
    {TagEnum::university, TagEnum::TECH_UNIVERSITY_HITPOINT_BONUS},
};

// Bonuses of boosts in range. Walls get them only through a row of their own.
constexpr HealthBonusRow BOOST_HEALTH_BONUSES[] = {
    {TagEnum::defensive, TagEnum::boost_defense_hitpoints},
    {TagEnum::castle, TagEnum::boost_castle_hitpoints},
    {TagEnum::barracks, TagEnum::boost_barracks_hitpoints},
    {TagEnum::wall, TagEnum::boost_wall_hitpoints},
};
// These tags share one boost, which counts once even for a building with several of them. As rows
// of BOOST_HEALTH_BONUSES they would add it once for each matching tag.
constexpr TagEnum STORAGES[] = {
    TagEnum::food_storage, TagEnum::market, TagEnum::gold_storage_2, TagEnum::trade_good_storage, TagEnum::oil_storage,
};

// Bonuses of the owner's alliance coalitions.
constexpr HealthBonusRow COALITION_HEALTH_BONUSES[] = {
    {TagEnum::wall, TagEnum::boost_coalition_wall_health},
    {TagEnum::defensive, TagEnum::boost_coalition_defensive_building_health},
    {TagEnum::tower_air, TagEnum::boost_coalition_air_defense_health},
    {TagEnum::town_hall, TagEnum::boost_coalition_towncenter_health},
};
// As with the storages, a building with more than one of these tags gets the shared coalition
// bonus once.
constexpr TagEnum DEFENDER_FACTORIES[] = {
    TagEnum::defender_tower_soldier, TagEnum::defender_tower_cavalry, TagEnum::defender_tower_elite,
    TagEnum::defender_tower_bazooka,
};

// In battles of a world war.
constexpr HealthBonusRow WAR_HEALTH_BONUSES[] = {
    {TagEnum::gate, TagEnum::TECH_WAR_GATE_HITPOINT_BONUS},
    {TagEnum::bastion, TagEnum::TECH_WAR_BASTION_HITPOINT_BONUS},
    {TagEnum::town_hall, TagEnum::TECH_WAR_TOWNCENTER_HITPOINT_BONUS},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_WAR_BALLISTA_TOWER_HITPOINT_BONUS},
    {TagEnum::defender_tower_soldier, TagEnum::TECH_WAR_GARRISON_HITPOINT_BONUS},
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_WAR_STABLE_HITPOINT_BONUS},
    {TagEnum::defender_tower_archer, TagEnum::TECH_WAR_TOWER_HITPOINT_BONUS},
    {TagEnum::tower_silo, TagEnum::TECH_WAR_MISSILE_SILO_HITPOINT_BONUS},
};
// clang-format on

bool HasOneOf(const EntityController& entity, std::span<const TagEnum> tags) {
    return std::ranges::any_of(tags, [&entity](TagEnum tag) { return entity.HasTag(tag); });
}

// Both conditions count: at the peaceful home the war bonuses stay off, whatever kind of battle
// BattleMgr reports.
bool IsInWorldWarBattle() {
    return !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar();
}

// The artifacts of its owner add to it, those of an attacker take from it.
int GetArtifactHealthChange(const EntityController& building) {
    // There is no attacker at the peaceful home, so the reduction is then asked for with a null
    // model.
    const PlayerModel* attacker = Main::IsAtPeacefulHome() ? nullptr : BattleMgr::GetAttackerModel();
    const float added = Util::GetArtifactHealthBonus(building.pm, building.entityId, &building);
    const float taken = Util::GetArtifactHealthReduction(attacker, building.entityId, &building);
    // Each side loses its fraction before the subtraction: 7.2 added and 2.9 taken give 7 - 2 = 5,
    // not the 4 that rounding the difference would give. The result is negative when the
    // attacker's artifacts outweigh the owner's.
    return engine::RoundTowardZero(added) - engine::RoundTowardZero(taken);
}

}  // namespace

// CONNECTED_ROAD_HP comes from the building's own stats, the rest from the owner's totals. A
// castle that is also tagged defensive gains from two rows: totals of 10 and 15 add 25.
int BuildingHelper::GetStatHealthBonus() const {
    int percent = OwnerTotal(TagEnum::BUILDING_HEALTH_BONUS) + ec.GetStats().Get(TagEnum::CONNECTED_ROAD_HP);
    for (const auto& [tag, stat] : HEALTH_BONUSES)
        if (ec.HasTag(tag)) percent += OwnerTotal(stat);
    // One test for both tags, so the shared oil bonus is added once. An oil mine gets it on top of
    // its own row in the table.
    if (ec.HasTag(TagEnum::oil_mine) || ec.HasTag(TagEnum::oil_storage))
        percent += OwnerTotal(TagEnum::TECH_OIL_BUILDING_HITPOINT_BONUS);
    // The parliament is recognised by its entity id, not by a tag, and so has no row in the table.
    if (ec.entityId == TagEnum::parliament)
        percent +=
            OwnerTotal(TagEnum::parliamentary_defenses_health) + OwnerTotal(TagEnum::TECH_PARLIAMENT_HITPOINT_BONUS);
    return percent;
}

// The general wonder bonus goes to each wonder, and at most one row adds to it. With 10 in general
// and 5 for classical wonders, a classical wonder gets 15, while a wonder that matches no row
// keeps 10.
int BuildingHelper::GetWonderHealthBonus() const {
    if (!ec.HasTag(TagEnum::wonder)) return 0;
    const int percent = OwnerTotal(TagEnum::TECH_WONDER_HITPOINT_BONUS);
    for (const auto& [tag, stat] : WONDER_HEALTH_BONUSES)
        if (ec.HasTag(tag)) return percent + OwnerTotal(stat);
    return percent;
}

int BuildingHelper::GetUniversityHealthBonus() const {
    for (const auto& [tag, stat] : UNIVERSITY_HEALTH_BONUSES)
        if (ec.HasTag(tag)) return OwnerTotal(stat);
    return 0;
}

// The town hall's bonus from the city's roads, in hit points rather than percent.
int BuildingHelper::GetTownHallRoadBonus() const {
    // The percentage scales the flat bonus, not the town hall's health: a flat 500 with 20 percent
    // gives 500 + 20 * 500 / 100 = 600. Without a flat bonus the percentage therefore adds
    // nothing, and a percentage below 1 leaves the flat bonus as it is. The division drops
    // fractions: 50 with 5 percent gives 52.
    if (!ec.HasTag(TagEnum::town_hall)) return 0;
    const int flat = OwnerTotal(TagEnum::ROAD_HEALTH_BONUS) + OwnerTotal(TagEnum::TECH_ROAD_HEALTH_BONUS_FLAT);
    int percent = OwnerTotal(TagEnum::TECH_ROAD_HEALTH_BONUS);
    if (IsInWorldWarBattle()) percent += OwnerTotal(TagEnum::TECH_WAR_ROAD_HITPOINT_BONUS);
    return percent >= 1 ? flat + percent * flat / 100 : flat;
}

// The two alliance perks go to any building in a world war battle; the tags then add to them.
int BuildingHelper::GetWorldWarHealthBonus() const {
    if (!IsInWorldWarBattle()) return 0;
    int percent = OwnerTotal(TagEnum::alliance_perk_war_building_hp_and_damage) +
                  OwnerTotal(TagEnum::alliance_perk_war_base_building_health);
    // Gates and bastions can carry the wall tag as well. They have rows of their own in
    // WAR_HEALTH_BONUSES, so they are kept out of the plain wall bonus.
    if (ec.HasTag(TagEnum::wall) && !ec.HasTag(TagEnum::gate) && !ec.HasTag(TagEnum::bastion))
        percent += OwnerTotal(TagEnum::TECH_WAR_WALL_HITPOINT_BONUS);
    for (const auto& [tag, stat] : WAR_HEALTH_BONUSES)
        if (ec.HasTag(tag)) percent += OwnerTotal(stat);
    return percent;
}

// The general boost, the storage boost and the matching rows add up. A castle tagged defensive,
// with boosts of 10 in general, 5 for defensive buildings and 20 for castles, gets 35.
int BuildingHelper::GetBoostHealthBonus() const {
    int percent = ec.HasTag(TagEnum::wall) ? 0 : BoostsInRange::GetAmount(ec, TagEnum::boost_hitpoints);
    if (HasOneOf(ec, STORAGES)) percent += BoostsInRange::GetAmount(ec, TagEnum::boost_storage_hitpoints);
    for (const auto& [tag, boost] : BOOST_HEALTH_BONUSES)
        if (ec.HasTag(tag)) percent += BoostsInRange::GetAmount(ec, boost);
    return percent;
}

// Coalitions count only away from the peaceful home, and only while Main says that they apply.
int BuildingHelper::GetCoalitionHealthBonus() const {
    if (Main::IsAtPeacefulHome() || !Main::ShouldApplyCoalitions()) return 0;
    int percent = HasOneOf(ec, DEFENDER_FACTORIES) ? OwnerTotal(TagEnum::boost_coalition_defender_factory_health) : 0;
    for (const auto& [tag, stat] : COALITION_HEALTH_BONUSES)
        if (ec.HasTag(tag)) percent += OwnerTotal(stat);
    return percent;
}

void BuildingHelper::FindHealthBonus() {
    // Kept in a variable because the boosts serve twice: they are part of the sum, and they alone
    // decide isBoosted, which colours the health figure in the info window.
    const int boosts = GetBoostHealthBonus();
    isBoosted = boosts > 0;
    // The sources add up and don't multiply: 20 from stats, 10 from boosts and -5 from artifacts
    // make 125 percent. A maximum already cached in a raging battle isn't touched here; it stays
    // until ResetCachedMaxHealth.
    const int percent = 100 + GetStatHealthBonus() + GetWonderHealthBonus() + GetUniversityHealthBonus() + boosts +
                        GetCoalitionHealthBonus() + GetArtifactHealthChange(ec) + GetWorldWarHealthBonus();
    // Stored apart from the percentage, because GetMaxHitPoints adds it after scaling, so that no
    // other bonus enlarges it.
    m_townHallHealthRoadBonus = GetTownHallRoadBonus();
    // Debuffs can't take the health below this share.
    m_healthBonus = std::max(percent, engine::RoundTowardZero(GlobalVars::MAX_DEBUFF_AMOUNT));
}

}  // namespace game
