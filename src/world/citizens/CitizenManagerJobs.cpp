/*
 * Starts, stops and resumes the work that citizens do for an entity, keeping the crews in
 * CitizenPool, the player's ledger, the analytics and the windows in step. A start checks the
 * supply, enters the task in the ledger, reports it and then lets CitizenPool::Assign pick and
 * send the citizens. A stop hands them back through FreeUpCitizens and refreshes the windows.
 * Resuming only refills the crew and writes neither ledger nor analytics. A single job has its
 * consumer's crew to itself, while the multi jobs of one consumer, told apart by an id, share one
 * crew.
 */
#include <algorithm>
#include <string>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "player/PlayerModel.h"
#include "player/nations/windows/WinMgrNations.h"
#include "progression/university/MasterySkillConfig.h"
#include "services/analytics/Analytics.h"
#include "world/citizens/CitizenHelper.h"
#include "world/citizens/CitizenPool.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// Assigning citizens to jobs.
namespace game {

namespace {

// Both stop methods log this and carry on, so the ledger and the windows are brought up to date
// even when there is no crew.
constexpr const char* NO_SUCH_JOB = "NULL CHECK: trying to stop citizen consumer job that doesn't exist";

std::string KindOf(const EntityController& consumer) {
    return Tag::GetStringFromTag(consumer.entityId);
}

void ReportJob(const std::string& message) {
    Util::ForceSplunkLog(message, true, DBG::SEVERE);
}

// Report to analytics the citizens that a job takes and returns.
void ReportStart(const EntityController& consumer, std::string_view category, int32_t citizens) {
    // The wallet is read at this moment, and both start methods call this before Assign, so the
    // event shows the supply from which the citizens are taken.
    Analytics::SpendEvent(Analytics::SpendOf(consumer, {.action = "start",
                                                        .category = category,
                                                        .currency = TagEnum::citizen,
                                                        .cost = citizens,
                                                        .wallet_size = CitizenManager::GetNumCitizensAvailable(),
                                                        .cap = CitizenManager::GetNumHousedCitizens()}));
}
void ReportStop(const EntityController& consumer, std::string_view category, int32_t citizens) {
    // Both stop methods call this before they free the crew, so the wallet does not yet include
    // the citizens that come back.
    Analytics::EarnEvent(Analytics::EarnOf(consumer, {.action = "stop",
                                                      .category = category,
                                                      .currency = TagEnum::citizen,
                                                      .free_amount = citizens,
                                                      .base_amount = citizens,
                                                      .wallet_size = CitizenManager::GetNumCitizensAvailable(),
                                                      .cap = CitizenManager::GetNumHousedCitizens()}));
}

// Lists the size of each crew beside the totals, so that the log of a refused start shows where
// the citizens are.
std::string ExplainLack(const EntityController& consumer, int32_t needed) {
    std::string text = "Not enough citizens to start :" + KindOf(consumer) +
                       "\nTotal: " + std::to_string(CitizenManager::GetTotalCitizens()) +
                       " Available: " + std::to_string(CitizenManager::GetNumCitizensAvailable()) +
                       " Needed: " + std::to_string(needed) +
                       "\nIs at home: " + (Main::IsAtPeacefulHome() ? "True" : "False") + "\n";
    // The reference to a job's consumer can be null, and such a job is left out.
    for (const auto& [job, workers] : CitizenManager::GetCitizenConsumerJobs())
        if (job) text += job->GetDisplayName() + ": " + std::to_string(workers.size()) + "\n";
    return text;
}

// The ledger's number counts: the bonuses may have changed since the job began.
int32_t CitizensOfJob(const PlayerModel& owner, CitizenLedgerInfo::TargetType type, int32_t id, int32_t configured) {
    return GlobalVars::UseCitizenLedger ? owner.sm.GetCitizenUsed(type, id) : configured;
}

// Adds up the crews of the researches that still run: two that use 3 and 2 citizens give 5. A
// research with no time left adds nothing, nor does an id without a configuration.
int32_t CitizensOfResearches(const EntityController& university, const PlayerModel& owner) {
    int32_t sum = 0;
    for (const int32_t id : owner.sm.GetCurrentSkillsBeingResearched()) {
        const MasterySkillConfig* skill = MasterySkillConfig::Get(id);
        if (skill && university.GetMasteryResearchTimeLeft(*skill) > 0)
            sum += CitizensOfJob(owner, CitizenLedgerInfo::TargetType::uni, id, skill->GetCitizenCostWithBonus(owner));
    }
    return sum;
}

// Zero tells ContinueCitizenMultiJob that there is nothing to resume, as for a consumer without a
// player.
int32_t CitizensOfRunningJobs(const EntityController& consumer) {
    if (!consumer.pm) return 0;
    // The port assigns the crews of its expeditions itself.
    return consumer.HasTag(TagEnum::university) ? CitizensOfResearches(consumer, *consumer.pm) : 0;
}

// Windows that show what the free citizens can do. The market's cards look anew when it opens.
void RefreshJobWindows() {
    if (WinMgr::IsActive(WindowId::marketWin)) WinMgr::RefreshMarketSlots();
    // Without a player only the nation window is skipped; the upgrade windows are still refreshed.
    const PlayerModel* player = Main::pm();
    if (player && player->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) >= 1 &&
        player->GetNation() != TagEnum::DEFAULT)
        WinMgr::UpdateNationSelectWin();
    WinMgr::RefreshUpgradeUI();
}

}  // namespace

// Returns false, with nothing changed, if the consumer already has a crew or too few citizens are
// free. The crew's size comes from NumCitizensConsumed, while numToUse is what the ledger records.
bool CitizenManager::StartCitizenJob(EntityController& consumer, TargetType target, int32_t numToUse) {
    CitizenPool& pool = CitizenPool::Get();
    const int32_t needed = consumer.NumCitizensConsumed();
    if (pool.FindJob(consumer)) return false;
    if (GetNumCitizensAvailable() < needed) {
        ReportJob(ExplainLack(consumer, needed));
        return false;
    }
    if (consumer.pm) consumer.pm->sm.StartCitizenTask(target, consumer.uniqueId(), numToUse);
    ReportStart(consumer, "single_job", needed);
    // Even a job that needs 0 citizens gets an entry in the job list here, so a second start is
    // refused until the job is stopped.
    pool.Assign(consumer, needed, &CitizenHelper::StartCitizenJob);
    CitizenPool::RefreshHud();
    return true;
}

// Adds citizens to the consumer's crew for one more task. Unlike StartCitizenJob it accepts a
// consumer that already has a crew: with 3 at work, a task for 2 makes a crew of 5.
bool CitizenManager::StartCitizenMultiJob(EntityController& consumer, int32_t numCitizens, TargetType target,
                                          int32_t id) {
    if (GetNumCitizensAvailable() < numCitizens) {
        ReportJob("Not enough citizens to start " + KindOf(consumer) + " multi job");
        return false;
    }
    if (consumer.pm) {
        // The ledger tells whether this very task is running; the pool could not, because it keeps
        // one crew per consumer and knows no ids.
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
    ReportStop(consumer, "single_job", consumer.GetNumCitizenUsed());
    if (pool.FindJob(consumer)) {
        // The crew must be freed before the entry is erased: FreeUpCitizens finds the workers
        // through that entry, and without it they would stay busy. The entry has to go as well,
        // because even an empty one makes FindJob succeed and StartCitizenJob refuse.
        pool.FreeUpCitizens(consumer, 0);
        std::erase_if(pool.jobs, [&](const auto& job) { return job.first.Get() == &consumer; });
        CitizenPool::RefreshHud();
    } else {
        DBG::Log(NO_SUCH_JOB);
    }
    if (consumer.pm) consumer.pm->sm.StopCitizenTask(target, consumer.uniqueId());
    RefreshJobWindows();
}

// Takes numCitizens out of the shared crew and leaves the rest at work for the consumer's other
// tasks. Which citizens go is not tied to the id: the last in the list are freed.
void CitizenManager::StopCitizenMultiJob(EntityController& consumer, int32_t numCitizens, TargetType type, int32_t id) {
    CitizenPool& pool = CitizenPool::Get();
    if (consumer.pm) consumer.pm->sm.StopCitizenTask(type, id);
    ReportStop(consumer, "multi_job", numCitizens);
    if (const Citizens* workers = pool.FindJob(consumer)) {
        const auto count = static_cast<int32_t>(workers->size());
        if (numCitizens > count)
            DBG::Log("Tried to free up {0} citizens from {1} when there were only {2}", DBG::ERROR, DBG::Main,
                     numCitizens, KindOf(consumer), count);
        // With 5 at work and 3 to free, 2 remain. With 7 to free the difference of -2 is raised to
        // 0, and the whole crew goes.
        pool.FreeUpCitizens(consumer, std::max(count - numCitizens, 0));
        // The entry stays as long as another task of the consumer still has workers.
        std::erase_if(pool.jobs, [&](const auto& job) { return job.first.Get() == &consumer && job.second.empty(); });
        CitizenPool::RefreshHud();
    } else {
        DBG::Log(NO_SUCH_JOB);
    }
    RefreshJobWindows();
}

// Sends a crew back to a job that is already under way, and only at the peaceful home. If some
// citizens are free but fewer than needed, those go: for a crew of 4 with 2 free, 2 are assigned.
void CitizenManager::ContinueCitizenJob(EntityController& consumer) {
    CitizenPool& pool = CitizenPool::Get();
    if (!Main::IsAtPeacefulHome())
        return DBG::Log("What do we do with citizen manager trying to continue citizen jobs when away?");
    if (pool.FindJob(consumer))
        return DBG::Log("Trying to continue citizen job on " + KindOf(consumer) + " when citizens are already working",
                        DBG::SEVERE);
    const int32_t needed = consumer.NumCitizensConsumed();
    if (needed > 0 && pool.available.empty())
        return ReportJob("Trying to continue citizen job without enough citizens: " + KindOf(consumer));
    pool.Assign(consumer, needed, &CitizenHelper::ContinueCitizenJob);
}

// Resumes all tasks of the consumer in one call, because the crew is filled with the sum of their
// citizens. A second call would count them again, so an existing crew is refused.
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

// This is the live list, not a copy: a caller that starts or stops jobs while walking through it
// changes it under its own loop.
const CitizenManager::Jobs& CitizenManager::GetCitizenConsumerJobs() {
    return CitizenPool::Get().jobs;
}

// Returns a copy, so the loops below keep their own list whatever the citizens do to the pool
// meanwhile. Without a job it is empty.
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

// Asks for the full crew, which is stricter than ContinueCitizenJob, where one free citizen is
// enough to go on.
bool CitizenManager::HasEnoughCitizensToContinueJob(const EntityController& consumer) {
    return GetNumCitizensAvailable() >= consumer.NumCitizensConsumed();
}

}  // namespace game
