#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/Pending.h"
#include "engine/Ref.h"
#include "world/CitizenLedgerInfo.h"

namespace game {

class EntityController;

// The city's citizens and their jobs.
struct CitizenManager {
    PENDING("citizens");
    static void Create() {}
    static void Reset() {}
    static int32_t GetNumAvailable() { return 0; }
    static int32_t GetNumHoused() { return 0; }
    using Citizens = std::vector<engine::Ref<EntityController>>;
    static Citizens GetCitizensOnJob(const EntityController&) { return {}; }
    // Each job with those who work on it.
    static std::vector<std::pair<engine::Ref<EntityController>, Citizens>> GetCitizenConsumerJobs() { return {}; }
    // A timed job takes its citizens and gives them back. False, and nothing happens, when too few are free.
    static bool StartCitizenJob(EntityController&, CitizenLedgerInfo::TargetType, int32_t) { return true; }
    static void StopCitizenJob(EntityController&, CitizenLedgerInfo::TargetType) {}
    static void ContinueCitizenJob(EntityController&) {}  // after the world was built anew
    // Ending the jobs of so many busy citizens at once: whether there are enough, what it costs in crowns, and doing it.
    static bool CanFreeUpWorkers(int32_t wanted) { return wanted <= 0; }
    static int32_t GetCostToFreeUpWorkers(int32_t) { return 0; }
    static void FreeUpWorkers(int32_t) {}
    static void FreeUpWorkersForFree(int32_t) {}
};

}  // namespace game
