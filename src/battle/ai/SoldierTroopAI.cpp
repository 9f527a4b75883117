/*
 * Runs the step of an ordinary attacking ground unit: count down the clocks, keep or drop the
 * target, attack if possible, and otherwise walk along the waypoints. A search reports through a
 * completion, and OnTargetFound then takes over the target and its path together. A target is
 * given up through ResetForNewTarget, and a later step that finds none set starts the next search.
 * Think calls Attack, and the strike ends in OnFinishedAttack; both are virtual, as is Strike, so
 * a derived soldier can change the attack and keep the rest.
 */
#include "battle/ai/SoldierTroopAI.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "battle/combat/APCHelper.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "presentation/display/IsoBody.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilPaths.h"

namespace game {

SoldierTroopAI::SoldierTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : AttackerAI(troop, attackHelper, Family::Soldier),
      m_targetSelector(troop, *this),
      m_cachedAttackRadius(troop.GetAttackRadius()),
      m_shouldScanForDefenders(ec.entityId == TagEnum::archer || ec.entityId == TagEnum::machinegun ||
                               ec.HasTag(TagEnum::scan_for_defenders)) {}

void SoldierTroopAI::OnAddedToSimulation() {
    // Replaces the radius read in the constructor with the one the unit has on entering. The range
    // checks below use this copy, so a later change of the troop's radius doesn't reach them.
    m_cachedAttackRadius = troop.GetAttackRadius();
    AttackerAI::OnAddedToSimulation();
}

// The cost function follows the selector's current strategy, so the answer can differ from one
// search to the next.
UnitNodeCostData SoldierTroopAI::GetUnitNodeCostData() const {
    return {FloodSearchCategory::BaseAttacker, m_targetSelector.GetCostFunction(), !troop.isBatteringRam};
}

void SoldierTroopAI::ClearPathing() {
    AttackerAI::ClearPathing();
    // The selector is private to this class, so the base can't reset it along with the waypoints.
    m_targetSelector.Reset();
}

void SoldierTroopAI::Think() {
    if (troop.IsDecoy() || TickFall()) return;
    TickCarrier();
    // The clocks below stand still while the unit recovers, but a carrier still gets its tick.
    if (IsRecovering()) return;
    CountDownClocks();
    bool hasAttacked = false;
    // False from either call means that the target was dropped. The step ends there, and the
    // search for another waits for a later step.
    if (!KeepUpTarget() || !AttackIfPossible(hasAttacked)) return;
    MoveOrStop(!hasAttacked && !IsHeldByCooldown() && !HasArrived());
    if (IsRallyOver()) ResetForNewTarget();
}

// Neither clock stops at 0. The scan clock starts at 0 and must be negative for a scan, so the
// first countdown already permits one.
void SoldierTroopAI::CountDownClocks() {
    m_scanForDefendersCooldown -= Main::FIXED_UPDATE_TIME;
    m_searchCooldown -= Main::FIXED_UPDATE_TIME;
}

// --- targets

bool SoldierTroopAI::KeepUpTarget() {
    if (!m_currentTarget.IsSet()) {
        if (!m_targetSelector.IsSearching() && m_searchCooldown <= 0 && !m_isRallying) SearchForTarget();
        // The step goes on without a target, because a rallied unit still has to walk.
        // AttackIfPossible lets it pass.
        return true;
    }
    if (DropLostTarget()) return false;
    const EntityController& target = *m_currentTarget.Get();
    // A target that can't move is kept until it is lost. One that moves is checked for turning
    // away only once the search cooldown has run out.
    if (!target.Moves() || m_searchCooldown > 0 || !HasTargetTurnedAway(target, 0.95f, 2)) return true;
    ResetForNewTarget();
    return false;
}

void SoldierTroopAI::SearchForTarget() {
    // A target given at deployment goes before the unit's own choice. It is cleared before the
    // path search, so it is used once; if it is no longer alive, the ordinary search runs.
    if (EntityController* given = TargetRef(troop.m_defaultDeployTarget.Get()).Alive()) {
        troop.m_defaultDeployTarget = nullptr;
        return FindPathToTarget(*given);
    }
    m_targetSelector.Search([this](const TargetSelectorSearchResult& result) {
        // An empty result only sets the cooldown here, so the unit doesn't search again in every
        // step. An empty result of FindPathToTarget goes to OnTargetFound instead, which resets.
        if (result.target)
            OnTargetFound(result);
        else
            m_searchCooldown = SEARCH_AGAIN_COOLDOWN;
    });
}

SoldierTargetSelector::Completion SoldierTroopAI::TargetFound() {
    return [this](const TargetSelectorSearchResult& result) { OnTargetFound(result); };
}

void SoldierTroopAI::FindPathToTarget(EntityController& target) {
    m_targetSelector.FindPathToTarget(target, TargetFound());
}

void SoldierTroopAI::FindPath(engine::Vector3 location) {
    m_targetSelector.FindPath(location, TargetFound());
}

void SoldierTroopAI::OnTargetFound(const TargetSelectorSearchResult& result) {
    // The result may come after the unit has died.
    if (troop.IsDead()) return;
    // During a rally, a path without a target is expected, since the unit walks to a place. At
    // other times it means that the search failed.
    if (!m_isRallying && !result.target) return ResetForNewTarget();
    Util::Waypoints path = result.path;
    if (result.target) {
        AdoptTarget(*result.target, result.originalNonWallTarget);
        Util::PostProcessWaypoints(ec, result.target, path);
    } else {
        path = Util::SmoothWaypoints(path);
    }
    m_waypointer.SetAllWaypointsForPath(std::move(path));
    if (troop.DoesSneakThroughGates()) ec.AddGatesForPath(result.gatesOnPath);
}

// --- attacks

// A building is attacked from the end of the path, whatever the distance; a unit whenever it is in reach.
bool SoldierTroopAI::AttackIfPossible(bool& hasAttacked) {
    EntityController* target = m_currentTarget.Alive();
    // True without an attack leaves hasAttacked false, so Think may still move the unit.
    if (attackCooldown > 0 || !target) return true;
    bool drops = false;
    if (HasArrived() && !m_isMoving) {
        // At the end of the path, a moving target is dropped only if both range checks fail. They
        // differ just for cone attackers: if the check to the centre fails but the 2D check
        // passes, the unit attacks. A building is dropped only for a defender.
        drops = target->Moves() ? !IsInReach(*target) && !Util::AttackerRangeCheck2D(*target, ec, m_cachedAttackRadius)
                                : SeesDefenderToAttack();
    } else if (!target->Moves() || !IsInReach(*target) ||
               !(troop.IsRangedUnit() || Util::HasLineOfSight(Position(), target->isobody->position()))) {
        return true;
    }
    if (drops)
        ResetForNewTarget();
    else
        Attack(*target);
    hasAttacked = !drops;
    return !drops;
}

bool SoldierTroopAI::IsInReach(const EntityController& target) const {
    return troop.isConeAttack() ? Util::AttackerRangeCheckCenter(target, ec, m_cachedAttackRadius)
                                : Util::AttackerRangeCheck2D(target, ec, m_cachedAttackRadius);
}

bool SoldierTroopAI::SeesDefenderToAttack() {
    constexpr float SCAN_INTERVAL = 3;
    if (!m_shouldScanForDefenders || m_scanForDefendersCooldown >= 0 || m_isRallying) return false;
    // Set before the scan, so a scan that finds nobody also uses up the interval.
    m_scanForDefendersCooldown = SCAN_INTERVAL;
    const float radius = m_cachedAttackRadius * GlobalVars::RANGE_SCAN_COEFFICIENT;
    const auto defenders = Util::GetUnitsByTagByLocation(TagEnum::defender, Position(), radius);
    return std::ranges::any_of(defenders->List,
                               [this](const auto& defender) { return ec.AttackLimiterShouldAttack(*defender); });
}

void SoldierTroopAI::Attack(EntityController& target) {
    BeginAttack(target);
    Strike(FinishAttack());
    // Set as soon as the strike has been started, without waiting for its completion.
    attackCooldown = WithAttackSpeedEffects(troop.GetAttackSpeedWithBonuses());
    if (ec.HasTag(TagEnum::directs_minions)) DirectMinionsToAttack(target);
}

void SoldierTroopAI::Strike(Action onComplete) {
    if (ec.HasTag(TagEnum::lightsiege))
        attackHelper.MortarAttack(std::move(onComplete));
    else
        attackHelper.Attack(std::move(onComplete));
}

void SoldierTroopAI::OnFinishedAttack() {
    m_isAttacking = false;
    // The target may have moved off during the attack, and is then given up at once instead of in
    // the next step.
    if (HasTargetEscaped(m_cachedAttackRadius)) ResetForNewTarget();
}

void SoldierTroopAI::ShootAtTarget(EntityController& target) {
    BeginExtraShot(target, troop.GetAttackSpeedWithBonuses());
    // The empty completion keeps this extra shot from ending an ordinary attack through
    // OnFinishedAttack.
    Strike({});
}

// A carrier repeats its order with each shot. A new path would end at another place, and the unit would walk there.
void SoldierTroopAI::ForceAttackTarget(EntityController& target) {
    if (IsAfter(target))
        m_attackTargetSet = true;
    else
        ImposeTarget(target);
}

void SoldierTroopAI::DirectMinionsToAttack(EntityController& target) {
    if (m_apcHelper) m_apcHelper->DirectMinionsToAttack(&target);
}

void SoldierTroopAI::OnKnockbackWakeup() {
    EntityController* target = m_currentTarget.Alive();
    // The knockback may have pushed the unit out of range in the middle of an attack. That attack
    // is then called off, and the same target is set anew.
    if (m_isAttacking && target && !Util::AttackerRangeCheck2D(*target, ec, m_cachedAttackRadius)) {
        m_attackTargetSet = m_isAttacking = false;
        SetAttackTarget(*target);
    }
    // Needed in either case: AttackIfPossible treats the unit as arrived only while this is false.
    m_isMoving = false;
}

}  // namespace game
