/*
 * Adds up the artifact stats that raise or lower the damage and health of a unit or building. The
 * four functions at the end share one path: SumOfArtifacts sends a building to SumForBuilding and
 * everything else to SumForUnit, and both read the player's totals for the stats that the tables
 * name. Bonuses are returned as summed, while reductions go through a cap. Nothing is stored
 * between calls, so a new kind or stat is mostly a matter of a new row.
 */
#include <algorithm>
#include <array>
#include <span>

#include "config/settings/ArmySettings.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "progression/museum/UtilArtifacts.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

// What artifacts do in battle. One table names the stats of each kind.
namespace game::Util {
namespace ArtifactEffects {
namespace {

// The values are indexes into the stats of the building tables, so the two orders must match.
// SumForUnit also needs both RAISE values to come before the LOWER ones. EFFECTS is their number
// and gives the arrays their size.
enum Effect : size_t { RAISE_DAMAGE, RAISE_HEALTH, LOWER_DAMAGE, LOWER_HEALTH, EFFECTS };

// The stats of a kind of building, by effect.
struct BuildingArtifacts {
    // Compared for equality with the kind that the caller passes, not with the entity's tags.
    TagEnum kind;
    std::array<TagEnum, EFFECTS> stats;
};

// KindButTagForDamage looks at the tag for damage and at the exact kind for health.
enum class Match : uint8_t { Kind, Tag, KindButTagForDamage };  // Tag: also all units with the tag

// The stats of units, by effect. A unit that several rows match gets them all.
struct UnitArtifacts {
    TagEnum tag;
    Match match;
    // Damage first, then health. Two are enough because raising and lowering have a table each.
    // NULL_TAG stands for an effect that the row doesn't have.
    std::array<TagEnum, 2> stats;
};

using enum TagEnum;
// clang-format off
constexpr std::array<TagEnum, EFFECTS> TOWER_ARTIFACTS = {artifactMod_IncreaseDamage_AllTowers, artifactMod_IncreaseHealth_AllTowers, artifactMod_ReducedDamage_AllEnemyTowers, artifactMod_ReducedHealth_AllEnemyTowers};
// Keep one row for each kind: the search stops at the first match, so a second row would have no
// effect. A kind without a row can still get the stats for all towers.
constexpr BuildingArtifacts BUILDING_ARTIFACTS[] = {
    {cannon, {artifactMod_IncreaseDamage_Catapult, artifactMod_IncreaseHealth_Catapult, artifactMod_ReducedDamage_EnemyCatapult, artifactMod_ReducedHealth_EnemyCatapult}},
    {defender_tower_archer, {artifactMod_IncreaseDamage_Tower, artifactMod_IncreaseHealth_Tower, artifactMod_ReducedDamage_EnemyTower, artifactMod_ReducedHealth_EnemyTower}},
    {defender_tower_heavy, {artifactMod_IncreaseDamage_AntiTankGun, artifactMod_IncreaseHealth_AntiTankGun, artifactMod_ReducedDamage_EnemyAntiTankGun, artifactMod_ReducedHealth_EnemyAntiTankGun}},
    {defender_tower_sniper, {artifactMod_IncreaseDamage_SniperTower, artifactMod_IncreaseHealth_SniperTower, artifactMod_ReducedDamage_EnemySniperTower, artifactMod_ReducedHealth_EnemySniperTower}},
    {tower_redoubt, {artifactMod_IncreaseDamage_Redoubt, artifactMod_IncreaseHealth_Redoubt, artifactMod_ReducedDamage_EnemyRedoubt, artifactMod_ReducedHealth_EnemyRedoubt}},
    {tower_air, {artifactMod_IncreaseDamage_AirDefense, artifactMod_IncreaseHealth_AirDefense, artifactMod_ReducedDamage_EnemyAirDefense, artifactMod_ReducedHealth_EnemyAirDefense}},
    {tower_silo, {artifactMod_IncreaseDamage_MissileSilo, artifactMod_IncreaseHealth_MissileSilo, artifactMod_ReducedDamage_EnemyMissileSilo, artifactMod_ReducedHealth_EnemyMissileSilo}},
};
// Rows add up, so one tag may have several. A general gets both of its rows: with 10 from the
// damage stat and 5 from the joint one, the damage bonus is 15. The joint stat fills both columns
// and so counts for health as well.
constexpr UnitArtifacts UNIT_BONUSES[] = {
    {soldier, Match::Kind, {artifactMod_IncreaseDamage_Infantry, artifactMod_IncreaseHealth_Infantry}},
    {archer, Match::Kind, {artifactMod_IncreaseDamage_RangedInfantry, artifactMod_IncreaseHealth_RangedInfantry}},
    {rangedsiege, Match::Kind, {artifactMod_IncreaseDamage_RangedSiege, artifactMod_IncreaseHealth_RangedSiege}},
    {batteringram, Match::Kind, {artifactMod_IncreaseDamage_SiegeInfantry, artifactMod_IncreaseHealth_SiegeInfantry}},
    {rangedcav, Match::Tag, {artifactMod_IncreaseDamage_Raider, artifactMod_IncreaseHealth_Raider}},
    {cavalry, Match::Kind, {artifactMod_IncreaseDamage_HeavyCavalry, artifactMod_IncreaseHealth_HeavyCavalry}},
    {supplywagon, Match::Kind, {artifactMod_IncreaseDamage_SupplyVehicles, artifactMod_IncreaseHealth_SupplyVehicles}},
    {lightsiege, Match::Kind, {artifactMod_IncreaseDamage_MortarInfantry, artifactMod_IncreaseHealth_Mortar}},
    {paratrooper, Match::Kind, {artifactMod_IncreaseDamage_Paratroopers, artifactMod_IncreaseHealth_Paratroopers}},
    {attack_heli, Match::Kind, {artifactMod_IncreaseDamage_Helicopters, artifactMod_IncreaseHealth_Helicopters}},
    {fighter, Match::Kind, {artifactMod_IncreaseDamage_Fighters, artifactMod_IncreaseHealth_Fighters}},
    {bomber, Match::Kind, {artifactMod_IncreaseDamage_Bombers, artifactMod_IncreaseHealth_Bombers}},
    {commando, Match::Kind, {artifactMod_IncreaseDamage_Saboteur, artifactMod_IncreaseHealth_Saboteur}},
    {machinegun, Match::Kind, {artifactMod_IncreaseDamage_MachineGunInfantry, artifactMod_IncreaseHealth_MachineGunInfantry}},
    {heavytank, Match::KindButTagForDamage, {artifactMod_IncreaseDamage_HeavyTank, artifactMod_IncreaseHealth_HeavyTank}},
    {bazooka, Match::Kind, {artifactMod_IncreaseDamage_Bazooka, artifactMod_IncreaseHealth_Bazooka}},
    {armoredcar, Match::Kind, {artifactMod_IncreaseDamage_ArmoredCar, artifactMod_IncreaseHealth_ArmoredCar}},
    {apc, Match::Kind, {artifactMod_IncreaseDamage_APC, artifactMod_IncreaseHealth_APC}},
    {mrl, Match::Kind, {artifactMod_IncreaseDamage_MRL, artifactMod_IncreaseHealth_MRL}},
    {support_heli, Match::Kind, {artifactMod_IncreaseDamage_TacticalHelicopter, artifactMod_IncreaseHealth_TacticalHelicopter}},
    {barracks_troop, Match::Tag, {artifactMod_IncreaseDamage_BarrackUnits, artifactMod_IncreaseHealth_BarrackUnits}},
    {air_barracks_troop, Match::Tag, {artifactMod_IncreaseDamage_AirstripUnits, artifactMod_IncreaseHealth_AirstripUnits}},
    {oil_barracks_troop, Match::Tag, {artifactMod_IncreaseDamage_FactoryUnits, artifactMod_IncreaseHealth_FactoryUnits}},
    {general, Match::Tag, {artifactMod_IncreaseDamage_Generals, artifactMod_IncreaseHealth_Generals}},
    {general, Match::Tag, {artifactMod_IncreaseHealth_IncreaseDamage_Generals, artifactMod_IncreaseHealth_IncreaseDamage_Generals}},
    {defender, Match::Tag, {artifactMod_IncreasedDamage_Defenders, artifactMod_IncreasedHealth_Defenders}},
    {coalition_troop, Match::Tag, {artifactMod_IncreaseDamage_Coalition, NULL_TAG}},
};
// Defenders and coalition troops have no row of their own here, so those tags alone bring no
// reduction.
constexpr UnitArtifacts UNIT_REDUCTIONS[] = {
    {soldier, Match::Kind, {artifactMod_ReducedDamage_Infantry, artifactMod_ReducedHealth_Infantry}},
    {archer, Match::Kind, {artifactMod_ReducedDamage_RangedInfantry, artifactMod_ReducedHealth_RangedInfantry}},
    {rangedsiege, Match::Kind, {artifactMod_ReducedDamage_RangedSiege, artifactMod_ReducedHealth_RangedSiege}},
    {batteringram, Match::Kind, {artifactMod_ReducedDamage_SiegeInfantry, artifactMod_ReducedHealth_SiegeInfantry}},
    {rangedcav, Match::Kind, {artifactMod_ReducedDamage_Raiders, artifactMod_ReducedHealth_Raiders}},
    {cavalry, Match::Kind, {artifactMod_ReducedDamage_HeavyCavalry, artifactMod_ReducedHealth_HeavyCavalry}},
    {supplywagon, Match::Kind, {artifactMod_ReducedDamage_SupplyVehicles, artifactMod_ReducedHealth_SupplyVehicles}},
    {lightsiege, Match::Kind, {artifactMod_ReducedDamage_MortarInfantry, artifactMod_ReducedHealth_MortarInfantry}},
    {paratrooper, Match::Kind, {artifactMod_ReducedDamage_Paratroopers, artifactMod_ReducedHealth_Paratroopers}},
    {attack_heli, Match::Kind, {artifactMod_ReducedDamage_Helicopters, artifactMod_ReducedHealth_Helicopters}},
    {fighter, Match::Kind, {artifactMod_ReducedDamage_Fighters, artifactMod_ReducedHealth_Fighters}},
    {bomber, Match::Kind, {artifactMod_ReducedDamage_Bombers, artifactMod_ReducedHealth_Bombers}},
    {commando, Match::Kind, {artifactMod_ReducedDamage_Saboteur, artifactMod_ReducedHealth_Saboteur}},
    {machinegun, Match::Kind, {artifactMod_ReducedDamage_MachineGunInfantry, artifactMod_ReducedHealth_MachineGunInfantry}},
    {heavytank, Match::Kind, {artifactMod_ReducedDamage_HeavyTank, artifactMod_ReducedHealth_HeavyTank}},
    {bazooka, Match::Kind, {artifactMod_ReducedDamage_Bazooka, artifactMod_ReducedHealth_Bazooka}},
    {armoredcar, Match::Kind, {artifactMod_ReducedDamage_ArmoredCar, artifactMod_ReducedHealth_ArmoredCar}},
    {apc, Match::Kind, {artifactMod_ReducedDamage_APC, artifactMod_ReducedHealth_APC}},
    {mrl, Match::Kind, {artifactMod_ReducedDamage_MRL, artifactMod_ReducedHealth_MRL}},
    {support_heli, Match::Kind, {artifactMod_ReducedDamage_TacticalHelicopter, artifactMod_ReducedHealth_TacticalHelicopter}},
    {barracks_troop, Match::Tag, {artifactMod_ReducedDamage_BarrackUnits, artifactMod_ReducedHealth_BarrackUnits}},
    {air_barracks_troop, Match::Tag, {artifactMod_ReducedDamage_AirUnits, artifactMod_ReducedHealth_AirUnits}},
    {oil_barracks_troop, Match::Tag, {artifactMod_ReducedDamage_FactoryUnits, artifactMod_ReducedHealth_FactoryUnits}},
    {general, Match::Tag, {artifactMod_ReducedDamage_Generals, artifactMod_ReducedHealth_Generals}},
};
// clang-format on

float TotalOf(const PlayerModel& player, TagEnum stat) {
    // NULL_TAG is answered without asking the player, which lets a row leave out an effect.
    return stat == NULL_TAG ? 0 : static_cast<float>(player.GetTotalStat(stat));
}

float SumForBuilding(const PlayerModel& player, TagEnum kind, const EntityController& building, Effect effect) {
    // The stats for all towers and those of the building's own kind are added, not multiplied. For
    // a silo that is a tower, 10 for all towers, 15 for silos and 5 for missiles give a damage
    // bonus of 30.
    float sum = building.IsTower() ? TotalOf(player, TOWER_ARTIFACTS[effect]) : 0;
    const auto* own = std::ranges::find(BUILDING_ARTIFACTS, kind, &BuildingArtifacts::kind);
    if (own != std::end(BUILDING_ARTIFACTS)) sum += TotalOf(player, own->stats[effect]);
    // The missile bonus has no counterpart for health or for the reductions, so it is added here
    // rather than through the table.
    if (kind == tower_silo && effect == RAISE_DAMAGE) sum += TotalOf(player, artifactMod_AllMissiles_DamageBonus);
    return sum;
}

float SumForUnit(const PlayerModel& player, TagEnum kind, Effect effect) {
    // A kind without a config has no tags to look at, so the tag rows pass it by; rows that
    // compare the kind still work.
    const EntityConfig* definition = EntityConfig::Get(kind);
    const bool isDamage = effect == RAISE_DAMAGE || effect == LOWER_DAMAGE;
    const auto matches = [&](const UnitArtifacts& row) {
        // For the heavytank row, another kind that carries the heavytank tag gets the damage stat
        // but not the health stat.
        const bool byTag = row.match == Match::Tag || (row.match == Match::KindButTagForDamage && isDamage);
        return byTag ? definition && definition->HasTag(row.tag) : kind == row.tag;
    };
    float sum = 0;
    // The tables differ in length, so a span gives both choices one type. Their storage is
    // constant and outlives the loop.
    for (const UnitArtifacts& row :
         effect <= RAISE_HEALTH ? std::span<const UnitArtifacts>(UNIT_BONUSES) : UNIT_REDUCTIONS)
        if (matches(row)) sum += TotalOf(player, row.stats[isDamage ? 0 : 1]);
    return sum;
}

float SumOfArtifacts(const PlayerModel* player, TagEnum kind, const EntityController* entity, Effect effect) {
    // Without a player there are no artifacts to count, and the result is 0 for each effect.
    if (!player) return 0;
    // A building's kind passed without its entity is treated as a unit too, and so never reaches
    // the building table.
    if (!entity || !entity->IsBuilding()) return SumForUnit(*player, kind, effect);
    // A building's damage bonus comes from its owner's artifacts, whichever player was passed.
    return SumForBuilding(effect == RAISE_DAMAGE && entity->pm ? *entity->pm : *player, kind, *entity, effect);
}

// Something of the value always remains.
float CappedReduction(float sum) {
    // The setting is what must remain, out of 100: if it were 20, a sum of 95 would become 80 and
    // a sum of 30 would stay. A fraction is cut from the limit, so 20.5 would allow 79.
    return std::min(sum, static_cast<float>(engine::RoundTowardZero(100 - GlobalVars::MAX_DEBUFF_AMOUNT)));
}

}  // namespace
}  // namespace ArtifactEffects

// No upper limit applies to the sum. For a building that has an owner, the given player only has
// to be non-null, as the owner's stats are the ones read.
float GetArtifactDamageBonus(const PlayerModel* player, TagEnum kind, const EntityController* entity) {
    return ArtifactEffects::SumOfArtifacts(player, kind, entity, ArtifactEffects::RAISE_DAMAGE);
}
// Unlike the damage bonus, this reads the given player's stats even for a building, so pass the
// player whose artifacts should count.
float GetArtifactHealthBonus(const PlayerModel* player, TagEnum kind, const EntityController* entity) {
    return ArtifactEffects::SumOfArtifacts(player, kind, entity, ArtifactEffects::RAISE_HEALTH);
}
// The cap is applied to the finished sum, not to single stats: 50 and 45 make 95 before the limit
// cuts them. The stats are those of the given player, not of the entity's owner.
float GetArtifactDamageReduction(const PlayerModel* player, TagEnum kind, const EntityController* entity) {
    return ArtifactEffects::CappedReduction(
        ArtifactEffects::SumOfArtifacts(player, kind, entity, ArtifactEffects::LOWER_DAMAGE));
}
// Has a cap of its own, so a full damage reduction leaves the health reduction untouched.
float GetArtifactHealthReduction(const PlayerModel* player, TagEnum kind, const EntityController* entity) {
    return ArtifactEffects::CappedReduction(
        ArtifactEffects::SumOfArtifacts(player, kind, entity, ArtifactEffects::LOWER_HEALTH));
}

}  // namespace game::Util
