/*
 * Works out how much damage one hit of a unit does to a given target. The percent, flat and siege
 * bonuses are computed by the Init methods when the unit enters the simulation and kept in fields,
 * so GetDamageDoneToTarget gives a full result only after that. From the base damage the amount
 * passes through the bonuses, the target multiplier, the status effects and the protections, and
 * is then held above a floor. A healer's result changes its sign at the very end.
 */
#include "battle/combat/TroopAttackHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UnitBonuses.h"
#include "battle/combat/UtilTargets.h"
#include "battle/combat/WeakenedDamage.h"
#include "config/settings/ArmySettings.h"
#include "core/text/TextFormat.h"
#include "player/PlayerModel.h"
#include "services/devtools/ReplayTester.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The damage formula. The order of its multiplications is part of every stored replay.
namespace game {
namespace {

float LeastDamage(float base) {
    // The floor depends on the base damage alone, so bonuses don't raise it and debuffs don't
    // lower it.
    return GlobalVars::MAX_DEBUFF_AMOUNT / 100 * base;
}

float LessByPercent(float damage, float percent) {
    // 25 percent off 80 leaves 80 * 0.75 = 60. Reductions in a row multiply: 50 percent twice
    // leaves a quarter, not zero.
    return damage * ((100 - percent) / 100);
}

bool IsDefendingTank(const EntityController& unit) {
    if (unit.HasTag(TagEnum::defender_cavalry) || unit.HasTag(TagEnum::defender_heavytank)) return true;
    return unit.HasTag(TagEnum::defender) && (unit.HasTag(TagEnum::cavalry) || unit.HasTag(TagEnum::heavytank));
}

const EntityController* FindHinderingTrap(const EntityController& unit) {
    // The first matching trap wins, so overlapping traps don't add up.
    for (const EntityController::Ref& trap : TagQuery::All(TagEnum::trap_slow))
        if (trap->ShouldDamageReduction() && Util::AttackerRangeCheck(*trap, unit, trap->GetRange())) return trap.Get();
    return nullptr;
}

}  // namespace

TroopAttackHelper::TroopAttackHelper(TroopHelper& owner) : troop(owner), ec(owner.ec) {}

void TroopAttackHelper::Reset() {
    attackTarget = nullptr;
    totalDamageDealt = 0;
}

void TroopAttackHelper::OnAddedToSimulation() {
    constexpr int LAST_LOGGED_AGE = 3;
    projectileHitAnimationSize = troop.PlainConfig().projectileHitAnimationSize;
    InitBonusDamage();
    InitFlatBonusDamage();
    // Units older than LAST_LOGGED_AGE are left out even while a log is on.
    if ((!Main::ShouldBattleLogData() && !Main::ShouldReplayLogData()) || ec.GetAge() > LAST_LOGGED_AGE) return;
    const float estimate = std::max(troop.GetDamageWithBonuses(), LeastDamage(troop.damage()));
    ReplayTester::RecordReplayCall("damage_done", TextFormat::Format("{0}{1} {2}", ec.entityId, ec.battleId, estimate));
}

void TroopAttackHelper::InitBonusDamage() {
    m_bonusDamage = UnitBonuses::Damage(troop);
    const bool hasSiegeBonus = !troop.IgnoresLibraryTechs() && ec.HasTag(TagEnum::soldier);
    m_siegeBonusDamage = hasSiegeBonus ? static_cast<float>(ec.OwnerTotal(TagEnum::TECH_SOLDIER_SIEGE_BONUS)) : 0;
}

void TroopAttackHelper::InitFlatBonusDamage() {
    m_flatBonusDamage =
        ec.pm ? TroopConfig::GetFlatDamageBonus(*ec.pm, ec.entityId, ec.pm->GetNation(), ec.GetLevel()) : 0;
}

// Both damage methods skip the target multiplier for such a ram.
bool TroopAttackHelper::IsSpentRam() const {
    return ec.entityId == TagEnum::batteringram && troop.HasUsedBatteringRamSkill();
}

// Leaves out bonuses, status effects, protections, the floor and the healer's change of sign, so
// it can't stand in for GetDamageDoneToTarget.
float TroopAttackHelper::GetApproximateDamageDoneToTarget_FAST(const EntityController& target) const {
    return IsSpentRam() ? troop.damage() : troop.damage() * troop.GetDamageMultiplierForEntityTarget(target);
}

float TroopAttackHelper::GetDamageDoneToTarget(const EntityController& target) const {
    const float base = troop.damage();
    float percent = GetDamageBonus();
    if (ec.entityId == TagEnum::soldier && target.HasTag(TagEnum::building)) percent += m_siegeBonusDamage;
    // The percentage also raises the flat bonus: base 100, flat 20 and 50 percent give 1.5 * 120 =
    // 180.
    float damage = (percent + 100) / 100 * (base + static_cast<float>(m_flatBonusDamage));
    if (!IsSpentRam()) damage *= troop.GetDamageMultiplierForEntityTarget(target);
    // The floor is applied after this, so such a target gets LeastDamage(base) as its amount.
    if (target.IsAirUnit() && !target.IsVulnerable()) damage = 0;
    damage = std::max(WithProtections(WithStatusEffects(damage, target), target), LeastDamage(base));
    // Negated last, because the floor above compares positive amounts.
    return troop.isHealer ? -damage : damage;
}

float TroopAttackHelper::WithStatusEffects(float damage, const EntityController& target) const {
    if (troop.IsBerserk()) damage *= troop.BerserkDamageBonus();
    // Floats round after each product, so even moving this factor past its neighbour can change
    // the last bits of the result.
    damage *= WeakenedDamageFactor(target);
    if (troop.IsEnraged()) damage *= troop.GetEnragedBoostDamage();
    if (troop.HasAuraDamageBuff()) damage *= (troop.GetAuraDamageBuffAmount() + 100) / 100;
    if (troop.IsSuppressed()) damage *= troop.GetSuppressionDamage();
    if (const float network = troop.GetStackCountTNEAttackBuff(); network > 0) damage *= (network + 100) / 100;
    return damage;
}

float TroopAttackHelper::WithProtections(float damage, const EntityController& target) const {
    if (const float network = target.TNEDamageReduction(); network > 0) damage = LessByPercent(damage, network);
    if (target.HasTroopDamageReduction()) damage = LessByPercent(damage, target.GetPercentReduction(ec.entityId));
    if (target.HasTag(TagEnum::bazooka) && IsDefendingTank(ec) && !troop.IgnoresLibraryTechs())
        damage =
            LessByPercent(damage, static_cast<float>(target.OwnerTotal(TagEnum::TECH_BAZOOKA_TANK_DAMAGE_PROTECTION)));
    // The trap is looked for around the attacker, not the target, and only for units with the
    // player_troop tag.
    if (const EntityController* trap = ec.HasTag(TagEnum::player_troop) ? FindHinderingTrap(ec) : nullptr)
        damage = LessByPercent(damage, static_cast<float>(trap->GetDamageReduction()));
    return damage;
}

}  // namespace game
