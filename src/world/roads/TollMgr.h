#pragma once

#include "engine/Pending.h"

namespace game {

// Tolls of the city's roads.
struct TollMgr {
    PENDING("tolls");
    static void FixedUpdate() {}
    static void ResetHarvestTime() {}
    static int GetResourceAvailable() { return 0; }  // the gold that waits to be collected
    static void RemovePercentage(float /*share*/) {}
};

}  // namespace game
