#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

// The grid that the city stands on.
struct World {
    PENDING("the world grid");
    static void Create() {}
    static void Init(int32_t, int32_t, bool) {}
    static void Reset() {}
    static void Update() {}
    static int32_t GetCodes(int32_t, int32_t) { return 0; }
};

}  // namespace game
