/*
 * Extends the ground defender with volleys and a preference in targets. Think replaces the base
 * version and leaves the firing to m_specialAttacks: Start opens an attack and ContinueVolley
 * carries it on in each step, while m_isAttacking marks the time between. Target upkeep, stance
 * and ability timer still come from the base class. Dropping a target is passed on to
 * m_specialAttacks as well.
 */
#include "battle/ai/DefensiveSoldierTroopExtendedAI.h"

#include "app/Main.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopHelper.h"

namespace game {

void DefensiveSoldierTroopExtendedAI::OnAddedToSimulation() {
    DefensiveSoldierTroopAI::OnAddedToSimulation();
    m_specialAttacks.OnAddedToSimulation();
    m_specialAttacks.OnTargetDropped();  // the burst count depends on the unit's level, which is known only now
}

void DefensiveSoldierTroopExtendedAI::Reset() {
    DefensiveSoldierTroopAI::Reset();
    m_specialAttacks.Reset();
}

void DefensiveSoldierTroopExtendedAI::ResetForNewTarget() {
    DefensiveSoldierTroopAI::ResetForNewTarget();
    m_specialAttacks.OnTargetDropped();
}

UnitNodeCostData DefensiveSoldierTroopExtendedAI::GetUnitNodeCostData() const {
    UnitNodeCostData costs = DefensiveSoldierTroopAI::GetUnitNodeCostData();
    // Only the category differs from the base class; the prices stay the same.
    costs.mCategory = FloodSearchCategory::Invalid;
    return costs;
}

void DefensiveSoldierTroopExtendedAI::Think() {
    // This comes before every return, so special attacks count down even while the unit falls or
    // recovers.
    m_specialAttacks.CountDown();
    if (TickFall()) return;
    TickCarrier();
    const bool isSpecial = m_specialAttacks.HasSpecialAttacks();
    if (IsRecovering() && !isSpecial) return;
    m_searchCooldown -= Main::FIXED_UPDATE_TIME;
    // A running special attack isn't cut short because its target died or left.
    if (!(isSpecial && m_isAttacking) && !KeepUpTarget()) return;
    const Stance stance = JudgeStance();
    // Giving up waits until the attack is over, for the same reason.
    if (stance.givesUp && !m_isAttacking) return ResetForNewTarget();
    const bool attacks = stance.attacks && !m_isAttacking;
    if (attacks) {
        EntityController& target = *m_currentTarget.Get();
        BeginAttack(target);
        // The volley is given a position, not the target itself.
        m_specialAttacks.Start(UnitQueries::PositionOf(target), m_attackSpeed);
    }
    // Called after Start, so a new volley can begin in the same step.
    m_specialAttacks.ContinueVolley(false);
    const bool isBusy = attacks || attackCooldown >= 0 || m_isAttacking;
    // A rally overrides the cooldown and a running attack, so the unit walks on.
    MoveOrStop(!stance.canStrike && (m_isRallying || !isBusy));
    if (IsRallyOver()) ResetForNewTarget();
    TickGeneralAbility();
}

EntityController* DefensiveSoldierTroopExtendedAI::PickTarget() const {
    const TagEnum preferred = troop.preferredTargetOnDefense();
    const auto isPreferred = [preferred](const EntityController& attacker) {
        if (preferred == TagEnum::air_and_hover_units) return attacker.IsAirUnit() || attacker.IsAirHoverUnit();
        return attacker.HasTag(preferred);
    };
    // Preference comes before distance: a preferred attacker 20 cells away is chosen over another
    // 3 cells away. Only when none exists does the base class pick the nearest.
    if (preferred != TagEnum::NULL_TAG)
        if (EntityController* target = UnitQueries::FindNearest(TagEnum::player_troop, Position(), isPreferred))
            return target;
    return DefensiveSoldierTroopAI::PickTarget();
}

void DefensiveSoldierTroopExtendedAI::OnTargetFound(const TargetSelectorSearchResult& result) {
    if (result.target) troop.CheckSetShouldUseDualAttack(result.target);
    DefensiveSoldierTroopAI::OnTargetFound(result);
}

void DefensiveSoldierTroopExtendedAI::OnFinishedAttack() {
    troop.useCastOnAttackVariants = false;
    DefensiveSoldierTroopAI::OnFinishedAttack();
}

}  // namespace game
