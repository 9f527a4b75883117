#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

class EntityController;

// The city's citizens and their jobs.
struct CitizenManager {
    PENDING("citizens");
    static void Create() {}
    static void Reset() {}
    static int32_t GetNumAvailable() { return 0; }
    static int32_t GetNumHoused() { return 0; }
};

}  // namespace game
