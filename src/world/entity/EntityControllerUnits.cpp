/*
 * Carries out the unit operations that need a decision or a sum: killing, weakening, damage totals
 * and the limiter that spreads attackers over targets. The limiter keeps a running estimate of
 * incoming troop damage on each target, raised when an attack starts and lowered when it ends,
 * with myCurrentTroopTarget linking the two calls.
 */
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"

// Unit operations in which the entity does more than forward the call.
namespace game {
namespace {

float SumOfDamageDealt(const EntityController& entity, std::span<const HelperKind> kinds) {
    float damage = 0;
    entity.EachOf(kinds, [&damage](EntityHelper& helper) { damage += helper.GetTotalDamageDealt(); });
    return damage;
}

}  // namespace

TroopHelper* EntityController::GetTroopHelper() const {
    return Get<TroopHelper>();
}

void EntityController::SetAttackMode(bool onOff) {
    attackMode = true;
    if (TroopHelper* troop = GetTroopHelper()) troop->SetAttackMode(onOff);
}

bool EntityController::KillTroop() {
    // True means there was nothing to kill, as the object is absent or already inactive; false
    // means the call went through to the kill step.
    if (!HasObject() || !Object().IsActive()) return true;
    if (TroopHelper* troop = GetTroopHelper()) troop->KillTroop();
    return false;
}

void EntityController::SetWeakened(double duration, float weakAmount) {
    const auto weaken = [=](auto& helper) { helper.SetWeakened(duration, weakAmount); };
    CallHelper<TroopHelper>(*this, weaken);
    // The building helper is weakened only if the wall helper didn't take the call, so an entity
    // with both isn't weakened twice.
    if (!CallHelper<WallHelper>(*this, weaken)) CallHelper<BuildingHelper>(*this, weaken);
}

bool EntityController::IsBeingAttackedByTheirTarget() const {
    const EntityController* target = GetCurrentTarget();
    return target && target->GetCurrentTarget() == this;
}

float EntityController::GetTotalDamageDealt() const {
    // A kind may stand in only one of the two lists that are added here, or its damage would count
    // twice.
    return SumOfDamageDealt(*this, HelperAnswers::DAMAGE_DEALT) + GetDefenderDamageDealt();
}

float EntityController::GetDefenderDamageDealt() const {
    using H = HelperKind;
    static constexpr HelperKind UNIT_AND_ITS_SENDERS[] = {H::TroopHelper, H::DefenderFactoryHelper, H::GeneralHelper,
                                                          H::GeneralDefenderHelper, H::DonatedDefendersHelper};
    return SumOfDamageDealt(*this, UNIT_AND_ITS_SENDERS);
}

void EntityController::AttackLimiterStartAttack(EntityController& target) {
    // The old target is relieved before the new one is charged. With an estimate of 40 for both, a
    // living target A drops by 40 and B rises by 40.
    if (myCurrentTroopTarget != &target) AttackLimiterEndAttack();
    target.troopDamageBeingDoneToMe += GetApproximateDamageDoneToTarget_FAST(target);
    myCurrentTroopTarget = &target;
}

void EntityController::AttackLimiterEndAttack() {
    // A dead target is left out, since its sum no longer matters.
    if (myCurrentTroopTarget && !myCurrentTroopTarget->IsDead()) AttackLimiterReset();
}

void EntityController::AttackLimiterReset() {
    if (EntityController* target = myCurrentTroopTarget.Get())
        target->troopDamageBeingDoneToMe -= GetApproximateDamageDoneToTarget_FAST(*target);
}

}  // namespace game
