/*
 * Extends the soldier's step with bursts, volleys, casts on attack, melee and a second weapon.
 * Attack passes the target's position and the interval to SpecialAttacks, which calls back into
 * Strike and OnFinishedAttack and sets the cooldown. Think must call CountDown and ContinueVolley
 * in its steps, or a volley would stall. Dropping a target also resets the burst.
 */
#include "battle/ai/SoldierTroopExtendedAI.h"

#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/TurtleShipHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/IsoBody.h"

namespace game {

void SoldierTroopExtendedAI::OnAddedToSimulation() {
    // This draws from the battle's random stream, so its place among other draws decides which
    // number each of them gets.
    m_specialAttacks.OnAddedToSimulation();
    m_specialAttacks.OnTargetDropped();  // the burst count depends on the unit's level, which is known only now
    SoldierTroopAI::OnAddedToSimulation();
    if (troop.castSpell() == TagEnum::trade_turtle_boat && ec.pm) TurtleShipHelper::Summon(*ec.pm);
}

void SoldierTroopExtendedAI::Reset() {
    SoldierTroopAI::Reset();
    m_specialAttacks.Reset();
}

void SoldierTroopExtendedAI::ResetForNewTarget() {
    SoldierTroopAI::ResetForNewTarget();
    m_specialAttacks.OnTargetDropped();
}

UnitNodeCostData SoldierTroopExtendedAI::GetUnitNodeCostData() const {
    UnitNodeCostData costs = SoldierTroopAI::GetUnitNodeCostData();
    costs.mCategory = FloodSearchCategory::Invalid;
    return costs;
}

void SoldierTroopExtendedAI::Think() {
    // Comes before the early returns, so the delay between volley shots also runs while the unit
    // falls or recovers.
    m_specialAttacks.CountDown();
    if (troop.IsDecoy() || TickFall()) return;
    TickCarrier();
    const bool isSpecial = m_specialAttacks.HasSpecialAttacks();
    if (IsRecovering() && !isSpecial) return;
    CountDownClocks();
    // A unit with special attacks skips the target check during an attack, so a volley isn't cut
    // short by it.
    if (!(isSpecial && m_isAttacking) && !KeepUpTarget()) return;
    bool hasAttacked = false;
    if (!m_isAttacking && !AttackIfPossible(hasAttacked)) return;
    // Follows AttackIfPossible, so a volley begun in this step can fire its first shot at once.
    m_specialAttacks.ContinueVolley(true);
    // A cooldown of exactly 0 still counts as busy. A rally overrides all of this, and the unit
    // walks even during an attack.
    const bool isBusy = hasAttacked || attackCooldown >= 0 || m_isAttacking;
    MoveOrStop((m_isRallying || !isBusy) && !HasArrived());
    if (IsRallyOver()) ResetForNewTarget();
}

void SoldierTroopExtendedAI::OnTargetFound(const TargetSelectorSearchResult& result) {
    // The weapon is chosen from the result, because the base class adopts the target only
    // afterwards.
    if (result.target) troop.CheckSetShouldUseDualAttack(result.target);
    SoldierTroopAI::OnTargetFound(result);
}

// Within the melee radius, a ground unit is fought hand to hand, a wall or building only if the
// troop melees buildings, and a hovering air unit not at all.
bool SoldierTroopExtendedAI::ShouldMelee(const EntityController& target) const {
    const bool isStructure = target.IsWall() || target.HasTag(TagEnum::building);
    return !target.IsAirHoverUnit() && (troop.doesMeleeBuildings() || !isStructure) &&
           Util::AttackerRangeCheck2D(target, ec, troop.meleeAttackRadius());
}

void SoldierTroopExtendedAI::Attack(EntityController& target) {
    troop.useMeleeMode = troop.isMeleeAndRanged() && ShouldMelee(target);
    BeginAttack(target);
    m_specialAttacks.Start(target.isobody->position(), troop.GetAttackSpeedWithBonuses());
}

// While the second weapon is in use, its own type decides between mortar and plain attack, and the
// lightsiege tag isn't consulted.
void SoldierTroopExtendedAI::Strike(Action onComplete) {
    if (!troop.HasDualAttack() || !troop.ShouldUseDualAttack())
        SoldierTroopAI::Strike(std::move(onComplete));
    else if (troop.dualAttackType() == TagEnum::dual_attack_type_mortar)
        attackHelper.MortarAttack(std::move(onComplete));
    else
        attackHelper.Attack(std::move(onComplete));
}

void SoldierTroopExtendedAI::OnFinishedAttack() {
    // Ends the variant that SpecialAttacks::Start switched on for an attack that casts.
    troop.useCastOnAttackVariants = false;
    SoldierTroopAI::OnFinishedAttack();
}

void SoldierTroopExtendedAI::OnRallyEffect() {
    if (troop.durationProtectOnRally() >= 1)
        troop.StartProtection(troop.durationProtectOnRally(), troop.percentProtectOnRally());
}

}  // namespace game
