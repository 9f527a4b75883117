#pragma once

#include <vector>

#include "battle/ai/SoldierTargetSelector.h"
#include "battle/ai/UnitAI.h"

namespace game {

// A commando shoots at units and plants charges on buildings. A spy is a commando that disarms traps and locks defences
// down instead, and skips targets that can be reached only through a breach (CommandoTroopAISpy.cpp).
class CommandoTroopAI final : public UnitAI {
  public:
    CommandoTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void OnKnockbackWakeup() override;
    void Rally(engine::Vector3 position) override;
    void Rally(EntityController& target, const Action& onTargetFoundDead) override;
    void SetAttackTarget(EntityController& target) override;
    void ShootAtTarget(EntityController& target) override;
    void AttackType(TagEnum tag) override;
    void PathTo(engine::Vector3 location) override;
    UnitNodeCostData GetUnitNodeCostData() const override;

  private:
    void Think() override;
    void ClearPathing() override;
    void ResetForNewTarget() override;
    void OnFinishedAttack() override;

    bool KeepUpTarget();  // false: the step ends
    void SearchForTarget();
    void FindPathTo(EntityController& target);
    void Approach(EntityController& target);
    SoldierTargetSelector::Completion TargetFound();
    void OnTargetSelectionComplete(const TargetSelectorSearchResult& result);
    bool ShouldAttack(const EntityController& target) const;
    bool IsWithin(const EntityController& target, float extraRange) const;
    void Attack(EntityController& target);

    // --- spies
    void TryHighlightSpyTargets() const;
    bool KeepUpSpyTarget(EntityController& target);
    EntityController* FindTrapTarget() const;
    EntityController* FindLockdownTarget() const;
    bool IsUnreachable(const EntityController& target) const;
    void OnTargetSelectionCompleteSpy(const TargetSelectorSearchResult& result);
    void AttackAsSpy(EntityController& target);
    void StartOver();  // also forgets what was unreachable

    SoldierTargetSelector m_targetSelector;
    const bool m_isSpy;
    bool m_targetIsCommandoRangedUnit = false;
    float m_commandoAttackRadius = 0, m_attackSpeed = 0;  // against the current target
    std::vector<EntityController::Ref> m_unreachableTargets;
};

}  // namespace game
