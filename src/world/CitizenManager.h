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
    // Ending the jobs of so many busy citizens at once: whether there are enough, what it costs in crowns, and doing it.
    static bool CanFreeUpWorkers(int32_t wanted) { return wanted <= 0; }
    static int32_t GetCostToFreeUpWorkers(int32_t) { return 0; }
    static void FreeUpWorkers(int32_t) {}
    static void FreeUpWorkersForFree(int32_t) {}
};

}  // namespace game
