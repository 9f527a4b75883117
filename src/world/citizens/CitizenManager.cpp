/*
 * Counts the city's citizens and moves them in and out of homes. The lists live in one
 * CitizenPool: citizens holds everyone, available those free for a job, and pendingRemoval counts
 * those who lost their home but stay until their job ends. RemoveCitizens detaches a home's
 * citizens, and PrepareToRemove decides who leaves. A home that takes in citizens from
 * GetHomelessCitizens must then call NotifyCitizensRehomed, or the counts of housed and homeless
 * go wrong.
 */
#include "world/citizens/CitizenManager.h"

#include <algorithm>
#include <utility>

#include "config/settings/CitySettings.h"
#include "presentation/display/IsoBody.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/citizens/CitizenPool.h"
#include "world/entity/EntityController.h"

// The city's citizens and their homes.
namespace game {

void CitizenManager::Reset() {
    CitizenPool::Get() = {};
}

int32_t CitizenManager::GetTotalCitizens() {
    return static_cast<int32_t>(CitizenPool::Get().citizens.size());
}

int32_t CitizenManager::GetNumCitizensAvailable() {
    return static_cast<int32_t>(CitizenPool::Get().available.size());
}

int32_t CitizenManager::GetNumHousedCitizens() {
    return GetTotalCitizens() - GetNumHomelessCitizens();
}

int32_t CitizenManager::GetNumHomelessCitizens() {
    return CitizenPool::Get().pendingRemoval;
}

int32_t CitizenManager::GetNumCitizensForRevolution() {
    // With a limit of 5 and 3 housed citizens the answer is 3; with none housed it is still 1.
    return std::max(1, std::min(GlobalVars::NATION_CHANGE_CITIZENS_USED, GetNumHousedCitizens()));
}

const CitizenManager::Citizens& CitizenManager::GetAvailableCitizens() {
    return CitizenPool::Get().available;
}

bool CitizenManager::IsCitizenAvailable(const EntityController& citizen) {
    return std::ranges::count(GetAvailableCitizens(), &citizen, &Citizen::Get) > 0;
}

void CitizenManager::AddCitizens(const Citizens& citizens) {
    CitizenPool& pool = CitizenPool::Get();
    for (const Citizen& citizen : citizens) {
        if (!citizen) continue;
        const EntityController* home = CitizenPool::HomeOf(*citizen);
        if (home && home->isobody) citizen->ForcePosition(home->isobody->position());
        pool.citizens.push_back(citizen);
        pool.available.push_back(citizen);
    }
}

void CitizenManager::RemoveCitizens(Citizens& citizens) {
    // All homes are cleared first; otherwise PrepareToRemove could pick a free citizen of this
    // same home to stand in for a busy one.
    for (const Citizen& citizen : citizens)
        if (citizen) CitizenPool::SetHome(*citizen, nullptr);
    PrepareToRemove(citizens);
    CitizenPool::RefreshHud();
}

void CitizenManager::PrepareToRemove(Citizens& citizens) {
    CitizenPool& pool = CitizenPool::Get();
    // The caller's list is emptied before the loop, so the changes that swaps make to home lists
    // can't disturb the walk.
    for (const Citizen& citizen : std::exchange(citizens, {})) {
        if (!citizen) continue;
        if (IsCitizenAvailable(*citizen)) {
            pool.RemoveFromGame(*citizen);
            continue;
        }
        const auto housed = std::ranges::find_if(
            pool.available, [](const Citizen& other) { return other && CitizenPool::HomeOf(*other); });
        if (housed == pool.available.end()) {
            ++pool.pendingRemoval;
            continue;
        }
        const Citizen neighbour = *housed;
        // The busy citizen gets the neighbour's home, and the neighbour leaves in its place, so
        // the city loses one citizen while the job keeps its worker.
        SwapCitizenHomes(*citizen, *neighbour);
        pool.RemoveFromGame(*neighbour);
    }
}

CitizenManager::Citizens CitizenManager::GetHomelessCitizens(int32_t cap) {
    Citizens homeless;
    for (const Citizen& citizen : CitizenPool::Get().citizens) {
        if (static_cast<int32_t>(homeless.size()) >= cap) break;
        if (citizen && !CitizenPool::HomeOf(*citizen)) homeless.push_back(citizen);
    }
    return homeless;
}

void CitizenManager::NotifyCitizensRehomed(const Citizens& citizens) {
    CitizenPool::Get().pendingRemoval -= static_cast<int32_t>(citizens.size());
}

void CitizenManager::SwapCitizenHomes(EntityController& first, EntityController& second) {
    EntityController *firstHome = CitizenPool::HomeOf(first), *secondHome = CitizenPool::HomeOf(second);
    const auto replace = [](EntityController* home, EntityController& leaving, EntityController& coming) {
        auto* helper = home ? home->Get<CitizenHomeHelper>() : nullptr;
        if (!helper) return;
        helper->RemoveCitizen(leaving);
        helper->AddCitizen(coming);
    };
    // Both homes were read beforehand, as SetHome replaces them below. A missing home is skipped,
    // so if first has none, it just takes second's place.
    replace(secondHome, second, first);
    replace(firstHome, first, second);
    CitizenPool::SetHome(first, secondHome);
    CitizenPool::SetHome(second, firstHome);
}

}  // namespace game
