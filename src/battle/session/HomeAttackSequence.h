#pragma once

#include <memory>

#include "battle/session/ISequence.h"

namespace game {

struct BattleConfig;

// The scripted raid on a new player's own city. No battle runs: the sequence ends when the last raider has fallen.
class HomeAttackSequence final : public ISequence {
  public:
    void Start() override;
    void Update() override;
    void Stop() override;
    void OnSequenceComplete();

  private:
    std::shared_ptr<BattleConfig> m_configBefore;
    bool barbsStartedAttacking = false;
    double m_endTime = 0;
};

}  // namespace game
