#pragma once

#include "battle/ai/AirTroopTargetSelector.h"
#include "battle/ai/AttackerAI.h"

namespace game {

// An attacking helicopter hovers beside its target and fires from there. A supply helicopter first flies to its drop
// point, then follows and heals the army, while the player can deploy troops from it (HeliTroopAISupport.cpp).
// TroopHelper::m_currentHelicopterMode says which it is doing.
class HeliTroopAI final : public AttackerAI {
  public:
    HeliTroopAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void OnDeath() override;
    bool IsAttacking(TagEnum) const override { return m_isAttacking; }
    void SetTargetLocation(engine::Vector3 dropPoint) override { m_targetLocation = dropPoint; }

    // Fills a helicopter's capacity, and shows its range circle if it can deploy troops or attacks an area.
    static void InitTransport(TroopHelper& troop);

  private:
    void Think() override;
    void ClearPathing() override;
    void OnFinishedAttack() override;
    void FindPathToTarget(EntityController& target) override;
    void FindPath(engine::Vector3 location) override;

    void BehaviorAttack();
    void SearchForTarget();
    void AttackArea();
    void Attack(EntityController& target);

    void BehaviorTransport();
    void ChooseTransportDestination();
    void BeginBehaviorTransportHealer();
    void BehaviorTransportHealer();
    void HealOrFollow();
    void FlyTo(engine::Vector3 place);
    bool ShowCapacity() const;  // false when no more troops can be deployed from it

    AirTroopTargetSelector m_targetSelector;
    engine::Vector3 m_targetLocation;  // the drop point
    bool m_performPersistentAttack = false;
    bool m_isTravelingToDirectTarget = false;
    bool m_healed_target = false;  // the current target was healed; the next one is due
};

}  // namespace game
