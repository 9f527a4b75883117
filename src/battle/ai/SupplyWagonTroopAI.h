#pragma once

#include "battle/ai/SoldierTargetSelector.h"
#include "battle/ai/SpecialAttacks.h"
#include "battle/ai/UnitAI.h"

namespace game {

// A healer on wheels. It keeps choosing the unit of its side that needs it most, drives there, and heals it. It takes
// no orders but rallies.
class SupplyWagonTroopAI : public UnitAI {
  public:
    SupplyWagonTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void Rally(engine::Vector3 position) override;
    void Rally(EntityController& target, const Action& onTargetFoundDead) override;  // it just pauses
    void PathTo(engine::Vector3 location) override;
    UnitNodeCostData GetUnitNodeCostData() const override;

  private:
    void Think() override;
    void ResetForNewTarget() override;
    bool FollowRally();  // true while it lasts
    bool IsInRange(const EntityController& target) const;
    void Heal(EntityController& target);
    void OnPathFound(const TargetSelectorSearchResult& result);
    void Follow(const TargetSelectorSearchResult& result);

    SoldierTargetSelector m_targetSelector;
    TargetRef m_bestHealingCandidate;
    bool m_searchForWoundedTargets = false;
    bool m_healed_target = false;  // the current target was healed; the next one is due
    bool m_wasRalliedInPlace = false;
};

// A wagon that also casts a tactic with every n-th heal, where its patient stood when the heal began.
class SupplyWagonTroopExtendedAI final : public SupplyWagonTroopAI {
  public:
    using SupplyWagonTroopAI::SupplyWagonTroopAI;

    void OnAddedToSimulation() override;
    void Reset() override;

  private:
    void Strike(Action) override;

    CastOnAttackCounter m_casts;
};

}  // namespace game
