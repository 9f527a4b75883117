/*
 * Supplies what the kinds of battle AI share: the tick, the current target, attacks, movement and
 * resets. SimTick filters out states in which a unit can't act, then hands over to the subclass's
 * Think, which uses the helpers here to pick a target, strike and move. A target is stored
 * together with where it stood at that moment, and later checks compare against this snapshot.
 * Waypoints are followed by m_waypointer, whose movement model is fixed by the family at
 * construction. Carrier work goes to an optional APCHelper.
 */
#include "battle/ai/UnitAI.h"

#include "app/Main.h"
#include "battle/ai/ParatrooperTroopUnitHelper.h"
#include "battle/combat/APCHelper.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "battle/combat/UtilTargets.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "core/text/TextFormat.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "services/devtools/ReplayTester.h"
#include "world/grid/UtilPaths.h"

namespace game {

namespace {

WaypointHelper::Model MovementOf(UnitAI::Family family) {
    using enum UnitAI::Family;
    if (family == Plane) return WaypointHelper::Model::Plane;
    const bool hovers = family == Helicopter || family == DefendingHelicopter;
    return hovers ? WaypointHelper::Model::Helicopter : WaypointHelper::Model::Ground;
}

void RecordNewTarget(const EntityController& unit, const EntityController& target) {
    if (!Main::ShouldBattleLogData() && !Main::ShouldReplayLogData()) return;
    const engine::Vector3 position = unit.isobody->position();
    ReplayTester::RecordReplayCall(
        TextFormat::Format("targets_{0}{1}", unit.entityId, unit.battleId),
        TextFormat::Format("{0}{1} {2} {3}", target.entityId, target.battleId, position.x, position.y));
}

}  // namespace

UnitAI::UnitAI(TroopHelper& troop, TroopAttackHelper& attackHelper, Family family)
    : troop(troop), attackHelper(attackHelper), ec(troop.ec), m_waypointer(ec, MovementOf(family)), m_family(family) {
    // Units without the has_apc tag keep a null helper, so each use tests it first.
    if (ec.HasTag(TagEnum::has_apc)) m_apcHelper = std::make_unique<APCHelper>(troop, ec);
}

UnitAI::~UnitAI() = default;

void UnitAI::OnAddedToSimulation() {
    attackCooldown = m_searchCooldown = 0;
    // Blessing effects are limited to the attacking player's own units in an attack or a replay.
    // The defender tag excludes a unit that fights for the other side.
    const bool attacks = (Main::IsInAttackState() || Main::IsInReplay()) && ec.pm == BattleMgr::GetAttackerModel();
    if (attacks && !ec.HasTag(TagEnum::defender)) ShowBlessingBuffEffects();
    if (m_apcHelper) m_apcHelper->OnAddedToSimulation();
}

void UnitAI::SimTick() {
    if (troop.IsDead()) return;
    // An interruption freezes the attack cooldown as well. The tick that uses up the last of it
    // still returns here, so thinking resumes one tick later.
    if (m_interruptTime > 0) {
        m_interruptTime -= Main::FIXED_UPDATE_TIME;
        return;
    }
    if (troop.IsBeingKnockedBack()) return;
    // The cooldown stops once it is below zero: with a tick of 0.1, a rest of 0.05 ends at -0.05
    // and stays there. It can't build up credit during a long walk that would shorten a later
    // wait.
    if (attackCooldown >= 0) attackCooldown -= Main::FIXED_UPDATE_TIME;
    UpdateSpeed();
    Think();
}

// --- resets

void UnitAI::ClearPathing() {
    // attackCooldown is deliberately not among the fields cleared here: a unit that changes
    // targets still has to wait out its last attack.
    m_currentTarget = nullptr;
    m_isMoving = m_isAttacking = m_attackTargetSet = false;
    m_searchCooldown = m_interruptTime = 0;
    troop.cachedSpeedValid = false;
    m_waypointer.ClearWaypoints();
    m_waypointer.ResetHeliState();
}

// The animation comes first because ClearPathing resets m_isMoving. The rally fields are kept, so
// a rallying unit can take a new path without losing its order.
void UnitAI::ResetForNewPathing() {
    if (m_isMoving) StartIdleAnimation();
    ClearPathing();
}

// Ends the rally as well as the pathing. Subclasses override it to drop their own target state,
// and Reset reaches those overrides through the virtual call.
void UnitAI::ResetForNewTarget() {
    ClearPathing();
    m_rallyTarget = nullptr;
    m_isRallying = false;
}

void UnitAI::Reset() {
    ResetForNewTarget();
    if (m_apcHelper) m_apcHelper->Reset();
}

// --- the target

engine::Vector3 UnitAI::Position() const {
    return ec.isobody->position();
}

bool UnitAI::IsAttacking(TagEnum tagOfTarget) const {
    // Get also returns a dead target, so the answer stays true until the target is replaced or
    // cleared. It is true on the way there too, not just during a strike.
    return m_currentTarget.Get() && m_currentTarget.Get()->HasTag(tagOfTarget);
}

void UnitAI::SetCurrentTarget(EntityController& target) {
    m_currentTarget = &target;
    // The snapshot must be taken on each change of target, or HasTargetTurnedAway and MarkTarget
    // would work with the previous target's place.
    m_targetStartingLocation = target.isobody->position();
    m_targetStartingDirection = Util::CalcDirection(Position(), m_targetStartingLocation);
    RecordNewTarget(ec, target);
}

// Both conditions must hold. If the target first lay due east and now lies due north, the dot
// product is 0, which is below a minDot of 0.5; it counts once the target is also minDistance away
// from where it started. The direction is taken from the unit's present position, so the distance
// test keeps the unit's own movement from triggering this alone.
bool UnitAI::HasTargetTurnedAway(const EntityController& target, float minDot, float minDistance) const {
    const engine::Vector3 position = target.isobody->position();
    return engine::Vector3::Distance(position, m_targetStartingLocation) >= minDistance &&
           engine::Vector3::Dot(Util::CalcDirection(Position(), position), m_targetStartingDirection) < minDot;
}

// False for a missing, dead or immobile target, so a caller has to handle a target's death
// separately.
bool UnitAI::HasTargetEscaped(float attackRadius) const {
    const EntityController* target = m_currentTarget.Alive();
    return target && target->Moves() &&
           !Util::AttackerRangeCheck2D(*target, ec, attackRadius * GlobalVars::ATTACK_RANGE_PADDING);
}

void UnitAI::MarkTarget(EntityController& target) const {
    ParticleEffectsMgr::Play(TagEnum::troop_target, IsoTransform::iso2Screen(m_targetStartingLocation),
                             target.GetFootprintSize(), ParticleEffectsMgr::WHOLE_EFFECT, &target);
}

// Call it before the target is cleared, since ClearPathing forgets the wall and its count would
// stay too high. Call it once per counted attacker, because each call takes one off. A dead wall
// is still counted down, as Get returns it too.
void UnitAI::ReleaseWallTarget() const {
    EntityController* wall = m_currentTarget.Get();
    if (wall && wall->IsWall()) wall->SetWallAttackerCount(wall->wallAttackerCount() - 1);
}

// --- attacks

void UnitAI::BeginAttack(EntityController& target) {
    m_isAttacking = true;
    attackHelper.attackTarget = &target;
}

// The current target and m_isAttacking stay as they are, so the unit resumes what it was doing
// after the pause. The interval is added, not assigned: with 0.5 left and an interval of 2, the
// next regular attack waits 2.5.
void UnitAI::BeginExtraShot(EntityController& target, float interval) {
    m_interruptTime = 1;
    attackHelper.attackTarget = &target;
    attackCooldown += interval;
}

// The target isn't a parameter: attackHelper.attackTarget must have been set by BeginAttack or
// BeginExtraShot. Subclasses override this to add to the strike.
void UnitAI::Strike(Action onComplete) {
    attackHelper.Attack(std::move(onComplete));
}

UnitAI::Action UnitAI::FinishAttack() {
    // The strike may end after this AI has been replaced and freed, so the callback is guarded
    // instead of holding a bare this.
    return WhileInCharge([this] { OnFinishedAttack(); });
}

void UnitAI::After(float battleSeconds, Action action) {
    BattleMgr::WaitSecondsDeterministic(battleSeconds, WhileInCharge(std::move(action)));
}

// --- moving

void UnitAI::Move() {
    // An attack on the way has replaced the walk animation.
    if (!m_isMoving || (!m_isAttacking && ec.currentDisplayAction != TagEnum::walk)) StartMoveAnimation();
    // Set after the test above, which needs the old value to start the walk animation on the first
    // step.
    m_isMoving = true;
    m_waypointer.Update(GetSpeed());
}

void UnitAI::MoveOrStop(bool mayMove) {
    // IsSet is true for a dead target as well, so a unit keeps moving until its AI drops that
    // target.
    if (mayMove && (m_currentTarget.IsSet() || m_isRallying)) return Move();
    // During an attack m_isMoving stays true and the attack animation isn't cut off; a later call
    // makes the stop once the attack is over.
    if (!m_isMoving || m_isAttacking) return;
    m_isMoving = false;
    // Aircraft keep their moving animation while they hover in place.
    if (MovementOf(m_family) == WaypointHelper::Model::Ground) StartIdleAnimation();
}

void UnitAI::StartMoveAnimation() const {
    ec.ChangeDisplayState(TagEnum::walk);
}

void UnitAI::StartIdleAnimation() const {
    // Resets can run while the unit is outside the simulation, where its display state is left
    // alone.
    if (ec.InSimulation) ec.ChangeDisplayState(TagEnum::idle);
}

void UnitAI::TakeOff() const {
    // Height is subtracted from z: a minimum height of 3 takes z from 0 to -3.
    ec.ForcePosition(Position() - engine::Vector3(0, 0, troop.GetMinHeight()));
    // Above the very middle there is no direction to it, and an aircraft without a heading would never move.
    const bool isAboveMiddle = Position().XY().Length() < 0.01f;
    ec.ForceDirection(isAboveMiddle ? engine::Vector3(1, 0) : -Position());
    StartMoveAnimation();
}

bool UnitAI::IsInBattleWorld() {
    return !Main::IsAtPeacefulHome() && !Main::IsVisiting();
}

// --- paratroopers and carriers

bool UnitAI::IsFalling() const {
    return troop.GetParatrooperHelper() && troop.GetParatrooperHelper()->IsFalling();
}

bool UnitAI::TickFall() {
    if (IsFalling()) troop.GetParatrooperHelper()->SimTick();
    // Asked again because the tick above may have ended the fall; the caller can then let the unit
    // act in the same tick.
    return IsFalling();
}

void UnitAI::TickCarrier() {
    if (m_apcHelper) m_apcHelper->SimTick();
}

void UnitAI::OnMinionSpawn(EntityController& minion) {
    if (m_apcHelper) m_apcHelper->OnMinionSpawn(minion);
}

void UnitAI::OnMinionDeath(EntityController& minion) {
    if (m_apcHelper) m_apcHelper->OnMinionDeath(minion);
}

}  // namespace game
