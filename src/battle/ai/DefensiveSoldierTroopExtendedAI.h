#pragma once

#include "battle/ai/DefensiveSoldierTroopAI.h"
#include "battle/ai/SpecialAttacks.h"

namespace game {

// A ground defender with special attacks and a preferred kind of target. It searches without landmarks.
class DefensiveSoldierTroopExtendedAI final : public DefensiveSoldierTroopAI {
  public:
    using DefensiveSoldierTroopAI::DefensiveSoldierTroopAI;

    void OnAddedToSimulation() override;
    void Reset() override;
    UnitNodeCostData GetUnitNodeCostData() const override;

  private:
    void Think() override;
    void ResetForNewTarget() override;
    void OnFinishedAttack() override;
    void OnTargetFound(const TargetSelectorSearchResult& result) override;
    EntityController* PickTarget() const override;
    bool IsTargetInWorldBounds(const EntityController&) const override { return true; }  // it follows planes out

    SpecialAttacks m_specialAttacks{*this};
};

}  // namespace game
