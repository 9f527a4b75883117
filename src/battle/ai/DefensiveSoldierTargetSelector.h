#pragma once

#include "battle/ai/GroundTargetSelector.h"

namespace game {

// Finds a ground defender's way to an attacker. Defenders pass their own gates, but never a wall: when the best way
// crosses one, the result is empty.
class DefensiveSoldierTargetSelector final : public GroundTargetSelector {
  public:
    DefensiveSoldierTargetSelector(TroopHelper& troop, const TroopAI& ai) : GroundTargetSelector(troop, ai) {}

    void Search(EntityController& target, Completion onComplete);

  private:
    void Evaluate(FloodSearcher& searcher, FloodNode* node) override;
    bool IsInRange(engine::Vector3 place) const;
    void EvaluateIfWallOnPath(FloodSearcher& searcher, FloodNode& last);

    engine::Vector3 m_targetPosition;  // on the ground
    float m_attackRadius = 0;
    bool m_needsNoSight = false;  // the defender shoots, or its target hovers
};

}  // namespace game
