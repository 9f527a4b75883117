#pragma once

#include <functional>

#include "battle/paths/FloodNode.h"
#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// The behaviour of a unit in battle, as its TroopHelper sees it. A kind of AI ignores the orders that it doesn't
// override. UnitAI holds what the kinds share; TroopHelper_AwayHelper picks the kind.
class TroopAI : public engine::Referable {
  public:
    using Action = std::function<void()>;

    // --- lifecycle
    virtual void OnAddedToSimulation() {}
    virtual void SimTick() {}
    virtual void Reset() {}  // drops its target and its orders
    virtual void OnKnockbackWakeup() {}
    virtual void OnDeath() {}
    virtual void ShowBlessingBuffEffects() {}

    // --- queries
    virtual bool IsRallying() const { return false; }
    virtual bool HasRallyTarget() const { return false; }
    virtual bool IsAttacking(TagEnum /*tagOfTarget*/) const { return false; }
    virtual EntityController* GetCurrentTarget() const { return nullptr; }
    virtual UnitNodeCostData GetUnitNodeCostData() const {
        return {FloodSearchCategory::Invalid, [](GridCostParameters) { return 0; }};
    }

    // --- orders
    virtual void Rally(engine::Vector3 /*position*/) {}
    virtual void Rally(EntityController& /*target*/, const Action& /*onTargetFoundDead*/) {}
    virtual void SetAttackTarget(EntityController&) {}    // a call for help; only the first one is followed
    virtual void ForceAttackTarget(EntityController&) {}  // a carrier's order to its minions
    virtual void ShootAtTarget(EntityController&) {}      // one extra shot, at once
    virtual void AttackType(TagEnum /*preferred*/) {}
    virtual void ApproachTarget(EntityController&) {}
    virtual void PathTo(engine::Vector3 /*location*/) {}
    virtual void SetTargetLocation(engine::Vector3 /*dropPoint*/) {}  // of an aircraft, before it enters the battle

    // --- carriers
    virtual void OnMinionSpawn(EntityController&) {}
    virtual void OnMinionDeath(EntityController&) {}
    virtual void DirectMinionsToAttack(EntityController&) {}
};

}  // namespace game
