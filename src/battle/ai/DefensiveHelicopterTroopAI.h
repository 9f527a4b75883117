#pragma once

#include "battle/ai/AirTroopTargetSelector.h"
#include "battle/ai/UnitAI.h"

namespace game {

// A defending helicopter hunts the nearest attacker, and fires as soon as it is in range.
class DefensiveHelicopterTroopAI final : public UnitAI {
  public:
    DefensiveHelicopterTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    bool IsAttacking(TagEnum) const override { return m_isAttacking; }
    EntityController* GetCurrentTarget() const override { return nullptr; }  // its target is hidden from other units
    void Rally(engine::Vector3 position) override;
    void Rally(EntityController& target, const Action& onTargetFoundDead) override;
    void SetAttackTarget(EntityController& target) override;

  private:
    void Think() override;
    void ResetForNewTarget() override;
    void OnFinishedAttack() override;
    void SearchForNewTarget();
    void OnTargetFound(EntityController& target);
    void Attack(EntityController& target);

    AirTroopTargetSelector m_targetSelector;
};

}  // namespace game
