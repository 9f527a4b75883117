#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/Ref.h"
#include "world/citizens/CitizenLedgerInfo.h"

namespace game {

class EntityController;

// The city's citizens and their jobs. Homes bring them and take them away. A timed job takes as many as it needs, at
// random, and gives them back when it ends:
//
//     if (!CitizenManager::StartCitizenJob(tree, TargetType::gather, 2)) return;  // too few are free
//     CitizenManager::StopCitizenJob(tree, TargetType::gather);
//
// A citizen whose home has gone finishes its job first; then it, or another in its place, leaves the city.
struct CitizenManager {
    using Citizen = engine::Ref<EntityController>;
    using Citizens = std::vector<Citizen>;
    using Jobs = std::vector<std::pair<Citizen, Citizens>>;  // each job with those who work on it
    using TargetType = CitizenLedgerInfo::TargetType;

    static void Create() { Reset(); }
    static void Reset();  // whenever the world is built anew

    // --- how many
    static int32_t GetTotalCitizens();
    static int32_t GetNumCitizensAvailable();  // free for a job
    static int32_t GetNumHousedCitizens();
    static int32_t GetNumHomelessCitizens();
    static int32_t GetNumCitizensForRevolution();
    static const Citizens& GetAvailableCitizens();
    static bool IsCitizenAvailable(const EntityController& citizen);

    // --- homes
    static void AddCitizens(const Citizens& citizens);  // each begins at its home
    // Removes the citizens of a home and clears the list. Free citizens leave the city at once. A busy one gets the
    // home of a free citizen, who leaves instead; if there is none, it leaves after its job.
    static void RemoveCitizens(Citizens& citizens);
    static void PrepareToRemove(Citizens& citizens);  // the same, for citizens who no longer have a home
    static Citizens GetHomelessCitizens(int32_t cap);
    static void NotifyCitizensRehomed(const Citizens& citizens);
    static void SwapCitizenHomes(EntityController& first, EntityController& second);

    // --- jobs. Starting answers false, and changes nothing, with too few citizens or when the job runs already.
    static bool StartCitizenJob(EntityController& consumer, TargetType target, int32_t numToUse);
    static void StopCitizenJob(EntityController& consumer, TargetType target);
    static void ContinueCitizenJob(EntityController& consumer);  // after the world was built anew
    // For places with several jobs at a time, such as researches or expeditions. `id` tells them apart.
    static bool StartCitizenMultiJob(EntityController& consumer, int32_t numCitizens, TargetType target, int32_t id);
    static void StopCitizenMultiJob(EntityController& consumer, int32_t numCitizens, TargetType type, int32_t id);
    static void ContinueCitizenMultiJob(EntityController& consumer);
    static const Jobs& GetCitizenConsumerJobs();
    static Citizens GetCitizensOnJob(const EntityController& consumer);
    // While the player moves the place of a job, its workers wait; then they run to where it stands.
    static void OnJobMoveStart(const EntityController& consumer);
    static void OnJobMoveComplete(const EntityController& consumer);
    static bool HasEnoughCitizensToContinueJob(const EntityController& consumer);

    // --- ending the jobs of so many busy citizens at once: whether there are enough, what it costs in crowns, doing it
    static bool CanFreeUpWorkers(int32_t numWorkers);
    static int32_t GetCostToFreeUpWorkers(int32_t numWorkers, Citizens& consumers);  // the cheapest jobs; 0: too few
    static int32_t GetCostToFreeUpWorkers(int32_t numWorkers);
    static void FreeUpWorkers(int32_t numWorkers);
    static void FreeUpWorkersForFree(int32_t numWorkers);
};

}  // namespace game
