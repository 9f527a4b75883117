/*
 * Passes a unit's orders and questions on to its home state machine, its attack state machine and
 * its attack helper. Movement and path costs go to whichever state machine is current, while
 * battle orders go through AI(), which belongs to the attack one in both modes. Orders that take
 * their target by pointer drop a null one, since the AI takes references. The last part keeps the
 * link from a unit to its master and tells the AI about minions.
 */
#include "battle/ai/TroopAI.h"
#include "battle/ai/TroopHelper_AwayHelper.h"
#include "battle/army/TroopHelper_HomeHelper.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Orders that a unit forwards to its behaviours, and its links to other units.
namespace game {

TroopAI& TroopHelper::AI() const {
    return m_attackStateMachineHelper->AI();
}

// The current helper is a borrowed pointer to one of the two that this unit holds, so replacing
// either of them means choosing the mode again.
void TroopHelper::SetAttackMode(bool onOff) {
    if (onOff)
        m_currentStateMachineHelper = m_attackStateMachineHelper.get();
    else
        m_currentStateMachineHelper = m_homeStateMachineHelper.get();
}

// Passing false does nothing; in particular it doesn't start attack mode.
void TroopHelper::SetHomeMode(bool onOff) {
    if (onOff) SetAttackMode(false);
}

UnitNodeCostData TroopHelper::GetUnitNodeCostData() const {
    return m_currentStateMachineHelper->GetUnitNodeCostData();
}

void TroopHelper::PathTo(engine::Vector3 location, const Action& onComplete) {
    m_currentStateMachineHelper->PathTo(location, onComplete);
}

// --- at home

void TroopHelper::SetTroopHome(EntityController* home) {
    m_homeStateMachineHelper->home = home;
}

void TroopHelper::ClearTroopPathHome() {
    m_homeStateMachineHelper->CancelPathingHome();
}

bool TroopHelper::CanSalute() const {
    return m_homeStateMachineHelper->CanSalute();
}

void TroopHelper::Salute(bool freeze) {
    constexpr float SECONDS = 1.5f;
    if (!ec.Object().IsActive() || !ec.HasTag(TagEnum::salutes) || !CanSalute()) return;
    // A salute that is already showing isn't started again, so repeated calls don't restart the
    // animation.
    if (ec.currentDisplayAction == TagEnum::salute) return;
    if (freeze)
        ec.DoInteruptingAnimation_FreezeAtEnd(TagEnum::salute, SECONDS);
    else
        ec.DoInteruptingAnimation(TagEnum::salute, SECONDS);
}

void TroopHelper::SetIdle() {
    const TagEnum last = ec.GetLastDisplayStateAction();
    // Both idle states count, so a unit in idle_castle isn't pushed into the plain idle.
    if (last != TagEnum::idle && last != TagEnum::idle_castle) ec.ChangeDisplayState(TagEnum::idle);
}

// --- in battle

void TroopHelper::ClearTarget() {
    m_attackStateMachineHelper->Reset();
}

void TroopHelper::SetTarget(EntityController* target) {
    if (target) AI().ApproachTarget(*target);
}

void TroopHelper::SetTargetLocation(engine::Vector3 position) {
    AI().SetTargetLocation(position);
}

void TroopHelper::SetAttackTarget(EntityController* target) {
    if (target) AI().SetAttackTarget(*target);
}

void TroopHelper::ForceAttackTarget(EntityController* target) {
    if (target) AI().ForceAttackTarget(*target);
}

void TroopHelper::ShootAtTarget(EntityController* target) {
    if (target) AI().ShootAtTarget(*target);
}

// With a null target the callback is dropped along with the order, so it isn't called.
void TroopHelper::RallyToTarget(EntityController* target, const Action& onTargetFoundDead) {
    if (target) AI().Rally(*target, onTargetFoundDead);
}

void TroopHelper::RallyToLocation(engine::Vector3 position) {
    AI().Rally(position);
}

bool TroopHelper::HasRallyTarget() const {
    return AI().HasRallyTarget();
}

bool TroopHelper::IsRallying() const {
    return AI().IsRallying();
}

bool TroopHelper::IsAttacking(TagEnum tag) const {
    return AI().IsAttacking(tag);
}

void TroopHelper::AttackType(TagEnum preference) {
    AI().AttackType(preference);
}

EntityController* TroopHelper::GetCurrentTarget() const {
    return AI().GetCurrentTarget();
}

// Queues every player troop, whatever it aims at; RetargetNextAttacker checks the aim later, one
// unit per call. Earlier entries stay, so a second call before the queue has run out adds the same
// units again.
void TroopHelper::RetargetAttackers() {
    for (const EntityController::Ref& unit : TagQuery::All(TagEnum::player_troop)) m_attackers.push_back(unit);
}

// The queue must hold at least one entry, because front() has no valid result on an empty list.
void TroopHelper::RetargetNextAttacker() {
    // This is a copy because the erase below destroys the entry itself.
    const EntityController::Ref attacker = m_attackers.front();
    m_attackers.erase(m_attackers.begin());
    // A unit that has vanished, or has picked another target since it was queued, is left alone.
    if (attacker && attacker->GetCurrentTarget() == &ec) attacker->ClearTarget();
}

void TroopHelper::Taunt(EntityController& taunter) {
    m_attackHelper->Taunt(taunter);
}

float TroopHelper::GetDamageDoneToTarget(const EntityController& target) const {
    return m_attackHelper->GetDamageDoneToTarget(target);
}

float TroopHelper::GetApproximateDamageDoneToTarget_FAST(const EntityController& target) const {
    return m_attackHelper->GetApproximateDamageDoneToTarget_FAST(target);
}

float TroopHelper::GetTotalDamageDealt() const {
    return m_attackHelper->totalDamageDealt;
}

// --- masters and minions

void TroopHelper::SetMaster(EntityController* master) {
    m_master = master;
    // The kind is stored beside the link, so it stays known when the link no longer leads to a
    // unit.
    m_masterKind = master ? master->entityId : TagEnum::NULL_TAG;
    // Health bonuses can depend on the master, as TECH_APC_SPAWN_HP_BONUS does for soldiers from
    // an apc, so the stored value is dropped.
    m_maxHealthInBattle.reset();
}

EntityController* TroopHelper::GetTroopMaster() const {
    return m_master.Get();
}

void TroopHelper::OnMinionSpawn(EntityController& minion) {
    AI().OnMinionSpawn(minion);
}

void TroopHelper::OnMinionDeath(EntityController& minion) {
    AI().OnMinionDeath(minion);
}

void TroopHelper::DirectMinionsToAttack(EntityController* target) {
    if (target) AI().DirectMinionsToAttack(*target);
}

bool TroopHelper::CanSupportHelicopterModeDeployTroops() const {
    return m_currentHelicopterMode == EHelicopterMode::SupportTransport ||
           m_currentHelicopterMode == EHelicopterMode::SupportTransportHeal;
}

}  // namespace game
