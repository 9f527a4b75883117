#pragma once

#include "engine/Pending.h"

namespace game {

// The player's army.
struct TroopMgr {
    PENDING("army: the troop manager");
    static void Init() {}
    static void Reset() {}
};

}  // namespace game
