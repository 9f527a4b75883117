#pragma once

#include "engine/Pending.h"

namespace game {

// Leagues of players by trophies.
struct LeagueMgr {
    PENDING("leagues");
    static void FixedUpdate() {}
    static void Reset() {}
};

}  // namespace game
