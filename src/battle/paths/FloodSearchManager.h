#pragma once

#include "engine/Pending.h"

namespace game {

// Runs the path searches that were asked for in a fixed step.
struct FloodSearchManager {
    PENDING("battles: path search");
    static void InitPool(int) {}
    static void Reset() {}
    static void DirtyAllLandmarks() {}  // a wall has fallen
    static void FixedUpdate() {}
};

}  // namespace game
