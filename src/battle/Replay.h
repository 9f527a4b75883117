#pragma once

#include "engine/Pending.h"

namespace game {

// A recorded battle that is played again.
struct Replay {
    PENDING("battles: replays");
    void Tick(int) {}
    bool HasAttackStarted() const { return false; }
    double originalBattleStartTime = 0;
};

}  // namespace game
