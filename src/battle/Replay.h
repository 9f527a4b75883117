#pragma once

#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

// A recorded battle that is played again.
struct Replay {
    PENDING("battles: replays");
    static void RecordDropDonatedTroops(engine::Vector3) {}
    static void RecordDropMercenaries(engine::Vector3) {}
    void Tick(int) {}
    bool IsFriendlyChallenge() const { return false; }
    bool HasAttackStarted() const { return false; }
};

}  // namespace game
