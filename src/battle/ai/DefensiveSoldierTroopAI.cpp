/*
 * Drives a defending ground unit from finding an attacker to striking it. In each step Think keeps
 * the target up to date, has JudgeStance decide between striking, walking and giving up, and then
 * acts on that. Paths come from the target selector through callbacks and end in OnTargetFound,
 * which sets target, gates, attack interval and waypoints together. Orders enter by the same
 * route, and m_isRallying and m_attackTargetSet keep lesser orders from replacing them. A
 * general's ability runs on its own timer at the end of the step.
 */
#include "battle/ai/DefensiveSoldierTroopAI.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/ai/GridCosts.h"
#include "battle/ai/UnitQueries.h"
#include "battle/army/TroopConfig.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "player/PlayerModel.h"
#include "world/grid/UtilPaths.h"

namespace game {

DefensiveSoldierTroopAI::DefensiveSoldierTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : UnitAI(troop, attackHelper, Family::Defender), m_targetSelector(troop, *this) {}

void DefensiveSoldierTroopAI::OnAddedToSimulation() {
    UnitAI::OnAddedToSimulation();
    m_attackTargetSet = false;
    if (!IsFalling()) StartIdleAnimation();
    InitializeGeneralAbility();
}

void DefensiveSoldierTroopAI::Reset() {
    UnitAI::Reset();
    // Outside the simulation this is left to OnAddedToSimulation.
    if (ec.InSimulation) InitializeGeneralAbility();
}

void DefensiveSoldierTroopAI::ClearPathing() {
    UnitAI::ClearPathing();
    m_targetSelector.Reset();
}

void DefensiveSoldierTroopAI::ResetForNewTarget() {
    // This reads the state of the old target, so it comes before the base class resets it.
    if (m_isMoving || (!m_isAttacking && !m_currentTarget.Alive())) StartIdleAnimation();
    UnitAI::ResetForNewTarget();
}

UnitNodeCostData DefensiveSoldierTroopAI::GetUnitNodeCostData() const {
    return {FloodSearchCategory::BaseDefender, &GridCosts::Defender, !troop.isBatteringRam};
}

void DefensiveSoldierTroopAI::Think() {
    if (TickFall()) return;
    TickCarrier();
    if (IsRecovering()) return;
    m_searchCooldown -= Main::FIXED_UPDATE_TIME;
    // The target is checked first, because the stance and the attack below rely on it.
    if (!KeepUpTarget()) return;
    const Stance stance = JudgeStance();
    // This return, like those above, skips the ability timer, which therefore stands still while
    // the unit falls, recovers or gives up a target.
    if (stance.givesUp) return ResetForNewTarget();
    if (stance.attacks) {
        BeginAttack(*m_currentTarget.Get());
        Strike(FinishAttack());
        attackCooldown = WithAttackSpeedEffects(m_attackSpeed);
    }
    MoveOrStop(!stance.canStrike && !stance.attacks && !IsHeldByCooldown());
    if (IsRallyOver()) ResetForNewTarget();
    TickGeneralAbility();
}

// --- targets

bool DefensiveSoldierTroopAI::IsTargetInWorldBounds(const EntityController& target) const {
    return FloodCell::At(UnitQueries::PositionOf(target)).IsValid();
}

EntityController* DefensiveSoldierTroopAI::PickTarget() const {
    return UnitQueries::FindNearest(TagEnum::player_troop, Position(), [this](const EntityController& attacker) {
        return UnitQueries::CanDefenderHunt(troop, attacker) && IsTargetInWorldBounds(attacker);
    });
}

bool DefensiveSoldierTroopAI::KeepUpTarget() {
    if (!m_currentTarget.IsSet()) {
        // Only one search runs at a time, and a rallying unit looks for no target of its own. The
        // step goes on meanwhile, so the unit can still follow its waypoints.
        if (!m_targetSelector.IsSearching() && m_searchCooldown <= 0 && !m_isRallying) SearchForTarget();
        return true;
    }
    EntityController* target = m_currentTarget.Alive();
    if (!target || !IsTargetInWorldBounds(*target)) {
        ResetForNewTarget();
        return false;
    }
    // A target that has changed course needs a new path. The step still continues, so the unit can
    // strike if it is close enough.
    if (HasTargetTurnedAway(*target, 0.95f, 2)) {
        m_waypointer.ClearWaypoints();
        FindPathTo(*target);
    }
    return true;
}

void DefensiveSoldierTroopAI::SearchForTarget() {
    EntityController* target = PickTarget();
    if (!target) {
        // No attacker and no way to one lead to the same pause, which spares a flood search in
        // every step.
        m_searchCooldown = SEARCH_AGAIN_COOLDOWN;
        return;
    }
    m_targetSelector.Search(*target, [this](const TargetSelectorSearchResult& result) {
        if (result.target)
            OnTargetFound(result);
        else
            m_searchCooldown = SEARCH_AGAIN_COOLDOWN;
    });
}

void DefensiveSoldierTroopAI::FindPathTo(EntityController& target) {
    // Unlike in SearchForTarget, an empty result is passed on too, and makes OnTargetFound drop
    // the target outside a rally.
    m_targetSelector.Search(target, [this](const TargetSelectorSearchResult& result) { OnTargetFound(result); });
}

void DefensiveSoldierTroopAI::OnTargetFound(const TargetSelectorSearchResult& result) {
    // During a rally an empty result goes through: the current target stays, and the waypoints are
    // replaced by the result's path.
    if (!m_isRallying && !result.target) return ResetForNewTarget();
    // The result is read-only, and post-processing changes the waypoints, so it works on a copy.
    Util::Waypoints path = result.path;
    if (result.target) {
        SetCurrentTarget(*result.target);
        ec.AddGatesForPath(result.gatesOnPath);
        // A commando's interval depends on its target, so it is worked out anew for each one.
        m_attackSpeed = AttackIntervalAgainst(*result.target);
        Util::PostProcessWaypoints(ec, result.target, path);
    }
    m_waypointer.SetAllWaypointsForPath(std::move(path));
}

// --- attacks

float DefensiveSoldierTroopAI::AttackIntervalAgainst(const EntityController& target) const {
    return troop.IsCommando() ? troop.GetCommandoAttackSpeed(&target) : troop.GetAttackSpeedWithBonuses();
}

DefensiveSoldierTroopAI::Stance DefensiveSoldierTroopAI::JudgeStance() const {
    const EntityController* target = m_currentTarget.Alive();
    // Without a target, as on the way to a rally, only arrival is a reason to stop.
    if (!target) return {.canStrike = HasArrived()};
    const bool inRange = Util::AttackerRangeCheck2D(*target, ec, troop.attackRadius());
    const bool canHit =
        inRange && (troop.IsRangedUnit() || Util::HasLineOfSight(Position(), UnitQueries::PositionOf(*target)));
    // Arrival counts even out of range or without sight, since there is nowhere left to walk. A
    // helicopter in range needs no line of sight.
    const bool canStrike = canHit || HasArrived() || (inRange && target->HasTag(TagEnum::heli));
    if (attackCooldown > 0) return {canStrike};
    // A unit that stands at the end of its path attacks if the target is in range and gives up if
    // it isn't. Example: it has arrived, but the target has moved off, so inRange is false and the
    // result is canStrike, no attack, givesUp.
    if (canStrike && !m_isMoving) return {canStrike, inRange, !inRange};
    // While walking, it attacks only with a real hit in prospect, and never gives up.
    return {canStrike, canHit};
}

void DefensiveSoldierTroopAI::OnFinishedAttack() {
    m_isAttacking = false;
    // A rally target is kept even if it escapes.
    if (!m_isRallying && HasTargetEscaped(troop.attackRadius())) ResetForNewTarget();
}

// --- orders

void DefensiveSoldierTroopAI::SetAttackTarget(EntityController& target) {
    if (IsFalling() || target.IsDead() || troop.IsDead() || m_isRallying || m_attackTargetSet) return;
    ResetForNewTarget();
    m_attackTargetSet = true;
    // An empty result is ignored here, and starts no search cooldown.
    m_targetSelector.Search(target, [this](const TargetSelectorSearchResult& result) {
        if (result.target) OnTargetFound(result);
    });
}

void DefensiveSoldierTroopAI::Rally(EntityController& target, const Action& onTargetFoundDead) {
    if (IsFalling()) return;
    if (target.IsDead()) {
        // There is no walk to the place of a dead target; the caller is only told.
        if (onTargetFoundDead) onTargetFoundDead();
        return;
    }
    m_rallyTarget = &target;
    m_isRallying = true;
    ResetForNewPathing();
    FindPathTo(target);
}

void DefensiveSoldierTroopAI::ShootAtTarget(EntityController& target) {
    BeginExtraShot(target, AttackIntervalAgainst(target));
    Strike({});
}

void DefensiveSoldierTroopAI::OnKnockbackWakeup() {
    EntityController* target = m_currentTarget.Alive();
    // Thrown out of range in the middle of an attack, the unit needs a new path to the same
    // target. SetAttackTarget still refuses during a rally or under a standing attack order.
    if (m_isAttacking && target && !Util::AttackerRangeCheck2D(*target, ec, troop.attackRadius()))
        SetAttackTarget(*target);
    m_isMoving = false;
}

// --- a general's ability. Kavrel has his only with research, and needs more research to use it more than once.

void DefensiveSoldierTroopAI::InitializeGeneralAbility() {
    // Cleared first, so that each early return below leaves the unit without an ability.
    m_ability = nullptr;
    PlayerModel* defender = BattleMgr::GetDefenderModel();
    const auto config = TroopConfig::Get(ec.entityId);
    if (!defender || !config || config->generalAbility == TagEnum::NULL_TAG) return;
    if (ec.entityId == TagEnum::general_kavrel && defender->GetTotalStat(TagEnum::TECH_KAVREL_SKILL) < 1) return;
    m_ability = SpellConfig::Get(config->generalAbility);
    if (!m_ability) return;
    m_abilityCooldown = m_ability->initialCooldown;
    // An ability level of 0 is raised to 1.
    defender->SetSpellLevel(config->generalAbility, std::max(troop.abilityLevel(), 1));
}

void DefensiveSoldierTroopAI::TickGeneralAbility() {
    // The timer counts only while there is an ability. The first wait is initialCooldown, later
    // ones are cooldown.
    if (!m_ability || (m_abilityCooldown -= Main::FIXED_UPDATE_TIME) > 0) return;
    m_abilityCooldown = m_ability->cooldown;
    if (m_ability->instantCast) SpellMgr::CastInstantSpell(*m_ability, false);
    // Once cleared, the ability comes back only through InitializeGeneralAbility.
    if (ec.entityId == TagEnum::general_kavrel && ec.OwnerTotal(TagEnum::TECH_LEADER_KAVREL) < 1) m_ability = nullptr;
}

}  // namespace game
