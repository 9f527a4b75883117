/*
 * Adds up percentage points for one troop from tables that pair a test on the troop with a stat of
 * the player. The overloads taking a PlayerModel combine the tables with blessings and artifacts,
 * then subtract what the defender's artifacts take away. Their result is a plain sum that may be
 * negative; TroopValueWithBonus turns it into health or damage and applies the floor. The short
 * overloads fill in the home player and no master troop. The university methods run smaller tables
 * through the same summing and cut the result to a whole number.
 */
#include "app/Main.h"
#include "battle/army/TroopBonusRules.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/museum/UtilArtifacts.h"

// The percent that technologies, boosts and artifacts add to a troop's health and damage.
namespace game {
namespace {
namespace TroopBonuses {

using enum TagEnum;
using enum TroopBonusRule::Test;

// Read only for troops that don't ignore library technologies. Tests overlap, so a troop can
// collect from several rows: lightsiege has two rows with different stats, and a kind may also
// carry a tag or type listed elsewhere. The two decoy kinds share one stat.
constexpr TroopBonusRule HEALTH_TECHS[] = {
    {NOT_TAGGED, air_unit, TECH_TROOP_HITPOINT_BONUS},
    {TAGGED, soldier, TECH_SOLDIER_HITPOINT_BONUS},
    {KIND, rangedsiege, TECH_RANGEDSIEGE_HITPOINT_BONUS},
    {KIND, cavalry, TECH_CAVALRY_HITPOINT_BONUS},
    {KIND, rangedcav, TECH_RANGEDCAV_HITPOINT_BONUS},
    {KIND, archer, TECH_ARCHER_HITPOINT_BONUS},
    {KIND, batteringram, TECH_WALLBREAKER_HITPOINT_BONUS},
    {KIND, fighter, TECH_FIGHTER_HITPOINT_BONUS},
    {CATEGORY, type_air, TECH_AIR_UNIT_HITPOINT_BONUS},
    {KIND, paratrooper, TECH_PARATROOPER_HITPOINT_BONUS},
    {KIND, bomber, TECH_BOMBER_HITPOINT_BONUS},
    {KIND, transport, TECH_TRANSPORT_HITPOINT_BONUS},
    {KIND, scout, TECH_SCOUT_HITPOINT_BONUS},
    {KIND, GENERAL_WITH_TECHS, TECH_PETRA_HITPOINT_BONUS},
    {TYPE, general, TECH_GENERAL_HITPOINT_BONUS},
    {TYPE, mercenary, TECH_MERCENARY_HITPOINT_BONUS},
    {TAGGED, barracks_troop, TECH_BARRACKS_TROOP_HITPOINT_BONUS, decoy_troop},
    {KIND, machinegun, TECH_MACHINEGUN_HITPOINT_BONUS},
    {KIND, commando, TECH_COMMANDO_HITPOINT_BONUS},
    {KIND, lightsiege, TECH_LIGHTSIEGE_HITPOINT_BONUS},
    {KIND, lightsiege, TECH_HIGH_EXPLOSIVES_MORTAR_HITPOINTS_BONUS},
    {KIND, heavytank, TECH_HEAVYTANK_HITPOINT_BONUS},
    {KIND, defender_cavalry, TECH_DEFENDER_CAVALRY_HITPOINT_BONUS},
    {KIND, decoy_tank, TECH_DECOY_HITPOINT_BONUS},
    {KIND, decoy_soldier, TECH_DECOY_HITPOINT_BONUS},
    {KIND, apc, TECH_APC_HEALTH_BONUS},
    {KIND, support_heli, TECH_TACTICAL_HELICOPTER_HITPOINTS_BONUS},
    {KIND, attack_heli, TECH_ATTACK_HELI_HEALTH_BONUS},
    {TAGGED, mrl, TECH_MRL_HITPOINT_BONUS},
    {TAGGED, supplywagon, TECH_SUPPLY_VEHICLE_HITPOINT_BONUS},
    {TAGGED, bazooka, TECH_BAZOOKA_HITPOINT_BONUS, defender},
    {TAGGED, defender_heavytank, TECH_BUNKER_DEFENDER_HITPOINT_BONUS},
    {TAGGED, coalition_troop, TECH_COALITION_HITPOINT_BONUS},
    {TAGGED, defender, DEFENDER_HEALTH_BONUS},
};

// Summed outside the library check, so a troop that ignores technologies still gets these. The two
// type_air rows read different stats and add to each other.
constexpr TroopBonusRule HEALTH_BOOSTS[] = {
    {CATEGORY, type_air, AIRSTRIP_TROOP_HEALTH_BONUS},
    {CATEGORY, type_air, boost_air_unit_hitpoints},
    {TAGGED, oil_barracks_troop, FACTORY_TROOP_HEALTH_BONUS},
    {TYPE, general, boost_coalition_general_health},
};

// Counts only during a world war, on top of the other health tables. The library check doesn't
// cover it, so even the rows with TECH_ stats reach troops that ignore technologies.
constexpr TroopBonusRule HEALTH_IN_WAR[] = {
    {TAGGED, barracks_troop, war_barracks_boost_hitpoints, decoy_troop},
    {CATEGORY, type_air, war_airstrip_boost_hitpoints},
    {TAGGED, oil_barracks_troop, war_factory_boost_hitpoints},
    {TYPE, mercenary, war_mercenary_boost_hitpoints},
    {TYPE, general, war_generals_boost_hitpoints},
    {TAGGED, armoredcar, TECH_WAR_ARMORED_CAR_HITPOINT_BONUS},
    {TAGGED, bazooka, TECH_WAR_BAZOOKA_HITPOINT_BONUS},
    {TAGGED, transport, TECH_WAR_TRANSPORT_HITPOINT_BONUS},
    {TAGGED, bomber, TECH_WAR_BOMBER_HITPOINT_BONUS},
};

// The supply wagon's healing percent is kept here, so it comes out of GetDamageBonus like any
// damage percent. As with health, lightsiege collects from two rows.
constexpr TroopBonusRule DAMAGE_TECHS[] = {
    {KIND, uses_extended_supply_ai, TECH_SUPPLYWAGON_HEAL_BONUS},
    {KIND, supplywagon, TECH_SUPPLYWAGON_HEAL_BONUS},
    {TAGGED, soldier, TECH_SOLDIER_ATTACK_BONUS},
    {KIND, rangedsiege, TECH_RANGEDSIEGE_ATTACK_BONUS},
    {KIND, cavalry, TECH_CAVALRY_ATTACK_BONUS},
    {KIND, rangedcav, TECH_RANGEDCAV_ATTACK_BONUS},
    {KIND, archer, TECH_ARCHER_ATTACK_BONUS},
    {KIND, batteringram, TECH_WALLBREAKER_ATTACK_BONUS},
    {KIND, GENERAL_WITH_TECHS, TECH_PETRA_ATTACK_BONUS},
    {TYPE, general, TECH_GENERAL_ATTACK_BONUS},
    {TYPE, mercenary, TECH_MERCENARY_ATTACK_BONUS},
    {TYPE, defender_heavytank, TECH_BUNKER_DEFENDER_ATTACK_BONUS},
    {KIND, paratrooper, TECH_PARATROOPER_DAMAGE_BONUS},
    {KIND, machinegun, TECH_MACHINE_GUNNER_ATTACK_BONUS},
    {KIND, bazooka, TECH_BAZOOKA_ATTACK_BONUS},
    {KIND, fighter, TECH_FIGHTER_ATTACK_BONUS},
    {KIND, bomber, TECH_BOMBER_ATTACK_BONUS},
    {KIND, defender_cavalry, TECH_DEFENDER_CAVALRY_ATTACK_BONUS},
    {KIND, heavytank, TECH_HEAVYTANK_ATTACK_BONUS},
    {KIND, lightsiege, TECH_LIGHTSIEGE_ATTACK_BONUS},
    {KIND, lightsiege, TECH_HIGH_EXPLOSIVES_MORTAR_ATTACK_BONUS},
    {KIND, apc, TECH_APC_ATTACK_BONUS},
    {KIND, attack_heli, TECH_ATTACK_HELI_DAMAGE_BONUS},
    {TAGGED, mrl, TECH_MRL_ATTACK_BONUS},
    {TAGGED, barracks_troop, TECH_BARRACKS_TROOP_ATTACK_BONUS},
    {TYPE, defender, DEFENDER_ATTACK_BONUS},
    {TAGGED, defender_heavytank, TECH_BUNKER_DEFENDER_ATTACK_BONUS},
    {TAGGED, coalition_troop, TECH_COALITION_ATTACK_BONUS},
    {TAGGED, armoredcar, TECH_ARMORED_CAR_DAMAGE_BONUS},
};

// GetDamageBonus starts from this table before it looks at the library check, so moving a row from
// here to DAMAGE_TECHS would take it away from troops that ignore technologies.
constexpr TroopBonusRule DAMAGE_BOOSTS[] = {
    {TAGGED, defender_interceptor, TECH_GCI_RADAR_AIRCRAFT_DAMAGE_BONUS},
    {TAGGED, air_barracks_troop, AIRSTRIP_TROOP_ATTACK_BONUS},
    {TAGGED, oil_barracks_troop, FACTORY_TROOP_ATTACK_BONUS},
};

// The barracks_troop row names no decoy_troop, unlike the one in HEALTH_IN_WAR. GetDamageBonus
// likewise grants the blessing without a decoy check.
constexpr TroopBonusRule DAMAGE_IN_WAR[] = {
    {TAGGED, barracks_troop, war_barracks_boost_damage},
    {CATEGORY, type_air, war_airstrip_boost_damage},
    {TAGGED, oil_barracks_troop, war_factory_boost_damage},
    {TYPE, mercenary, war_mercenary_boost_damage},
    {TYPE, general, war_generals_boost_damage},
    {TAGGED, armoredcar, TECH_WAR_ARMORED_CAR_ATTACK_BONUS},
    {TAGGED, bazooka, TECH_WAR_BAZOOKA_ATTACK_BONUS},
    {TAGGED, paratrooper, TECH_WAR_PARATROOPER_ATTACK_BONUS},
    {TAGGED, bomber, TECH_WAR_BOMBER_ATTACK_BONUS},
};

// The stats that university skills affect.
constexpr TroopBonusRule UNIVERSITY_HEALTH[] = {
    {KIND, rangedsiege, TECH_RANGEDSIEGE_HITPOINT_BONUS},
    {KIND, lightsiege, TECH_LIGHTSIEGE_HITPOINT_BONUS},
    {KIND, heavytank, TECH_HEAVYTANK_HITPOINT_BONUS},
    {KIND, defender_cavalry, TECH_DEFENDER_CAVALRY_HITPOINT_BONUS},
};

// These four rows also stand in DAMAGE_TECHS, just as the health rows above stand in HEALTH_TECHS.
// The university result is therefore a part of the full bonus, and adding it to GetDamageBonus
// would count it twice.
constexpr TroopBonusRule UNIVERSITY_DAMAGE[] = {
    {KIND, rangedsiege, TECH_RANGEDSIEGE_ATTACK_BONUS},
    {KIND, lightsiege, TECH_LIGHTSIEGE_ATTACK_BONUS},
    {KIND, heavytank, TECH_HEAVYTANK_ATTACK_BONUS},
    {KIND, defender_cavalry, TECH_DEFENDER_CAVALRY_ATTACK_BONUS},
};

// The player's total is scaled by a factor that depends on both the kind and the stat. A total of
// 20 with a factor of 1.5 gives 30 percentage points.
float Blessing(const PlayerModel& pm, TagEnum kind, TagEnum stat) {
    return Util::GetJanissaryBoostsMultiplier(kind, stat) * TotalAsReal(pm, stat);
}

// Fractions are dropped after summing, not per row: two stats of 0.6 make 1.2 and return 1, where
// cutting each one first would return 0. The player is the home player.
int32_t FromUniversity(std::span<const TroopBonusRule> rules, TagEnum kind) {
    if (TroopConfig::ShouldTroopIgnoreLibraryTechs(kind)) return 0;
    return engine::RoundTowardZero(TroopBonusRule::Sum(rules, *Main::pm(), kind));
}

// Whether the units fight against the artifacts of a city's defender.
bool IsOpponentOfDefender(const PlayerModel& owner) {
    // Owners are compared by address, so the caller must pass the model object that BattleMgr
    // holds; a copy of the defender's model would count as an opponent. At a peaceful home the
    // defender isn't asked for.
    return !Main::IsAtPeacefulHome() && BattleMgr::GetDefenderModel() != &owner;
}

}  // namespace TroopBonuses
}  // namespace

// Sources are added, not compounded: 10 points from technologies and 20 from boosts give 30, which
// turns 1000 health into 1300 rather than 1320. The troopMasterType is the troop that brought this
// one, or NULL_TAG.
float TroopConfig::GetHealthBonus(const PlayerModel& pm, TagEnum troop, TagEnum troopMasterType) {
    float bonus = 0;
    if (!ShouldTroopIgnoreLibraryTechs(troop)) {
        bonus += TroopBonusRule::Sum(TroopBonuses::HEALTH_TECHS, pm, troop);
        // Needs both an apc as master and the soldier tag. It sits inside the library check, so a
        // soldier that ignores technologies gets nothing from it.
        if (troopMasterType == TagEnum::apc && Util::KindHasTag(troop, TagEnum::soldier))
            bonus += TotalAsReal(pm, TagEnum::TECH_APC_SPAWN_HP_BONUS);
    }
    // Decoys are kept out although they may carry the barracks_troop tag, in line with the
    // decoy_troop entry in the barracks rows of the health tables.
    if (HasTag(troop, TagEnum::barracks_troop) && !HasTag(troop, TagEnum::decoy_troop))
        bonus += TroopBonuses::Blessing(pm, troop, TagEnum::boost_attack_hitpoints);
    bonus += TroopBonusRule::Sum(TroopBonuses::HEALTH_BOOSTS, pm, troop);
    if (BattleMgr::IsWorldWar()) bonus += TroopBonusRule::Sum(TroopBonuses::HEALTH_IN_WAR, pm, troop);
    bonus += Util::GetArtifactHealthBonus(&pm, troop);
    // Reductions come off the same sum, so they can outweigh the bonuses: 15 points against a
    // reduction of 40 leave -25. No limit is applied here, since the floor depends on the base
    // value.
    if (TroopBonuses::IsOpponentOfDefender(pm))
        bonus -= Util::GetArtifactHealthReduction(BattleMgr::GetDefenderModel(), troop);
    return bonus;
}

// Built like GetHealthBonus, with the same additive points, but the conditions differ in places,
// so a change to one method shouldn't be copied blindly to the other.
float TroopConfig::GetDamageBonus(const PlayerModel& pm, TagEnum troop, TagEnum troopMasterType) {
    float bonus = TroopBonusRule::Sum(TroopBonuses::DAMAGE_BOOSTS, pm, troop);
    if (!ShouldTroopIgnoreLibraryTechs(troop)) bonus += TroopBonusRule::Sum(TroopBonuses::DAMAGE_TECHS, pm, troop);
    if (BattleMgr::IsWorldWar()) bonus += TroopBonusRule::Sum(TroopBonuses::DAMAGE_IN_WAR, pm, troop);
    if (HasTag(troop, TagEnum::barracks_troop))
        bonus += TroopBonuses::Blessing(pm, troop, TagEnum::boost_attack_damage);
    // Unlike the apc term for health, this one needs no soldier tag and stands outside the library
    // check.
    if (troopMasterType == TagEnum::apc) bonus += TotalAsReal(pm, TagEnum::TECH_APC_DEPLOYED_UNIT_ATTACK_BONUS);
    bonus += Util::GetArtifactDamageBonus(&pm, troop);
    if (TroopBonuses::IsOpponentOfDefender(pm))
        bonus -= Util::GetArtifactDamageReduction(BattleMgr::GetDefenderModel(), troop);
    return bonus;
}

// With NULL_TAG as master, the apc term can't apply, so the result describes a troop deployed on
// its own.
float TroopConfig::GetHealthBonus(TagEnum troop) {
    return GetHealthBonus(*Main::pm(), troop, TagEnum::NULL_TAG);
}

float TroopConfig::GetDamageBonus(TagEnum troop) {
    return GetDamageBonus(*Main::pm(), troop, TagEnum::NULL_TAG);
}

// Whole percentage points for the home player; 0 for a troop that ignores library technologies or
// matches none of the rows.
int32_t TroopConfig::GetUniversityDamageBonus(TagEnum troop) {
    return TroopBonuses::FromUniversity(TroopBonuses::UNIVERSITY_DAMAGE, troop);
}

int32_t TroopConfig::GetUniversityHealthBonus(TagEnum troop) {
    return TroopBonuses::FromUniversity(TroopBonuses::UNIVERSITY_HEALTH, troop);
}

}  // namespace game
