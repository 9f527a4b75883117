/*
 * Turns orders into paths and keeps track of what the unit is after. Rally and attack orders reset
 * the old path, then call the search hooks that subclasses supply; AdoptTarget records a target,
 * and DropLostTarget decides what follows its loss. A wall in the way becomes the current target,
 * with the real one remembered behind it, so that a rally can go on once the wall falls.
 */
#include "battle/ai/AttackerAI.h"

#include <utility>

#include "battle/combat/UtilTargets.h"
#include "presentation/display/IsoBody.h"

namespace game {

void AttackerAI::Rally(engine::Vector3 position) {
    if (IsFalling()) return;
    ReleaseWallTarget();
    m_isRallying = true;
    m_rallyTarget = nullptr;  // else the unit would turn to it after breaking a wall on the way
    m_rallyLocation = position;
    PathTo(position);
    OnRallyEffect();
}

void AttackerAI::Rally(EntityController& target, const Action& onTargetFoundDead) {
    if (IsFalling()) return;
    ReleaseWallTarget();
    if (target.IsDead()) {
        // This overload clears m_rallyTarget, so the unit heads for the place and keeps no rally
        // reference to the dead target.
        Rally(target.isobody->position());
        if (onTargetFoundDead) onTargetFoundDead();
        return;
    }
    m_rallyTarget = &target;
    m_isRallying = true;
    ResetForNewPathing();
    FindPathToTarget(target);
    OnRallyEffect();
}

void AttackerAI::SetAttackTarget(EntityController& target) {
    if (!m_isRallying && !m_attackTargetSet) ImposeTarget(target);
}

void AttackerAI::ImposeTarget(EntityController& target) {
    if (IsFalling() || target.IsDead()) return;
    ResetForNewPathing();
    m_attackTargetSet = true;
    StartAttackLimiter(target);
    FindPathToTarget(target);
}

bool AttackerAI::IsAfter(EntityController& target) const {
    return m_currentTarget == &target || m_originalNonWallTarget == &target;
}

void AttackerAI::PathTo(engine::Vector3 location) {
    ResetForNewPathing();
    FindPath(location);
}

// A wall keeps counting the unit among its attackers, and so stays cheap for those that follow.
void AttackerAI::ClearPathing() {
    UnitAI::ClearPathing();
    m_originalNonWallTarget = nullptr;
    m_attackLimiterSet = false;
}

void AttackerAI::StartAttackLimiter(EntityController& target) {
    // The flag is raised only for a target that moves, as the exchange is skipped otherwise.
    // ClearPathing lowers it, so an attack is counted once until the next path reset.
    if (target.Moves() && !std::exchange(m_attackLimiterSet, true)) ec.AttackLimiterStartAttack(target);
}

void AttackerAI::AdoptTarget(EntityController& target, EntityController* behindWall) {
    SetCurrentTarget(target);
    m_originalNonWallTarget = behindWall;
    m_targetStartingLocation = Util::GetTargetLocation(target, m_targetStartingDirection);
    if (!std::exchange(m_playedTargetFoundAnimation, true)) MarkTarget(target);
    StartAttackLimiter(target);
    if (target.IsWall()) target.SetWallAttackerCount(target.wallAttackerCount() + 1);
}

bool AttackerAI::DropLostTarget() {
    const bool hasChangedSides = UnitAI::IsAttacking(TagEnum::player_troop);
    // When IsAttacking reports a player troop, the target now belongs to this unit's own side.
    if (!hasChangedSides && !m_currentTarget.IsDead() && !m_originalNonWallTarget.IsDead()) return false;
    // A target that is back in its pool can't be inspected; unless it was the rally target, it was a wall.
    const bool wasInTheWay = m_currentTarget != m_rallyTarget && (m_currentTarget.IsWall() || !m_currentTarget.Get());
    if (m_isRallying && !hasChangedSides && wasInTheWay)
        ResumeRallyThroughBreach();
    else
        ResetForNewTarget();
    return true;
}

void AttackerAI::ResumeRallyThroughBreach() {
    constexpr float RETRY_DELAY = 0.1f;
    if (!m_rallyTarget.IsSet()) return PathTo(m_rallyLocation);
    if (m_rallyTarget.IsDead()) return ResetForNewTarget();
    // The reference is looked up again after the wait, because a rally to a point may have cleared
    // it meanwhile.
    After(RETRY_DELAY, [this] {
        if (EntityController* target = m_rallyTarget.Get()) Rally(*target, {});
    });
}

}  // namespace game
