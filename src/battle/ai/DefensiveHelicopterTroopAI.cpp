/*
 * Flies a defending helicopter: it picks an attacker, flies to a spot from which to fire, and
 * shoots whenever its cooldown allows. Think runs the whole cycle in each step, while searches,
 * attack orders and rallies to a unit all pass through OnTargetFound, which sets the target and a
 * single waypoint. A finished attack keeps the target unless it died or escaped. Dropping a target
 * also clears the attack cooldown.
 */
#include "battle/ai/DefensiveHelicopterTroopAI.h"

#include "app/Main.h"
#include "battle/ai/HeliTroopAI.h"
#include "battle/ai/TroopSpreader.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/IsoBody.h"

namespace game {

DefensiveHelicopterTroopAI::DefensiveHelicopterTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : UnitAI(troop, attackHelper, Family::DefendingHelicopter), m_targetSelector(troop) {
    m_waypointer.InitHeliParams(troop.turningSpeed(), troop.attackRadius());
}

void DefensiveHelicopterTroopAI::OnAddedToSimulation() {
    UnitAI::OnAddedToSimulation();
    m_waypointer.InitHeliParams(troop.turningSpeed(), troop.attackRadius());
    TakeOff();
    HeliTroopAI::InitTransport(troop);
}

// Unlike other units, it can attack a new target at once.
void DefensiveHelicopterTroopAI::ResetForNewTarget() {
    UnitAI::ResetForNewTarget();
    attackCooldown = 0;
}

void DefensiveHelicopterTroopAI::Think() {
    // The carrier is ticked before the recovery check, so it goes on during recovery.
    TickCarrier();
    if (IsRecovering()) return;
    m_searchCooldown -= Main::FIXED_UPDATE_TIME;
    // The search for a replacement waits until the next step.
    if (m_currentTarget.IsDead()) return ResetForNewTarget();
    if (!m_currentTarget.IsSet()) SearchForNewTarget();

    EntityController* target = m_currentTarget.Get();
    const bool inRange = target && Util::AttackerRangeCheck2D(*target, ec, troop.attackRadius());
    // In range, it may fire while still flying. Out of range, it fires only after it has arrived
    // and stopped, so a target slightly beyond the radius doesn't leave it hanging idle.
    const bool attacks = target && attackCooldown <= 0 && (inRange || (HasArrived() && !m_isMoving));
    if (attacks) Attack(*target);
    // Being in range is enough to stop, even when the cooldown still prevents a shot.
    MoveOrStop(!attacks && !inRange && !HasArrived() && !IsHeldByCooldown());
    if (IsRallyOver()) ResetForNewTarget();
}

void DefensiveHelicopterTroopAI::SearchForNewTarget() {
    // The cooldown starts only after a search that found nothing, so a helicopter that loses its
    // target needn't wait for one.
    if (m_searchCooldown > 0 || m_isRallying) return;
    if (EntityController* target = m_targetSelector.PickTargetDefensiveAirHover())
        OnTargetFound(*target);
    else
        m_searchCooldown = SEARCH_AGAIN_COOLDOWN;
}

void DefensiveHelicopterTroopAI::OnTargetFound(EntityController& target) {
    SetCurrentTarget(target);
    m_waypointer.SetAllWaypointsForPath({TroopSpreader::RequestPosition(ec, target, Position(), troop.attackRadius())});
}

void DefensiveHelicopterTroopAI::Attack(EntityController& target) {
    BeginAttack(target);
    attackHelper.HeliAttack(FinishAttack());
    attackCooldown = WithAttackSpeedEffects(troop.GetAttackSpeedWithBonuses());
    m_waypointer.ResetHeliState();  // it has turned to its target, and must turn back before it flies on
}

void DefensiveHelicopterTroopAI::OnFinishedAttack() {
    m_isAttacking = false;
    if (m_currentTarget.IsDead() || HasTargetEscaped(troop.attackRadius())) ResetForNewTarget();
}

void DefensiveHelicopterTroopAI::SetAttackTarget(EntityController& target) {
    // An earlier attack order or a rally takes precedence over a new order.
    if (target.IsDead() || m_isRallying || m_attackTargetSet) return;
    ResetForNewTarget();
    m_attackTargetSet = true;
    OnTargetFound(target);
}

void DefensiveHelicopterTroopAI::Rally(engine::Vector3 position) {
    m_isRallying = true;
    ResetForNewPathing();
    m_waypointer.SetAllWaypointsForPath({position});
}

void DefensiveHelicopterTroopAI::Rally(EntityController& target, const Action& onTargetFoundDead) {
    if (target.IsDead()) {
        // A dead target still gives a place to fly to, so the rally goes ahead before the caller
        // is told.
        Rally(target.isobody->position());
        if (onTargetFoundDead) onTargetFoundDead();
        return;
    }
    m_isRallying = true;
    // This must precede OnTargetFound, which lays the new waypoint.
    ResetForNewPathing();
    OnTargetFound(target);
}

}  // namespace game
