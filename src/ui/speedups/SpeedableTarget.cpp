/*
 * Gathers the running jobs of the registered features and supplies the defaults that a job class
 * may override. Each feature registers one function under its Source; GetRunningJobs calls these
 * in enum order and drops the jobs without time left. Time and price rest on the value that
 * SetTime last stored.
 */
#include "ui/speedups/SpeedableTarget.h"

#include <algorithm>

#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Image.h"
#include "ui/speedups/JobIcon.h"
#include "world/items/ConsumableConfig.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {
namespace {

using JobLister = void (*)(SpeedableTarget::List&);
// Registration happens in static initialisers of other source files, whose order isn't fixed.
// Constant initialisation guarantees that the table is already zeroed when the first one writes to
// it, and that no later initialiser wipes the entries.
constinit JobLister s_jobListers[static_cast<size_t>(SpeedableTarget::Source::COUNT)] = {};

}  // namespace

// There is one slot per source, so a second registration under the same Source replaces the first.
void SpeedableTarget::AddSource(Source source, JobLister listRunning) {
    s_jobListers[static_cast<size_t>(source)] = listRunning;
}

SpeedableTarget::List SpeedableTarget::GetRunningJobs() {
    List jobs;
    for (const JobLister listRunning : s_jobListers)
        if (listRunning) listRunning(jobs);
    std::erase_if(jobs, [](const Ptr& job) { return job->GetTimeLeft() <= 0; });
    return jobs;
}

std::string SpeedableTarget::GetTitle() const {
    if (m_level < 1) return m_displayName;
    return m_displayName + " " + MiscMessageMgr::GetWithLoc("mastery_node_branch_level_label", m_level);
}

std::string SpeedableTarget::GetLevelText() const {
    return m_level < 1 ? std::string() : MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(m_level);
}

void SpeedableTarget::ShowIcon(JobIcon& icon) const {
    icon.ShowImage(m_spriteId);
}

// An item without tag lists fits every job. Otherwise the job needs a tag that is included and not
// excluded: an item that includes only the library tag fits a library job, but not one whose tag
// is NULL_TAG.
bool SpeedableTarget::IsConsumableValid(const ConsumableConfig& item) const {
    if (item.includes.empty() && item.excludes.empty()) return true;
    const TagEnum tag = GetItemTag();
    return tag != TagEnum::NULL_TAG && std::ranges::count(item.includes, tag) > 0 &&
           std::ranges::count(item.excludes, tag) == 0;
}

std::string SpeedableTarget::GetRequestTargetType() const {
    switch (GetSpeedupType()) {
        case SpeedupType::BUILDING:
            return "building";
        case SpeedupType::LIBRARY:
            return "library";
        case SpeedupType::UNIVERSITY:
            return "university";
        default:
            return {};
    }
}

// Prices the stored time, so a caller that wants the current price must call SetTime first.
int32_t SpeedableTarget::GetGemsCost() const {
    return BuyoutCalculator::ConvertTimeToGems(m_timeLeft, HasFreeMinutes());
}

}  // namespace game
