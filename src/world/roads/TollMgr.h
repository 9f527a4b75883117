#pragma once

#include "engine/Pending.h"

namespace game {

// Tolls of the city's roads.
struct TollMgr {
    PENDING("tolls");
    static void FixedUpdate() {}
    static void ResetHarvestTime() {}
};

}  // namespace game
