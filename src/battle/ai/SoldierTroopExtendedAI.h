#pragma once

#include "battle/ai/SoldierTroopAI.h"
#include "battle/ai/SpecialAttacks.h"

namespace game {

// A soldier with special attacks, a second weapon for some targets, and protection when it is rallied. It searches
// without landmarks, and takes no orders from a carrier.
class SoldierTroopExtendedAI final : public SoldierTroopAI {
  public:
    using SoldierTroopAI::SoldierTroopAI;

    void OnAddedToSimulation() override;
    void Reset() override;
    void ForceAttackTarget(EntityController&) override {}
    void DirectMinionsToAttack(EntityController&) override {}
    UnitNodeCostData GetUnitNodeCostData() const override;

  private:
    void Think() override;
    void ResetForNewTarget() override;
    void OnTargetFound(const TargetSelectorSearchResult& result) override;
    void Attack(EntityController& target) override;
    void Strike(Action onComplete) override;
    void OnFinishedAttack() override;
    void OnRallyEffect() override;
    bool ShouldMelee(const EntityController& target) const;

    SpecialAttacks m_specialAttacks{*this};
};

}  // namespace game
