/*
 * Runs a commando that finds a target, walks to it and strikes with a radius and pace that depend
 * on that target; a spy has its own searches and attack. Searches report through callbacks, and
 * OnTargetSelectionComplete then stores the target, its attack figures and the path. Think checks
 * the target first, then attacks or approaches, and moves last. While rallying, the unit neither
 * searches nor attacks until it has arrived.
 */
#include "battle/ai/CommandoTroopAI.h"

#include "app/Main.h"
#include "battle/ai/GridCosts.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/grid/UtilPaths.h"

namespace game {

CommandoTroopAI::CommandoTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : UnitAI(troop, attackHelper, Family::Commando), m_targetSelector(troop, *this), m_isSpy(ec.HasTag(TagEnum::spy)) {}

void CommandoTroopAI::OnAddedToSimulation() {
    UnitAI::OnAddedToSimulation();
    if (!ec.display || !ec.c->displayConfig->hasGeneralGlow) return;
    if (Main::IsAtPeacefulHome())
        ec.display->HideGeneralGlow();
    else
        ec.display->ShowGeneralGlow();
}

UnitNodeCostData CommandoTroopAI::GetUnitNodeCostData() const {
    return {FloodSearchCategory::Invalid, GridCosts::Commando{GetCurrentTarget()}};
}

void CommandoTroopAI::ClearPathing() {
    ReleaseWallTarget();
    UnitAI::ClearPathing();
    m_targetSelector.Reset();
}

void CommandoTroopAI::ResetForNewTarget() {
    // Checked before the base reset, while m_currentTarget can still hold the old target.
    if (m_currentTarget.IsSet()) ec.AttackLimiterReset();
    UnitAI::ResetForNewTarget();
    ec.StopTargetedParticle();
}

void CommandoTroopAI::Think() {
    if (m_isSpy) TryHighlightSpyTargets();
    m_searchCooldown -= Main::FIXED_UPDATE_TIME;
    if (!KeepUpTarget()) return;
    // Null also stands for a running cooldown or a rally, so both branches below are skipped then.
    EntityController* target = attackCooldown <= 0 && !m_isRallying ? m_currentTarget.Alive() : nullptr;
    const bool attacks = target && ShouldAttack(*target);
    if (attacks)
        Attack(*target);
    else if (target && HasArrived() && !m_isMoving)
        Approach(*target);  // the target has moved away
    // While the cooldown from a strike lasts, the unit neither walks on nor ends its rally.
    if (attackCooldown < 0) {
        if (HasArrived())
            m_isRallying = false;
        else if (!attacks && m_waypointer.IsRunning())
            return Move();
    }
    MoveOrStop(false);
}

// --- targets

bool CommandoTroopAI::KeepUpTarget() {
    if (!m_currentTarget.IsSet()) {
        SearchForTarget();
        // True lets the step go on, so a unit that rallies to a point without a target still
        // moves.
        return true;
    }
    EntityController* target = m_currentTarget.Alive();
    if (!target || target->HasTag(TagEnum::player_troop)) {
        StartOver();
        return false;
    }
    if (!target->Moves()) return !m_isSpy || KeepUpSpyTarget(*target);
    if (HasTargetTurnedAway(*target, 0.75f, 3)) Approach(*target);
    return true;
}

void CommandoTroopAI::SearchForTarget() {
    if (m_isRallying || m_targetSelector.IsSearching() || m_searchCooldown > 0) return;
    if (!m_isSpy) return m_targetSelector.Search(TargetFound());
    m_targetSelector.SearchSuperPreferred(m_unreachableTargets, TargetFound());
    if (m_targetSelector.IsSearching()) return;
    // All targets are walled in. The spy tries them again later, when the army may have breached a wall.
    m_unreachableTargets.clear();
    m_searchCooldown = SEARCH_AGAIN_COOLDOWN;
}

// Only the path is renewed: the current target isn't cleared here, so Think goes on checking it
// while the search runs.
void CommandoTroopAI::Approach(EntityController& target) {
    m_targetSelector.Reset();
    m_waypointer.ClearWaypoints();
    m_targetSelector.FindPathToTarget(target, TargetFound());
}

// Used for ordered targets: on the way to them even a spy attacks walls.
void CommandoTroopAI::FindPathTo(EntityController& target) {
    m_targetSelector.FindPathToTarget(target, [this](const auto& result) { OnTargetSelectionComplete(result); });
}

SoldierTargetSelector::Completion CommandoTroopAI::TargetFound() {
    return [this](const TargetSelectorSearchResult& result) {
        m_isSpy ? OnTargetSelectionCompleteSpy(result) : OnTargetSelectionComplete(result);
    };
}

void CommandoTroopAI::OnTargetSelectionComplete(const TargetSelectorSearchResult& result) {
    if (EntityController* target = result.target) {
        // The reset comes first, or it would undo what is set below. Type, radius and speed depend
        // on the target, so they are fetched anew with it; a result without a target is just a
        // path to a place.
        ResetForNewTarget();
        SetCurrentTarget(*target);
        m_targetStartingLocation = Util::GetTargetLocation(*target, m_targetStartingDirection);
        m_targetIsCommandoRangedUnit = troop.IsCommandoRangedUnit(target);
        m_commandoAttackRadius = troop.GetCommandoAttackRadius(target);
        m_attackSpeed = troop.GetCommandoAttackSpeed(target);
        MarkTarget(*target);
    }
    // Post-processing changes the waypoints, and the result is const, so it works on a copy.
    Util::Waypoints path = result.path;
    Util::PostProcessWaypoints(ec, result.target, path);
    ec.AddGatesForPath(result.gatesOnPath);
    m_waypointer.SetAllWaypointsForPath(std::move(path));
}

// --- attacks

bool CommandoTroopAI::IsWithin(const EntityController& target, float extraRange) const {
    return Util::AttackerRangeCheck(target, ec, m_commandoAttackRadius + extraRange);
}

bool CommandoTroopAI::ShouldAttack(const EntityController& target) const {
    // At the end of its path the unit strikes a building without a range check, and a moving
    // target up to 3 beyond the radius: with radius 2, up to 5. On the way only moving targets
    // count, within 1 beyond the radius, and a unit that isn't ranged also needs a clear line of
    // sight.
    if (HasArrived() && !m_isMoving) return !target.Moves() || IsWithin(target, 3);
    return target.Moves() && UnitQueries::DistanceBetween(ec, target) <= m_commandoAttackRadius + 1 &&
           (m_targetIsCommandoRangedUnit || Util::HasLineOfSight(Position(), UnitQueries::PositionOf(target)));
}

void CommandoTroopAI::Attack(EntityController& target) {
    BeginAttack(target);
    if (m_targetIsCommandoRangedUnit)
        Strike(FinishAttack());
    else if (m_isSpy)
        AttackAsSpy(target);
    else
        attackHelper.CommandoBuilding();
    attackCooldown = WithAttackSpeedEffects(m_attackSpeed);
}

void CommandoTroopAI::OnFinishedAttack() {
    m_isAttacking = false;
    EntityController* target = m_currentTarget.Alive();
    // Stricter than ShouldAttack: with radius 2, a target more than 2.5 away is followed again.
    // One at 4 can thus be struck on arrival and then chased.
    if (target && target->Moves() && !IsWithin(*target, m_commandoAttackRadius / 4)) Approach(*target);
}

void CommandoTroopAI::OnKnockbackWakeup() {
    EntityController* target = m_currentTarget.Alive();
    // There is no slack here, and buildings count too, because it is the unit itself that was
    // moved.
    if (m_isAttacking && target && !IsWithin(*target, 0)) Approach(*target);
    m_isMoving = false;
}

// --- orders

void CommandoTroopAI::PathTo(engine::Vector3 location) {
    ResetForNewPathing();
    m_targetSelector.FindPath(location, [this](const auto& result) { OnTargetSelectionComplete(result); });
}

void CommandoTroopAI::Rally(engine::Vector3 position) {
    m_isRallying = true;
    PathTo(position);
}

void CommandoTroopAI::Rally(EntityController& target, const Action& onTargetFoundDead) {
    // A living target becomes an attack order. This path doesn't raise m_isRallying, which would
    // keep Think from striking.
    if (!target.IsDead()) return SetAttackTarget(target);
    Rally(UnitQueries::PositionOf(target));
    if (onTargetFoundDead) onTargetFoundDead();
}

void CommandoTroopAI::SetAttackTarget(EntityController& target) {
    if (target.IsDead()) return;
    ResetForNewTarget();
    // The target becomes current only when its path arrives, in OnTargetSelectionComplete.
    FindPathTo(target);
}

void CommandoTroopAI::ShootAtTarget(EntityController& target) {
    // The speed is looked up for this target, as m_attackSpeed belongs to the current one. Strike
    // gets no follow-up action, unlike in Attack.
    BeginExtraShot(target, troop.GetCommandoAttackSpeed(&target));
    Strike({});
}

void CommandoTroopAI::AttackType(TagEnum tag) {
    EntityController* nearest = UnitQueries::FindNearest(tag, Position(), [this](const EntityController& entity) {
        return entity.HasTag(TagEnum::attackable) && ec.AttackLimiterShouldAttack(entity);
    });
    // When nothing with the tag is attackable and accepted by the limiter, the present target and
    // path stay.
    if (nearest) SetAttackTarget(*nearest);
}

}  // namespace game
