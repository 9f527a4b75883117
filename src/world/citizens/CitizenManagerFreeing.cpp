/*
 * Chooses running jobs and ends them at once to free their citizens. GetCostToFreeUpWorkers fills
 * the list of jobs and adds up the price; both ending methods call it anew and act on that list,
 * one through the paid way, the other for free. Citizens counted in pendingRemoval leave the city
 * after their job, so they come on top of the number asked for.
 */
#include <algorithm>

#include "world/citizens/CitizenPool.h"
#include "world/entity/EntityController.h"

// Jobs end at once, so that their citizens are free for another.
namespace game {

bool CitizenManager::CanFreeUpWorkers(int32_t numWorkers) {
    const CitizenPool& pool = CitizenPool::Get();
    // 6 busy citizens with 2 pending give 4.
    return static_cast<int32_t>(pool.busy.size()) - pool.pendingRemoval >= numWorkers;
}

int32_t CitizenManager::GetCostToFreeUpWorkers(int32_t numWorkers, Citizens& consumers) {
    struct Offer {
        Citizen consumer;
        int32_t price, workers;
    };
    const CitizenPool& pool = CitizenPool::Get();
    consumers.clear();
    std::vector<Offer> offers;
    for (const auto& [job, workers] : pool.jobs)
        if (job && !workers.empty())
            offers.push_back({job, job->GetJobBuyThroughCost(), static_cast<int32_t>(workers.size())});
    std::ranges::stable_sort(offers, {}, &Offer::price);
    // For 3 workers with 1 pending, 4 are needed: if the cheapest jobs have 2 and 3 workers, both
    // are taken and dearer ones left alone.
    const int32_t needed = numWorkers + pool.pendingRemoval;
    int32_t freed = 0, cost = 0;
    for (const Offer& offer : offers) {
        cost += offer.consumer->GetJobBuyThroughCost(needed - freed);
        freed += offer.workers;
        consumers.push_back(offer.consumer);
        if (freed >= needed) return cost;
    }
    return 0;
}

int32_t CitizenManager::GetCostToFreeUpWorkers(int32_t numWorkers) {
    Citizens consumers;
    return GetCostToFreeUpWorkers(numWorkers, consumers);
}

void CitizenManager::FreeUpWorkers(int32_t numWorkers) {
    Citizens consumers;
    GetCostToFreeUpWorkers(numWorkers, consumers);
    // The list is separate from the pool's jobs, so those may change while it is walked. Each job
    // is asked just before it is bought.
    for (const Citizen& consumer : consumers)
        if (consumer && consumer->CanBuyThrough()) consumer->_DoBuyThrough();
}

void CitizenManager::FreeUpWorkersForFree(int32_t numWorkers) {
    Citizens consumers;
    GetCostToFreeUpWorkers(numWorkers, consumers);
    for (const Citizen& consumer : consumers)
        if (consumer) consumer->DoFreeBuyThrough(true);
}

}  // namespace game
