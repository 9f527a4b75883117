/*
 * Adds up what an owner's techs, boosts, perks and artifacts give to a unit's health, damage,
 * attack speed and damage multiplier. The tables pair a tag with a stat, plus optional conditions
 * and a tag that rules the unit out. AppliesTo tests a row against the unit and AmountFor turns it
 * into a number, while the four public functions walk the tables and add the parts that don't fit
 * a row. Nothing is stored between calls, so a result reflects the owner's totals at that moment.
 */
#include "battle/combat/UnitBonuses.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopBonusRules.h"
#include "battle/combat/TroopHelper.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/ArmySettings.h"
#include "player/PlayerModel.h"
#include "progression/museum/UtilArtifacts.h"
#include "world/entity/EntityController.h"

// The order of the rows matters: sums are floats, and the damage bonus is truncated after every row.
namespace game {
namespace UnitBonuses {
namespace {

using enum TagEnum;
using enum UnitBonus::Condition;

// Matching rows add up: a soldier that is also a barracks_troop, with 20 from its own tech and 10
// from the barracks tech, gets 30 percent. The fourth value prevents doubling. Both decoy rows
// read the same stat, so the second skips a unit that carries the decoy_tank tag. A row with
// NULL_TAG fits units of every kind except those its fourth value rules out.
constexpr UnitBonus HEALTH_BONUSES[] = {
    {soldier, TECH_SOLDIER_HITPOINT_BONUS},
    {soldier, TECH_APC_SPAWN_HP_BONUS, CARRIED},
    {archer, TECH_ARCHER_HITPOINT_BONUS},
    {cavalry, TECH_CAVALRY_HITPOINT_BONUS},
    {rangedcav, TECH_RANGEDCAV_HITPOINT_BONUS},
    {batteringram, TECH_WALLBREAKER_HITPOINT_BONUS},
    {rangedsiege, TECH_RANGEDSIEGE_HITPOINT_BONUS},
    {lightsiege, TECH_LIGHTSIEGE_HITPOINT_BONUS},
    {lightsiege, TECH_HIGH_EXPLOSIVES_MORTAR_HITPOINTS_BONUS},
    {fighter, TECH_FIGHTER_HITPOINT_BONUS},
    {air_unit, TECH_AIR_UNIT_HITPOINT_BONUS},
    {bomber, TECH_BOMBER_HITPOINT_BONUS},
    {transport, TECH_TRANSPORT_HITPOINT_BONUS, ALWAYS, scout},
    {paratrooper, TECH_PARATROOPER_HITPOINT_BONUS},
    {scout, TECH_SCOUT_HITPOINT_BONUS},
    {GENERAL_WITH_TECHS, TECH_PETRA_HITPOINT_BONUS, KIND},
    {general, TECH_GENERAL_HITPOINT_BONUS},
    {supplywagon, TECH_SUPPLY_VEHICLE_HITPOINT_BONUS},
    {bazooka, TECH_BAZOOKA_HITPOINT_BONUS},
    {defender_heavytank, TECH_BUNKER_DEFENDER_HITPOINT_BONUS},
    {coalition_troop, TECH_COALITION_HITPOINT_BONUS},
    {mercenary, TECH_MERCENARY_HITPOINT_BONUS},
    {mercenary, boost_coalition_mercenary_health, ALLIED | BLESSING},
    {mercenary, alliance_perk_war_merc_hp_and_damage, WAR},
    {defender, DEFENDER_HEALTH_BONUS, ALWAYS, general},
    {defender, boost_coalition_defender_health, ALLIED | BLESSING, general},
    {defender_infantry, TECH_DEFENDER_INFANTRY_HITPOINT_BONUS},
    {defender_cavalry, TECH_DEFENDER_CAVALRY_HITPOINT_BONUS},
    {machinegun, TECH_MACHINEGUN_HITPOINT_BONUS},
    {commando, TECH_COMMANDO_HITPOINT_BONUS},
    {heavytank, TECH_HEAVYTANK_HITPOINT_BONUS},
    {oil_barracks_troop, FACTORY_TROOP_HEALTH_BONUS},
    {oil_barracks_troop, boost_coalition_factory_troop_health, ALLIED},
    {air_barracks_troop, AIRSTRIP_TROOP_HEALTH_BONUS},
    {air_barracks_troop, boost_air_unit_hitpoints},
    {air_barracks_troop, boost_coalition_airplane_health, ALLIED},
    {decoy_tank, TECH_DECOY_HITPOINT_BONUS},
    {decoy_soldier, TECH_DECOY_HITPOINT_BONUS, ALWAYS, decoy_tank},
    {NULL_TAG, TECH_TROOP_HITPOINT_BONUS, ALWAYS, air_unit},
    {barracks_troop, boost_attack_hitpoints, BLESSING, decoy_troop},
    {barracks_troop, TECH_BARRACKS_TROOP_HITPOINT_BONUS, ALWAYS, decoy_troop},
    {barracks_troop, boost_coalition_barracks_troop_health, ALLIED | BLESSING, decoy_troop},
    {attack_heli, TECH_ATTACK_HELI_HEALTH_BONUS},
    {support_heli, TECH_TACTICAL_HELICOPTER_HITPOINTS_BONUS},
    {apc, TECH_APC_HEALTH_BONUS},
    {mrl, TECH_MRL_HITPOINT_BONUS},
    {general, boost_coalition_general_health},
    {defender, alliance_perk_war_defender_hp_and_damage, WAR},
    {defender, alliance_perk_war_defender_hp, WAR},
    {troop, alliance_perk_war_troop_hp_and_damage, WAR},
    {troop, alliance_perk_war_troop_hp, WAR},
    {coalition_troop, alliance_perk_war_coalition_troop_hp_and_damage, WAR},
    {armoredcar, TECH_WAR_ARMORED_CAR_HITPOINT_BONUS, WAR},
    {bazooka, TECH_WAR_BAZOOKA_HITPOINT_BONUS, WAR},
    {transport, TECH_WAR_TRANSPORT_HITPOINT_BONUS, WAR},
    {bomber, TECH_WAR_BOMBER_HITPOINT_BONUS, WAR},
    {barracks_troop, war_barracks_boost_hitpoints, WAR},
    {air_barracks_troop, war_airstrip_boost_hitpoints, WAR},
    {oil_barracks_troop, war_factory_boost_hitpoints, WAR},
    {mercenary, war_mercenary_boost_hitpoints, WAR},
    {general, war_generals_boost_hitpoints, WAR},
};
// Kept out of the table because Health adds it after the artifacts, and moving it would change the
// order of the float sum.
constexpr UnitBonus HEALTH_OF_TRAP_VEHICLES{spawned_afv, TECH_TRAP_AFV_SPAWN_HEALTH_BONUS};

// Separate from the techs below because units that ignore the library still get it.
constexpr UnitBonus DAMAGE_OF_INTERCEPTORS{defender_interceptor, TECH_GCI_RADAR_AIRCRAFT_DAMAGE_BONUS, KIND};

// Not for units that ignore the library.
constexpr UnitBonus DAMAGE_TECHS[] = {
    {supplywagon, TECH_SUPPLYWAGON_HEAL_BONUS},
    {uses_extended_supply_ai, TECH_SUPPLYWAGON_HEAL_BONUS, ALWAYS, supplywagon},
    {soldier, TECH_SOLDIER_ATTACK_BONUS},
    {archer, TECH_ARCHER_ATTACK_BONUS},
    {cavalry, TECH_CAVALRY_ATTACK_BONUS},
    {rangedcav, TECH_RANGEDCAV_ATTACK_BONUS},
    {rangedsiege, TECH_RANGEDSIEGE_ATTACK_BONUS},
    {lightsiege, TECH_LIGHTSIEGE_ATTACK_BONUS},
    {lightsiege, TECH_HIGH_EXPLOSIVES_MORTAR_ATTACK_BONUS},
    {GENERAL_WITH_TECHS, TECH_PETRA_ATTACK_BONUS, KIND},
    {general, TECH_GENERAL_ATTACK_BONUS},
    {general, boost_coalition_general_attack, ALLIED},
    {mercenary, TECH_MERCENARY_ATTACK_BONUS},
    {mercenary, alliance_perk_war_merc_hp_and_damage, WAR},
    {defender, DEFENDER_ATTACK_BONUS, ALWAYS, general},
    {defender_infantry, TECH_DEFENDER_INFANTRY_ATTACK_BONUS},
    {defender_cavalry, TECH_DEFENDER_CAVALRY_ATTACK_BONUS},
    {defender_heavytank, TECH_BUNKER_DEFENDER_ATTACK_BONUS},
    {batteringram, TECH_WALLBREAKER_ATTACK_BONUS},
    {machinegun, TECH_MACHINE_GUNNER_ATTACK_BONUS},
    {heavytank, TECH_HEAVYTANK_ATTACK_BONUS},
    {bazooka, TECH_BAZOOKA_ATTACK_BONUS},
    {fighter, TECH_FIGHTER_ATTACK_BONUS},
    {bomber, TECH_BOMBER_ATTACK_BONUS},
    {oil_barracks_troop, FACTORY_TROOP_ATTACK_BONUS},
    {paratrooper, TECH_PARATROOPER_DAMAGE_BONUS},
    {attack_heli, TECH_ATTACK_HELI_DAMAGE_BONUS},
    {apc, TECH_APC_ATTACK_BONUS},
    {mrl, TECH_MRL_ATTACK_BONUS},
    {coalition_troop, TECH_COALITION_ATTACK_BONUS},
    {armoredcar, TECH_ARMORED_CAR_DAMAGE_BONUS},
    {defender, alliance_perk_war_defender_hp_and_damage, WAR},
    {defender, alliance_perk_war_defender_damage, WAR},
    {troop, alliance_perk_war_troop_hp_and_damage, WAR},
    {troop, alliance_perk_war_troop_damage, WAR},
    {coalition_troop, alliance_perk_war_coalition_troop_hp_and_damage, WAR},
    {barracks_troop, war_barracks_boost_damage, WAR},
    {air_barracks_troop, war_airstrip_boost_damage, WAR},
    {oil_barracks_troop, war_factory_boost_damage, WAR},
    {mercenary, war_mercenary_boost_damage, WAR},
    {general, war_generals_boost_damage, WAR},
    {armoredcar, TECH_WAR_ARMORED_CAR_ATTACK_BONUS, WAR},
    {bazooka, TECH_WAR_BAZOOKA_ATTACK_BONUS, WAR},
    {paratrooper, TECH_WAR_PARATROOPER_ATTACK_BONUS, WAR},
    {bomber, TECH_WAR_BOMBER_ATTACK_BONUS, WAR},
    {barracks_troop, boost_attack_damage, BLESSING},
    {barracks_troop, TECH_BARRACKS_TROOP_ATTACK_BONUS},
    {spawned_afv, TECH_TRAP_AFV_SPAWN_DAMAGE_BONUS},
};

// These also reach units that ignore the library. The second row skips supply wagons, so a unit
// with both tags gets the healing boost once.
constexpr UnitBonus DAMAGE_BOOSTS[] = {
    {supplywagon, boost_coalition_supply_wagon_healing, ALLIED | BLESSING},
    {uses_extended_supply_ai, boost_coalition_supply_wagon_healing, ALLIED | BLESSING, supplywagon},
    {mercenary, boost_coalition_mercenary_attack, ALLIED | BLESSING},
    {defender, boost_coalition_defender_attack, ALLIED | BLESSING, general},
    {oil_barracks_troop, boost_coalition_factory_troop_attack, ALLIED},
    {barracks_troop, boost_coalition_barracks_troop_attack, ALLIED | BLESSING},
    {air_barracks_troop, AIRSTRIP_TROOP_ATTACK_BONUS},
    {NULL_TAG, TECH_APC_DEPLOYED_UNIT_ATTACK_BONUS, CARRIED},
};

// Only the last row that applies counts.
constexpr UnitBonus ATTACK_SPEED_BONUSES[] = {
    {rangedsiege, TECH_RANGEDSIEGE_ATTACK_SPEED_BONUS},        {mrl, TECH_MRL_ATTACK_SPEED_BONUS},
    {rangedsiege, boost_coalition_siege_attack_speed, ALLIED}, {lightsiege, boost_coalition_siege_attack_speed, ALLIED},
    {GENERAL_WITH_TECHS, TECH_PETRA_ATTACK_SPEED_BONUS, KIND},
};

// These amounts are added to a multiplier and aren't percentages. The table doesn't know the
// target: GetDamageMultiplierForEntityTarget adds the sum to the config entries that match it.
constexpr UnitBonus DAMAGE_MULTIPLIER[] = {
    {machinegun, TECH_MACHINE_GUN_MULTIPLIER_BONUS},
    {attack_heli, TECH_ATTACK_HELI_MULTIPLIER_BONUS},
    {bazooka, TECH_WAR_BAZOOKA_MULTIPLIER_BONUS, WAR},
    {general, TECH_GENERAL_BONUS_DAMAGE_AGAINST_GENERALS},
};

float Total(const TroopHelper& unit, TagEnum stat) {
    return static_cast<float>(unit.ec.OwnerTotal(stat));
}

// Rows that don't apply contribute 0, so they need no check here.
float Sum(std::span<const UnitBonus> rows, const TroopHelper& unit) {
    float sum = 0;
    for (const UnitBonus& row : rows) sum += row.AmountFor(unit);
    return sum;
}

// The artifacts of the defender weaken the attacker's units, not those that allies gave for the defence. Null at home.
const PlayerModel* OpposingDefender(const EntityController& unit) {
    const PlayerModel* defender = Main::IsAtPeacefulHome() ? nullptr : BattleMgr::GetDefenderModel();
    // For the defender's own units the answer is null, so their owner's artifacts don't weaken
    // them.
    return defender != unit.pm ? defender : nullptr;
}

// The setting is the share that must remain, not the share that may be lost. If it were 20, the
// lowest bonus would be -80 percent.
int LowestPercent() {
    return -engine::RoundTowardZero(100 - GlobalVars::MAX_DEBUFF_AMOUNT);
}

}  // namespace

float Health(const TroopHelper& unit) {
    // Units that ignore the library get no health change at all, not even from artifacts. Damage
    // is different: it skips only its table of techs.
    if (unit.IgnoresLibraryTechs()) return 0;
    const EntityController& ec = unit.ec;
    // With 30 from the rows, 10 from the owner's artifacts and 25 taken by the defender's, the
    // bonus is 15.
    const float bonus = Sum(HEALTH_BONUSES, unit) + Util::GetArtifactHealthBonus(ec.pm, ec.entityId) -
                        Util::GetArtifactHealthReduction(OpposingDefender(ec), ec.entityId);
    // The floor comes last, so the trap bonus can first make up for a reduction.
    return std::max(bonus + HEALTH_OF_TRAP_VEHICLES.AmountFor(unit), static_cast<float>(LowestPercent()));
}

int Damage(const TroopHelper& unit) {
    const EntityController& ec = unit.ec;
    int bonus = 0;
    // Fractions are lost at each step instead of being carried along: from 10, adding 0.6 twice
    // leaves 10, while a plain float sum would reach 11.2. Merging two calls can therefore change
    // the result.
    const auto add = [&bonus](float amount) { bonus = engine::RoundTowardZero(static_cast<float>(bonus) + amount); };
    add(DAMAGE_OF_INTERCEPTORS.AmountFor(unit));
    if (!unit.IgnoresLibraryTechs())
        for (const UnitBonus& row : DAMAGE_TECHS) add(row.AmountFor(unit));
    for (const UnitBonus& row : DAMAGE_BOOSTS) add(row.AmountFor(unit));
    // Both are needed: the bonus must have been earned, and the owner must still play that nation.
    if (Total(unit, STAT_GERMAN_VICTORY_BONUS_EARNED) > 0 && ec.pm->GetNation() == GERMANY)
        add(Total(unit, STAT_GERMAN_VICTORY_ATTACK_BONUS));
    // A negative total counts as 0, so this stat can't lower the damage.
    add(std::max(Total(unit, PEACE_TREATY_CANCEL_ATTACK_BONUS), 0.0f));
    add(Util::GetArtifactDamageBonus(ec.pm, ec.entityId));
    if (const PlayerModel* defending = OpposingDefender(ec)) {
        // Subtracted as a step of its own, so it is also cut to a whole number.
        add(-Util::GetArtifactDamageReduction(defending, ec.entityId));
        const PlayerModel* attacking = BattleMgr::GetAttackerModel();
        // The airstrip reduction is read from the defender's totals and hits only aircraft that
        // the attacking player owns. The artifact reduction above also reaches units of other
        // owners that face this defender.
        if (ec.HasTag(air_barracks_troop) && attacking && attacking->id() == ec.GetOwnerPlayerId())
            add(-TotalAsReal(*defending, boost_coalition_defender_reduce_damage_airstrip));
    }
    // The limit is applied once, at the end, so the running bonus may dip below it and recover in
    // later steps.
    return std::max(bonus, LowestPercent());
}

float AttackSpeed(const TroopHelper& unit) {
    float bonus = 0;
    if (!unit.IgnoresLibraryTechs()) {
        if (unit.ec.HasTag(heavytank))
            bonus = Total(unit, TECH_HEAVYTANK_ATTACK_SPEED_BONUS) +
                    Total(unit, artifactMod_IncreaseAttackSpeed_HeavyTanks);
        for (const UnitBonus& row : ATTACK_SPEED_BONUSES)
            if (row.AppliesTo(unit)) bonus = Total(unit, row.stat);
    }
    // Added on top of the value chosen above, and also for generals that ignore the library.
    if (unit.IsGeneral() && unit.IsQuickMarch()) bonus += Total(unit, alliance_perk_general_rally_speed);
    return bonus;
}

// Doesn't check whether the unit ignores the library; HelpGetDamageBonusModifierWithBonuses does
// that before it calls.
float DamageMultiplier(const TroopHelper& unit) {
    return Sum(DAMAGE_MULTIPLIER, unit);
}

}  // namespace UnitBonuses

// A row applies only if none of its conditions fails, so combined flags such as ALLIED and WAR
// must both hold. BLESSING isn't tested here, because it changes the amount and not whether the
// row counts.
bool UnitBonus::AppliesTo(const TroopHelper& unit) const {
    const EntityController& ec = unit.ec;
    // With KIND the unit's own id must equal the tag. Otherwise carrying the tag is enough, and
    // NULL_TAG fits every unit.
    if (conditions & KIND ? ec.entityId != tag : tag != TagEnum::NULL_TAG && !ec.HasTag(tag)) return false;
    if (unless != TagEnum::NULL_TAG && ec.HasTag(unless)) return false;
    // Looks at the stored kind of the master, which SetMaster records.
    if (conditions & CARRIED && unit.GetMasterKind() != TagEnum::apc) return false;
    // Home is ruled out before the coalition and world war questions, so those are asked only away
    // from it.
    if (conditions & (ALLIED | WAR) && Main::IsAtPeacefulHome()) return false;
    if (conditions & ALLIED && !Main::ShouldApplyCoalitions()) return false;
    return !(conditions & WAR) || BattleMgr::IsWorldWar();
}

float UnitBonus::AmountFor(const TroopHelper& unit) const {
    if (!AppliesTo(unit)) return 0;
    const auto amount = static_cast<float>(unit.ec.OwnerTotal(stat));
    // BLESSING scales the owner's total by a multiplier for this unit and stat: a total of 20 with
    // a multiplier of 1.5 counts as 30.
    return conditions & BLESSING ? Util::GetJanissaryBoostsMultiplier(unit.ec.entityId, stat) * amount : amount;
}

}  // namespace game
