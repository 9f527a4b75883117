#pragma once

#include "battle/ai/PlaneAI.h"

namespace game {

// The interceptor that an air ambush launches. It flies at the aircraft that sprang the trap, fires one missile, and
// leaves.
class AirTroopDefenderAI final : public PlaneAI {
  public:
    AirTroopDefenderAI(TroopHelper& troop, TroopAttackHelper& attackHelper);

    void OnAddedToSimulation() override;
    void SetAttackTarget(EntityController& target) override;
    bool IsAttacking(TagEnum) const override { return false; }

  private:
    void Think() override;
    void OnTargetApproach();
    void OnExitMap();

    bool m_exitingMap = false;
};

}  // namespace game
