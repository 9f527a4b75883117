/*
 * Sends free citizens to the buildings that need them and takes them back. A start checks the
 * numbers, records the task in the ledger of the consumer's player, and lets Assign move citizens
 * from available to busy and into the job's list. A stop ends the ledger's task and goes through
 * FreeUpCitizens and Release, which also settles owed removals. Continuing a job only assigns
 * citizens and leaves the ledger alone. To free workers on demand, whole jobs are picked by price,
 * cheapest first.
 */
#include <algorithm>
#include <string>

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "core/DBG.h"
#include "core/UtilRandom.h"
#include "core/UtilSplunk.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "services/Analytics.h"
#include "ui/WinMgrMarket.h"
#include "ui/WinMgrUpgrade.h"
#include "world/CitizenHelper.h"
#include "world/CitizenPool.h"
#include "world/EntityController.h"

// Who works where.
namespace game {

namespace {

constexpr const char* NO_SUCH_JOB = "NULL CHECK: trying to stop citizen consumer job that doesn't exist";

std::string KindOf(const EntityController& consumer) {
    return Tag::GetStringFromTag(consumer.entityId);
}

void ReportJob(const std::string& message) {
    Util::ForceSplunkLog(message, true, DBG::SEVERE);
}

// What a job takes of the free citizens, and gives back.
void ReportStart(const EntityController& consumer, std::string_view category, int32_t citizens) {
    // The wallet is read at the moment of the call, so callers report before they assign: with 10
    // free citizens and a job for 3, it says 10.
    Analytics::SpendEvent(Analytics::SpendOf(consumer, {.action = "start",
                                                        .category = category,
                                                        .currency = TagEnum::citizen,
                                                        .cost = citizens,
                                                        .wallet_size = CitizenManager::GetNumCitizensAvailable(),
                                                        .cap = CitizenManager::GetNumHousedCitizens()}));
}
void ReportStop(const EntityController& consumer, std::string_view category, int32_t citizens) {
    Analytics::EarnEvent(Analytics::EarnOf(consumer, {.action = "stop",
                                                      .category = category,
                                                      .currency = TagEnum::citizen,
                                                      .free_amount = citizens,
                                                      .base_amount = citizens,
                                                      .wallet_size = CitizenManager::GetNumCitizensAvailable(),
                                                      .cap = CitizenManager::GetNumHousedCitizens()}));
}

// Lists each job with its number of workers after the totals, so the log shows where the citizens
// are. Jobs whose consumer is gone are left out.
std::string ExplainLack(const EntityController& consumer, int32_t needed) {
    std::string text = "Not enough citizens to start :" + KindOf(consumer) +
                       "\nTotal: " + std::to_string(CitizenManager::GetTotalCitizens()) +
                       " Available: " + std::to_string(CitizenManager::GetNumCitizensAvailable()) +
                       " Needed: " + std::to_string(needed) +
                       "\nIs at home: " + (Main::IsAtPeacefulHome() ? "True" : "False") + "\n";
    for (const auto& [job, workers] : CitizenManager::GetCitizenConsumerJobs())
        if (job) text += job->GetDisplayName() + ": " + std::to_string(workers.size()) + "\n";
    return text;
}

int32_t CitizensOfRunningJobs(const EntityController&) {
    PENDING("universities and ports: the citizens of their running researches and expeditions");
    return 0;
}

// Windows that show what the free citizens can do.
void RefreshJobWindows() {
    PENDING("the choice of a nation follows the free citizens");
    WinMgr::RefreshUpgradeUI();
    if (WinMgr::IsActive(WindowId::marketWin)) WinMgr::RefreshMarketSlots();
}

}  // namespace

CitizenPool::Citizens* CitizenPool::FindJob(const EntityController& consumer) {
    // Jobs are matched by the consumer's address. The pointer that is returned leads into jobs, so
    // it must not be kept while jobs are added or erased.
    const auto found = std::ranges::find_if(jobs, [&](const auto& job) { return job.first.Get() == &consumer; });
    return found == jobs.end() ? nullptr : &found->second;
}

CitizenPool::Citizens& CitizenPool::BeginJob(EntityController& consumer) {
    Citizens* running = FindJob(consumer);
    // A consumer has one entry however many tasks it runs, so the workers of a second multi-job
    // join the same list.
    return running ? *running : jobs.emplace_back(&consumer, Citizens()).second;
}

void CitizenPool::Assign(EntityController& consumer, int32_t count, Order order) {
    Citizens& workers = BeginJob(consumer);
    // Stops early when nobody is free: asked for 5 with 3 available, it assigns 3. Callers that
    // need the full number check it beforehand.
    for (; count > 0 && !available.empty(); --count) {
        // The worker is drawn at random. RandomRange has to leave out its upper bound, since the
        // place at size() is past the end.
        const auto place = available.begin() + Util::RandomRange(0, static_cast<int32_t>(available.size()));
        // Copied before the erase, which destroys the entry in available.
        const CitizenManager::Citizen citizen = *place;
        available.erase(place);
        if (!citizen) continue;
        busy.push_back(citizen);
        workers.push_back(citizen);
        // The order is either StartCitizenJob or ContinueCitizenJob of the helper, so both ways
        // into a job share this loop.
        if (auto* walker = citizen->Get<CitizenHelper>()) (walker->*order)(consumer);
    }
}

void CitizenPool::FreeUpCitizens(EntityController& consumer, int32_t finalCount) {
    for (;;) {
        Citizens* workers = FindJob(consumer);
        // The second parameter is how many stay, not how many go: with 8 workers and a finalCount
        // of 5, three are released, the last assigned first. The job is looked up again in each
        // round, so no pointer has to outlive a Release.
        if (!workers || static_cast<int32_t>(workers->size()) <= finalCount) return;
        const CitizenManager::Citizen citizen = workers->back();
        workers->pop_back();
        // Off the busy list before Release may put it into available, so that nobody counts as
        // both.
        std::erase(busy, citizen);
        if (citizen) Release(citizen);
    }
}

// While somebody at work has no home, the one who is released leaves the home to them, and the city.
void CitizenPool::Release(const CitizenManager::Citizen& citizen) {
    if (auto* walker = citizen->Get<CitizenHelper>()) walker->StopCitizenJob();
    // The swap only happens while a removal is owed. It leaves the released citizen without a
    // home, which is what the next condition tests.
    if (pendingRemoval > 0 && HomeOf(*citizen)) {
        const auto homeless = std::ranges::find_if(
            busy, [](const CitizenManager::Citizen& worker) { return worker && !HomeOf(*worker); });
        if (homeless != busy.end())
            CitizenManager::SwapCitizenHomes(*citizen, **homeless);
        else
            DBG::Log("A citizen is supposed to be removed, but there is no homeless citizen to take its home.",
                     DBG::ERROR);
    }
    // The home is asked for again because the swap may have changed it. With 2 removals owed, a
    // housed citizen who swaps with a homeless worker leaves the city here, and 1 stays owed;
    // without a debt the citizen just becomes free.
    if (pendingRemoval > 0 && !HomeOf(*citizen)) {
        --pendingRemoval;
        RemoveFromGame(*citizen);
    } else {
        available.push_back(citizen);
    }
}

// The check and the assignment go by consumer.NumCitizensConsumed(); numToUse only reaches the
// ledger. When it returns false, neither the ledger nor the pool has changed.
bool CitizenManager::StartCitizenJob(EntityController& consumer, TargetType target, int32_t numToUse) {
    CitizenPool& pool = CitizenPool::Get();
    const int32_t needed = consumer.NumCitizensConsumed();
    // A consumer that already has workers is refused without a report. This also keeps the ledger
    // from getting the same task twice.
    if (pool.FindJob(consumer)) return false;
    if (GetNumCitizensAvailable() < needed) {
        ReportJob(ExplainLack(consumer, needed));
        return false;
    }
    // Consumers without a player model still get their workers, but no ledger entry.
    if (consumer.pm) consumer.pm->sm.StartCitizenTask(target, consumer.uniqueId(), numToUse);
    ReportStart(consumer, "single_job", needed);
    pool.Assign(consumer, needed, &CitizenHelper::StartCitizenJob);
    CitizenPool::RefreshHud();
    return true;
}

// Lets one consumer run several tasks at a time, told apart by target and id. Unlike a single job,
// it is not refused because the consumer already has workers, only because the ledger knows this
// very task.
bool CitizenManager::StartCitizenMultiJob(EntityController& consumer, int32_t numCitizens, TargetType target,
                                          int32_t id) {
    if (GetNumCitizensAvailable() < numCitizens) {
        ReportJob("Not enough citizens to start " + KindOf(consumer) + " multi job");
        return false;
    }
    if (consumer.pm) {
        if (consumer.pm->sm.GetCitizenLedgerInfo(target, id)) return false;
        consumer.pm->sm.StartCitizenTask(target, id, numCitizens);
    }
    ReportStart(consumer, "multi_job", numCitizens);
    CitizenPool::Get().Assign(consumer, numCitizens, &CitizenHelper::StartCitizenJob);
    CitizenPool::RefreshHud();
    return true;
}

void CitizenManager::StopCitizenJob(EntityController& consumer, TargetType target) {
    CitizenPool& pool = CitizenPool::Get();
    // Reported before anybody is released, so the wallet shows the free citizens as they were
    // before the stop.
    ReportStop(consumer, "single_job", consumer.GetNumCitizenUsed());
    if (pool.FindJob(consumer)) {
        pool.FreeUpCitizens(consumer, 0);
        // FreeUpCitizens leaves an empty entry behind. It has to go, or FindJob would still find
        // it and StartCitizenJob would refuse the consumer.
        std::erase_if(pool.jobs, [&](const auto& job) { return job.first.Get() == &consumer; });
        CitizenPool::RefreshHud();
    } else {
        DBG::Log(NO_SUCH_JOB);
    }
    // Done even when no workers were found, so the ledger doesn't keep a task that has been
    // stopped.
    if (consumer.pm) consumer.pm->sm.StopCitizenTask(target, consumer.uniqueId());
    RefreshJobWindows();
}

void CitizenManager::StopCitizenMultiJob(EntityController& consumer, int32_t numCitizens, TargetType type, int32_t id) {
    CitizenPool& pool = CitizenPool::Get();
    if (consumer.pm) consumer.pm->sm.StopCitizenTask(type, id);
    ReportStop(consumer, "multi_job", numCitizens);
    if (const Citizens* workers = pool.FindJob(consumer)) {
        const auto count = static_cast<int32_t>(workers->size());
        if (numCitizens > count)
            DBG::Log("Tried to free up {0} citizens from {1} when there were only {2}", DBG::ERROR, DBG::Main,
                     numCitizens, KindOf(consumer), count);
        // Turns the number to release into the number that stays: 3 of 8 leaves 5. Asking for 10
        // of 8 gives -2, raised to 0, and all are released.
        pool.FreeUpCitizens(consumer, std::max(count - numCitizens, 0));
        // The entry is only dropped once it is empty, because workers of the consumer's other
        // tasks may remain in it.
        std::erase_if(pool.jobs, [&](const auto& job) { return job.first.Get() == &consumer && job.second.empty(); });
        CitizenPool::RefreshHud();
    } else {
        DBG::Log(NO_SUCH_JOB);
    }
    RefreshJobWindows();
}

// Gives workers back to a job that the ledger is taken to know already, so nothing is recorded or
// reported as spent. It works only at home, and only while the consumer has no workers.
void CitizenManager::ContinueCitizenJob(EntityController& consumer) {
    CitizenPool& pool = CitizenPool::Get();
    if (!Main::IsAtPeacefulHome())
        return DBG::Log("What do we do with citizen manager trying to continue citizen jobs when away?");
    if (pool.FindJob(consumer))
        return DBG::Log("Trying to continue citizen job on " + KindOf(consumer) + " when citizens are already working",
                        DBG::SEVERE);
    const int32_t needed = consumer.NumCitizensConsumed();
    // Only an empty pool stops this. With 5 needed and 3 free, the job goes on with 3.
    if (needed > 0 && pool.available.empty())
        return ReportJob("Trying to continue citizen job without enough citizens: " + KindOf(consumer));
    pool.Assign(consumer, needed, &CitizenHelper::ContinueCitizenJob);
}

void CitizenManager::ContinueCitizenMultiJob(EntityController& consumer) {
    if (!Main::IsAtPeacefulHome())
        return DBG::Log("What do we do with citizen manager trying to continue citizen multi job when away?");
    CitizenPool& pool = CitizenPool::Get();
    const int32_t needed = CitizensOfRunningJobs(consumer);
    if (needed < 1) return;
    if (pool.available.empty())
        return ReportJob("Trying to continue citizen research without enough citizens: " + KindOf(consumer));
    if (pool.FindJob(consumer))
        return DBG::Log(
            "Trying to continue citizen research on " + KindOf(consumer) + " when citizens are already working",
            DBG::SEVERE);
    pool.Assign(consumer, needed, &CitizenHelper::ContinueCitizenJob);
}

const CitizenManager::Jobs& CitizenManager::GetCitizenConsumerJobs() {
    return CitizenPool::Get().jobs;
}

// Returns a copy, so callers can give orders to the workers while the pool's own lists change. A
// consumer without a job yields an empty list.
CitizenManager::Citizens CitizenManager::GetCitizensOnJob(const EntityController& consumer) {
    const Citizens* workers = CitizenPool::Get().FindJob(consumer);
    return workers ? *workers : Citizens();
}

void CitizenManager::OnJobMoveStart(const EntityController& consumer) {
    for (const Citizen& citizen : GetCitizensOnJob(consumer))
        if (citizen) citizen->WaitWhileJobTargetMoving();
}

void CitizenManager::OnJobMoveComplete(const EntityController& consumer) {
    for (const Citizen& citizen : GetCitizensOnJob(consumer))
        if (citizen) citizen->RushToMovedJobTarget();
}

bool CitizenManager::HasEnoughCitizensToContinueJob(const EntityController& consumer) {
    return GetNumCitizensAvailable() >= consumer.NumCitizensConsumed();
}

bool CitizenManager::CanFreeUpWorkers(int32_t numWorkers) {
    const CitizenPool& pool = CitizenPool::Get();
    // Each owed removal uses up one released worker: with 10 busy and 3 owed, at most 7 can be
    // freed.
    return static_cast<int32_t>(pool.busy.size()) - pool.pendingRemoval >= numWorkers;
}

// Fills consumers with the jobs to end and returns the sum of their prices. Jobs end as a whole:
// to free 4 from jobs priced 5, 8 and 20 with 2, 3 and 6 workers, it takes the first two for 13
// and frees 5.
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
    // Stable, so jobs of equal price keep their order, and an unchanged pool gives the same choice
    // for the quote and for the later purchase.
    std::ranges::stable_sort(offers, {}, &Offer::price);
    // Owed removals are added, since those workers leave the city instead of becoming free.
    const int32_t needed = numWorkers + pool.pendingRemoval;
    int32_t freed = 0, cost = 0;
    for (const Offer& offer : offers) {
        cost += offer.price;
        freed += offer.workers;
        consumers.push_back(offer.consumer);
        if (freed >= needed) return cost;
    }
    // All jobs together don't free enough. The 0 is then no price, and consumers holds every job
    // that was offered; CanFreeUpWorkers answers beforehand whether there are enough.
    return 0;
}

int32_t CitizenManager::GetCostToFreeUpWorkers(int32_t numWorkers) {
    Citizens consumers;
    return GetCostToFreeUpWorkers(numWorkers, consumers);
}

void CitizenManager::FreeUpWorkers(int32_t numWorkers) {
    Citizens consumers;
    // Called for its list; the choice is made anew from the jobs as they are now. The loop runs
    // over that list and not over pool.jobs, from which StopCitizenJob erases entries.
    GetCostToFreeUpWorkers(numWorkers, consumers);
    for (const Citizen& consumer : consumers)
        if (consumer && consumer->CanBuyThrough()) consumer->_DoBuyThrough();
}

void CitizenManager::FreeUpWorkersForFree(int32_t numWorkers) {
    Citizens consumers;
    // The same choice as in the paid way, but each job is ended without asking CanBuyThrough.
    GetCostToFreeUpWorkers(numWorkers, consumers);
    for (const Citizen& consumer : consumers)
        if (consumer) consumer->DoFreeBuyThrough(true);
}

}  // namespace game
