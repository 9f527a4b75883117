/*
 * Keeps the lists of citizens and moves each citizen between available and busy as jobs take and
 * return them. Assign draws random free citizens into a consumer's crew and gives each its order;
 * FreeUpCitizens takes them out again and passes them to Release. Release either makes a citizen
 * available or, while removals are pending, lets one without a home leave the city.
 */
#include "world/citizens/CitizenPool.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "ui/hud/MainHud.h"
#include "world/citizens/CitizenHelper.h"
#include "world/entity/EntityController.h"

namespace game {

CitizenPool& CitizenPool::Get() {
    static CitizenPool pool;
    return pool;
}

// The crews in jobs are not searched, so a working citizen must be taken out of its crew first, as
// FreeUpCitizens does.
void CitizenPool::RemoveFromGame(EntityController& citizen) {
    std::erase(citizens, &citizen);
    std::erase(available, &citizen);
    std::erase(busy, &citizen);
    Main::RemoveCitizenFromSimulation(&citizen);
}

void CitizenPool::RefreshHud() {
    if (Main::pm()) Main::updateHud(Main::pm());
}

// Null means no home, but also an entity without a CitizenHelper; Release treats both as homeless.
EntityController* CitizenPool::HomeOf(const EntityController& citizen) {
    const auto* walker = citizen.Get<CitizenHelper>();
    return walker ? walker->GetCitizenHome() : nullptr;
}

void CitizenPool::SetHome(EntityController& citizen, EntityController* home) {
    if (auto* walker = citizen.Get<CitizenHelper>()) walker->SetCitizenHome(home);
}

// Consumers are compared by address. The result points into jobs, so don't keep it while entries
// are added or removed.
CitizenPool::Citizens* CitizenPool::FindJob(const EntityController& consumer) {
    const auto found = std::ranges::find_if(jobs, [&](const auto& job) { return job.first.Get() == &consumer; });
    return found == jobs.end() ? nullptr : &found->second;
}

CitizenPool::Citizens& CitizenPool::BeginJob(EntityController& consumer) {
    Citizens* running = FindJob(consumer);
    return running ? *running : jobs.emplace_back(&consumer, Citizens()).second;
}

// Takes up to count citizens and stops early when none are free. An order must not add or remove
// jobs, because workers refers into the job list throughout the loop.
void CitizenPool::Assign(EntityController& consumer, int32_t count, Order order) {
    Citizens& workers = BeginJob(consumer);
    for (; count > 0 && !available.empty(); --count) {
        const auto place = available.begin() + Util::RandomRange(0, static_cast<int32_t>(available.size()));
        // Copied, because the erase below ends the life of the element at place.
        const CitizenManager::Citizen citizen = *place;
        available.erase(place);
        if (!citizen) continue;
        busy.push_back(citizen);
        workers.push_back(citizen);
        if (auto* walker = citizen->Get<CitizenHelper>()) (walker->*order)(consumer);
    }
}

// Shrinks the crew to finalCount, which must not be negative, or the loop would go on to take from
// an empty crew.
void CitizenPool::FreeUpCitizens(EntityController& consumer, int32_t finalCount) {
    for (;;) {
        // Looked up anew in each round, because Release calls out to other classes and a pointer
        // kept from before might no longer hold.
        Citizens* workers = FindJob(consumer);
        if (!workers || static_cast<int32_t>(workers->size()) <= finalCount) return;
        const CitizenManager::Citizen citizen = workers->back();
        workers->pop_back();
        std::erase(busy, citizen);
        if (citizen) Release(citizen);
    }
}

// If a busy citizen has no home, the released one gives up its own home to it and leaves the city.
void CitizenPool::Release(const CitizenManager::Citizen& citizen) {
    if (auto* walker = citizen->Get<CitizenHelper>()) walker->StopCitizenJob();
    if (pendingRemoval > 0 && HomeOf(*citizen)) {
        const auto homeless = std::ranges::find_if(
            busy, [](const CitizenManager::Citizen& worker) { return worker && !HomeOf(*worker); });
        if (homeless != busy.end())
            CitizenManager::SwapCitizenHomes(*citizen, **homeless);
        else
            DBG::Log("A citizen is supposed to be removed, but there is no homeless citizen to take its home.",
                     DBG::ERROR);
    }
    // The home is looked up again because the swap may have taken it. If no homeless worker was
    // found, the citizen still has its home, becomes available, and the removal stays pending for
    // a later release.
    if (pendingRemoval > 0 && !HomeOf(*citizen)) {
        --pendingRemoval;
        RemoveFromGame(*citizen);
    } else {
        available.push_back(citizen);
    }
}

}  // namespace game
