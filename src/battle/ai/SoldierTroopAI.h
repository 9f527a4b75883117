#pragma once

#include "battle/ai/AttackerAI.h"
#include "battle/ai/SoldierTargetSelector.h"

namespace game {

// An ordinary attacking ground unit: it searches a target, walks there, and attacks until the target is dead.
class SoldierTroopAI : public AttackerAI {
  public:
    SoldierTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void OnKnockbackWakeup() override;
    void ForceAttackTarget(EntityController& target) override;
    void ShootAtTarget(EntityController& target) override;
    void DirectMinionsToAttack(EntityController& target) override;
    UnitNodeCostData GetUnitNodeCostData() const override;

  protected:
    void Think() override;
    void ClearPathing() override;
    void Strike(Action onComplete) override;
    void OnFinishedAttack() override;
    virtual void OnTargetFound(const TargetSelectorSearchResult& result);
    virtual void Attack(EntityController& target);

    // --- the parts of a step. False: the target was dropped, and the step ends.
    void CountDownClocks();
    bool KeepUpTarget();
    bool AttackIfPossible(bool& hasAttacked);

  private:
    void FindPathToTarget(EntityController& target) override;
    void FindPath(engine::Vector3 location) override;
    SoldierTargetSelector::Completion TargetFound();
    void SearchForTarget();
    bool IsInReach(const EntityController& target) const;
    bool SeesDefenderToAttack();

    SoldierTargetSelector m_targetSelector;
    float m_cachedAttackRadius;
    float m_scanForDefendersCooldown = 0;
    bool m_shouldScanForDefenders;  // it leaves a building alone while a defender is near
};

}  // namespace game
