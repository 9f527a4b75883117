/*
 * Flies a helicopter step by step, with Think choosing the behaviour by the troop's mode. In
 * attack mode it picks a target when it has none, flies to a hover point beside it and fires once
 * it is there and the cooldown has run out. A helicopter with an area attack only sets a flag in
 * Attack; AttackArea then strikes from the following steps on, until ClearPathing takes the flag
 * back.
 */
#include "battle/ai/HeliTroopAI.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/ai/TroopSpreader.h"
#include "battle/combat/APCHelper.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/IsoBody.h"
#include "world/grid/UtilGrid.h"

namespace game {

// A converted defender gets no OnAddedToSimulation, so the constructor sets up the flight too.
HeliTroopAI::HeliTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : AttackerAI(troop, attackHelper, Family::Helicopter), m_targetSelector(troop) {
    m_waypointer.InitHeliParams(troop.turningSpeed(), troop.attackRadius());
    troop.m_currentHelicopterMode = EHelicopterMode::Attack;
}

void HeliTroopAI::OnAddedToSimulation() {
    AttackerAI::OnAddedToSimulation();
    if (IsInBattleWorld()) TakeOff();
    m_waypointer.InitHeliParams(troop.turningSpeed(), troop.attackRadius());
    if (troop.IsSupportHelicopter()) troop.m_currentHelicopterMode = EHelicopterMode::SupportTransport;
    InitTransport(troop);
}

void HeliTroopAI::OnDeath() {
    if (m_apcHelper) m_apcHelper->OnDeath();
}

void HeliTroopAI::ClearPathing() {
    AttackerAI::ClearPathing();
    m_performPersistentAttack = false;
    m_isTravelingToDirectTarget = false;  // a transport that loses its course sets a new one
}

void HeliTroopAI::Think() {
    switch (troop.m_currentHelicopterMode) {
        case EHelicopterMode::SupportTransport:
            return BehaviorTransport();
        case EHelicopterMode::SupportTransportHeal:
        case EHelicopterMode::SupportHeal:
            return BehaviorTransportHealer();
        default:
            return BehaviorAttack();
    }
}

void HeliTroopAI::BehaviorAttack() {
    TickCarrier();
    if (IsRecovering()) return;
    m_searchCooldown -= Main::FIXED_UPDATE_TIME;
    // A step either looks for a target or checks the one it has, so a target found now is first
    // checked for loss in the next step.
    if (!m_currentTarget.IsSet())
        SearchForTarget();
    else if (DropLostTarget())
        return;
    // This isn't held back by attackCooldown, which only limits the calls of Attack below.
    if (m_performPersistentAttack) AttackArea();

    // While the cooldown runs, target stays null, so neither test below can pass and a rally can't
    // end here.
    EntityController* target = attackCooldown <= 0 ? m_currentTarget.Alive() : nullptr;
    const bool isInPosition = target && HasArrived() && !m_isMoving;
    if (isInPosition) m_isRallying = false;
    // A moving target is fired at as soon as it comes into range, even on the way. Any other
    // target has to wait until the helicopter has arrived and stands still.
    const bool attacks =
        isInPosition || (target && target->Moves() && Util::AttackerRangeCheck2D(*target, ec, troop.attackRadius()));
    if (attacks) Attack(*target);
    MoveOrStop(!attacks && !HasArrived() && !IsHeldByCooldown());
    if (IsRallyOver()) ResetForNewTarget();
}

void HeliTroopAI::SearchForTarget() {
    if (m_searchCooldown > 0 || m_isRallying) return;
    if (EntityController* target = m_targetSelector.PickTarget(Position()))
        FindPathToTarget(*target);
    else
        m_searchCooldown = SEARCH_AGAIN_COOLDOWN;
}

void HeliTroopAI::FindPathToTarget(EntityController& target) {
    AdoptTarget(target, nullptr);
    const engine::Vector3 hoverPoint = TroopSpreader::RequestPositionAirHover(target, Position(), troop.attackRadius());
    // If the hover point lies outside the grid, the course leads to the present position, and the
    // helicopter stays where it is.
    m_waypointer.SetAllWaypointsForPath({FloodCell::At(hoverPoint).IsValid() ? hoverPoint : Position()});
}

void HeliTroopAI::FindPath(engine::Vector3 location) {
    if (m_isRallying) m_waypointer.SetAllWaypointsForPath({location});
}

// Hits everything within the attack radius, and the current target even beyond it.
void HeliTroopAI::AttackArea() {
    const auto radius = static_cast<float>(troop.persistentAttackRadius());
    const World::EntityList targets = Util::GetEntitiesInIsoAreaOfType(Position(), radius, TagEnum::attackable);
    EntityController* current = m_currentTarget.Get();
    // The count check keeps the current target from being hit twice when it is within the radius
    // anyway.
    if (current && std::ranges::count(targets->List, current) == 0) targets->List.emplace_back(current);
    if (!targets->List.empty()) attackHelper.HeliRadialAttack(targets->List);
}

void HeliTroopAI::Attack(EntityController& target) {
    BeginAttack(target);
    if (troop.persistentAttackRadius() < 1) {
        attackHelper.HeliAttack(FinishAttack());
    } else if (!m_isRallying) {
        m_performPersistentAttack = true;
        ec.isobody->LookAt(target.isobody->position());
        ec.ChangeDisplayState(TagEnum::attack);
        OnFinishedAttack();
    } else {
        // Only a moving target that came into range during a rally leads here, because arriving in
        // position ends the rally before Attack is called. No area attack starts, but the cooldown
        // below still does.
        m_isAttacking = false;
    }
    attackCooldown = WithAttackSpeedEffects(troop.GetAttackSpeedWithBonuses());
    m_waypointer.ResetHeliState();  // it has turned to its target, and must turn back before it flies on
}

void HeliTroopAI::OnFinishedAttack() {
    m_isAttacking = false;
    if (m_currentTarget.IsDead() || HasTargetEscaped(troop.attackRadius())) ResetForNewTarget();
}

}  // namespace game
