#pragma once

#include "world/citizens/CitizenManager.h"

namespace game {

class CitizenHelper;

// The state of CitizenManager. A citizen is either available or busy, and the busy ones are those of all jobs.
struct CitizenPool {
    using Citizens = CitizenManager::Citizens;

    Citizens citizens;   // all, in the order in which they came
    Citizens available;  // in the order in which they became free
    Citizens busy;
    CitizenManager::Jobs jobs;
    int32_t pendingRemoval = 0;  // who lost the home while at work

    static CitizenPool& Get();
    Citizens* FindJob(const EntityController& consumer);
    Citizens& BeginJob(EntityController& consumer);
    using Order = void (CitizenHelper::*)(EntityController& consumer);
    void Assign(EntityController& consumer, int32_t count, Order order);
    void FreeUpCitizens(EntityController& consumer, int32_t finalCount);  // those who came last go first
    void Release(const CitizenManager::Citizen& citizen);
    void RemoveFromGame(EntityController& citizen);

    static EntityController* HomeOf(const EntityController& citizen);
    static void SetHome(EntityController& citizen, EntityController* home);
    static void RefreshHud();
};

}  // namespace game
