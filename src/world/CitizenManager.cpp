/*
 * Keeps the roll of citizens and moves them between homes. All state is in one CitizenPool:
 * citizens lists everybody, available and busy tell who is free, and pendingRemoval counts
 * removals still owed. RemoveCitizens takes free citizens out at once; for the others a free,
 * housed neighbour goes instead, or the debt grows. NotifyCitizensRehomed lowers that debt again.
 */
#include "world/CitizenManager.h"

#include <algorithm>

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "core/DBG.h"
#include "presentation/IsoBody.h"
#include "world/CitizenHelper.h"
#include "world/CitizenHomeHelper.h"
#include "world/CitizenPool.h"
#include "world/EntityController.h"

// Who lives in the city, and where.
namespace game {

CitizenPool& CitizenPool::Get() {
    static CitizenPool pool;
    return pool;
}

void CitizenPool::RemoveFromGame(EntityController& citizen) {
    // The citizen may be in either working list, so all are searched, and no list holds it any
    // more when the simulation drops it.
    std::erase(citizens, &citizen);
    std::erase(available, &citizen);
    std::erase(busy, &citizen);
    Main::RemoveCitizenFromSimulation(&citizen);
}

void CitizenPool::RefreshHud() {
    if (Main::pm()) Main::updateHud(Main::pm());
}

EntityController* CitizenPool::HomeOf(const EntityController& citizen) {
    const auto* walker = citizen.Get<CitizenHelper>();
    return walker ? walker->GetCitizenHome() : nullptr;
}

void CitizenPool::SetHome(EntityController& citizen, EntityController* home) {
    if (auto* walker = citizen.Get<CitizenHelper>()) walker->SetCitizenHome(home);
}

void CitizenManager::Reset() {
    // The pool is overwritten in place, so references from Get() stay valid; citizens are not
    // removed from the simulation here.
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
    // The number of homeless is the count of owed removals, not a search through the homes.
    // GetNumHousedCitizens is derived from it.
    return CitizenPool::Get().pendingRemoval;
}

int32_t CitizenManager::GetNumCitizensForRevolution() {
    // At least 1, even when nobody is housed.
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
    // All lose their homes before anything else, so the search for a housed neighbour in
    // PrepareToRemove can't pick one who is being removed too.
    for (const Citizen& citizen : citizens)
        if (citizen) CitizenPool::SetHome(*citizen, nullptr);
    std::erase_if(citizens, [](const Citizen& citizen) {
        if (!citizen || !IsCitizenAvailable(*citizen)) return false;
        CitizenPool::Get().RemoveFromGame(*citizen);
        return true;
    });
    PrepareToRemove(citizens);
    CitizenPool::RefreshHud();
}

void CitizenManager::PrepareToRemove(Citizens& citizens) {
    CitizenPool& pool = CitizenPool::Get();
    // The caller's list is emptied at once, and the loop runs over the old contents.
    for (const Citizen& citizen : std::exchange(citizens, {})) {
        if (!citizen) continue;
        const auto housed = std::ranges::find_if(
            pool.available, [](const Citizen& other) { return other && CitizenPool::HomeOf(*other); });
        // Nobody free has a home to give up, so the removal is owed until a worker is released or
        // homes are found.
        if (housed == pool.available.end()) {
            ++pool.pendingRemoval;
            continue;
        }
        // A copy, because RemoveFromGame erases the entry that housed points to.
        const Citizen neighbour = *housed;
        // The citizen who is still needed at work takes the neighbour's home, and the neighbour
        // leaves in their place. The city shrinks by one without interrupting a job.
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
    // Both homes are read before any change, since the later steps overwrite them. Either may be
    // null; replace then skips that side, and the other citizen ends up without a home.
    EntityController *firstHome = CitizenPool::HomeOf(first), *secondHome = CitizenPool::HomeOf(second);
    const auto replace = [](EntityController* home, EntityController& leaving, EntityController& coming) {
        auto* helper = home ? home->Get<CitizenHomeHelper>() : nullptr;
        if (!helper) return;
        helper->RemoveCitizen(leaving);
        helper->AddCitizen(coming);
    };
    replace(secondHome, second, first);
    replace(firstHome, first, second);
    CitizenPool::SetHome(first, secondHome);
    CitizenPool::SetHome(second, firstHome);
}

}  // namespace game
