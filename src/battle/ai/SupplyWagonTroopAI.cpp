/*
 * Drives a wagon to wounded units and heals them one after another. Each step follows a rally if
 * there is one; otherwise it picks a candidate, heals the current target if that is in range, and
 * asks for a path to the candidate. The candidate becomes the current target only in OnPathFound,
 * once a path exists. m_healed_target records that the current target has had its turn, which
 * frees the wagon to look for the next. The extended wagon also counts its heals and casts a
 * tactic with them.
 */
#include "battle/ai/SupplyWagonTroopAI.h"

#include "battle/ai/GridCosts.h"
#include "battle/ai/UnitQueries.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "world/grid/UtilPaths.h"

namespace game {

using UnitQueries::PositionOf;

SupplyWagonTroopAI::SupplyWagonTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : UnitAI(troop, attackHelper, Family::SupplyWagon), m_targetSelector(troop, *this) {}

void SupplyWagonTroopAI::OnAddedToSimulation() {
    UnitAI::OnAddedToSimulation();
    // Outside the battle world the wagon stays idle until a rally sets this.
    m_searchForWoundedTargets = IsInBattleWorld();
}

UnitNodeCostData SupplyWagonTroopAI::GetUnitNodeCostData() const {
    return {FloodSearchCategory::Invalid, &GridCosts::SupplyWagon};
}

void SupplyWagonTroopAI::ResetForNewTarget() {
    UnitAI::ResetForNewTarget();
    m_targetSelector.Reset();
    m_bestHealingCandidate = nullptr;
    // The next patient can be healed as soon as the wagon is in range.
    attackCooldown = 0;
}

void SupplyWagonTroopAI::Think() {
    constexpr float MAX_DRIFT = 2;  // of the patient, from where it was chosen
    if (!m_searchForWoundedTargets || FollowRally()) return;
    // A patient is kept until it has had its turn. After that, each step looks for a new candidate
    // while the old target stays current until a path is found.
    const bool keepsTarget = m_currentTarget.Alive() && !m_healed_target;
    m_bestHealingCandidate = keepsTarget ? m_currentTarget : UnitQueries::FindUnitToHeal(ec);
    if (!m_bestHealingCandidate.IsSet()) return MoveOrStop(false);

    EntityController* target = m_currentTarget.Alive();
    // The path leads to where the patient was, so one that is now 2.5 away from there is dropped
    // and searched for anew.
    if (target && engine::Vector3::Distance(PositionOf(*target), m_targetStartingLocation) > MAX_DRIFT)
        return ResetForNewTarget();
    // Clears the reference if the target is dead.
    m_currentTarget = target;
    const bool inRange = target && IsInRange(*target);
    if (inRange && attackCooldown <= 0) {
        // Set even when the patient is at full health and gets no heal, or the wagon would stay
        // with it.
        m_healed_target = true;
        if (target->GetHealth() < target->GetMaxHealth()) Heal(*target);
    }
    // While the wagon is driving to a patient it would ignore a new path, so none is requested.
    if (!m_targetSelector.IsSearching() && (!target || inRange || HasArrived()))
        m_targetSelector.FindPathToTarget(*m_bestHealingCandidate.Get(),
                                          [this](const auto& result) { OnPathFound(result); });
    if (inRange || m_waypointer.HasArrived())
        MoveOrStop(false);
    else
        Move();
}

// The path search uses the second test. It finds no path for a wagon that is near enough, which must then be able to
// heal.
bool SupplyWagonTroopAI::IsInRange(const EntityController& target) const {
    return Util::RangeCheck(troop.attackRadius(), Position(), target) ||
           Util::Vec3HoriDist(Position(), PositionOf(target)) < troop.attackRadius();
}

void SupplyWagonTroopAI::Heal(EntityController& target) {
    // Must be set before Strike, because the extended wagon reads the position from it.
    attackHelper.attackTarget = &target;
    // Added rather than assigned, so time past the end of the last cooldown counts: -0.02 and an
    // attack speed of 1.5 give 1.48.
    attackCooldown += troop.GetAttackSpeedWithBonuses();
    Strike({});
}

void SupplyWagonTroopAI::OnPathFound(const TargetSelectorSearchResult& result) {
    // A wall as the answer means that the way is blocked, and the wagon can't break through.
    if (!result.target || result.target->IsWall()) return ResetForNewTarget();
    // Compared before the new target is set. A new path to the same patient doesn't give it
    // another turn.
    if (result.target != m_currentTarget.Get()) m_healed_target = false;
    SetCurrentTarget(*result.target);
    Follow(result);
}

void SupplyWagonTroopAI::Follow(const TargetSelectorSearchResult& result) {
    Util::Waypoints path = result.path;
    Util::PostProcessWaypoints(ec, result.target, path);
    m_waypointer.SetAllWaypointsForPath(std::move(path));
}

// --- rallies

bool SupplyWagonTroopAI::FollowRally() {
    // The result tells Think whether to end its step. In the step of arrival it is false, so the
    // search for patients resumes at once.
    if (!m_isRallying) return false;
    if (HasArrived()) {
        m_isRallying = m_isMoving = false;
        StartIdleAnimation();
        m_targetSelector.Reset();
    } else if (m_wasRalliedInPlace) {
        m_waypointer.Update(GetSpeed());
    } else {
        Move();
    }
    return m_isRallying;
}

void SupplyWagonTroopAI::Rally(engine::Vector3 position) {
    // Comes first, as it clears the old target and search; the path request at the end must come
    // after it.
    ResetForNewTarget();
    m_wasRalliedInPlace = false;
    m_searchForWoundedTargets = m_isRallying = true;
    PathTo(position);
}

void SupplyWagonTroopAI::Rally(EntityController& target, const Action& onTargetFoundDead) {
    // A living target makes the wagon rally where it stands, a dead one sends it to the place of
    // death. The flag is set after the inner Rally, which clears it.
    const bool isDead = target.IsDead();
    Rally(isDead ? PositionOf(target) : Position());
    m_wasRalliedInPlace = !isDead;
    if (isDead && onTargetFoundDead) onTargetFoundDead();
}

void SupplyWagonTroopAI::PathTo(engine::Vector3 location) {
    m_currentTarget = nullptr;
    m_targetSelector.FindPath(location, [this](const auto& result) { Follow(result); });
}

// --- the extended wagon

void SupplyWagonTroopExtendedAI::OnAddedToSimulation() {
    m_casts.DrawPattern();
    SupplyWagonTroopAI::OnAddedToSimulation();
}

void SupplyWagonTroopExtendedAI::Reset() {
    SupplyWagonTroopAI::Reset();
    m_casts.mAttackCount = 0;
}

// While its counting is blocked the count stays at 0, so every heal casts.
void SupplyWagonTroopExtendedAI::Strike(Action) {
    // The position is taken when the heal starts, since attackTarget may have changed by the time
    // the completion runs. The heal is counted first, so with castOnAttackCount 3 the third and
    // sixth heals cast.
    attackHelper.Attack(WhileInCharge([this, position = PositionOf(*attackHelper.attackTarget)] {
        m_casts.Count(troop);
        if (m_casts.IsDue(troop)) m_casts.Cast(troop, position);
    }));
}

}  // namespace game
