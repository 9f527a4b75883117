/*
 * Counts progress towards one event goal, decides when it is complete, and turns its state into
 * JSON and back. Update drives it: it adds the reported amount, notes when the goal was filled,
 * and pays through the owner once the requirements and the expiry allow it. Progress is
 * CurrentAmount minus StartAmount, so a repeating goal begins its next cycle by moving StartAmount
 * forward and not by clearing the count. A goal that counts other goals adds up nothing itself; it
 * looks through the list of its stage, which it gets from the owner.
 */
#include "liveops/events/EventGoalData.h"

#include <algorithm>
#include <limits>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventGoalConfig.h"

namespace game {
namespace {

constexpr int32_t MINUTES_PER_HOUR = 60;
constexpr int64_t NO_TIME = -1;

// Rounds down for times before the epoch too, where a plain duration_cast would round towards
// zero.
int64_t ToEpochMilliseconds(DateTime time) {
    return std::chrono::floor<std::chrono::milliseconds>(time).time_since_epoch().count();
}

}  // namespace

// Members are initialized in the order the class declares them, so Stat and GoalId are read from
// config before Config moves it away. Declaring Config ahead of them would make those reads go
// through a null pointer. The config passed in must not be null.
EventGoalData::EventGoalData(EventData& owner, std::shared_ptr<const EventGoalConfig> config, bool resetOnComplete,
                             int32_t stageId)
    : Stat(config->stat),
      GoalId(config->id),
      Config(std::move(config)),
      m_owner(&owner),
      m_stageId(stageId),
      m_resetOnComplete(resetOnComplete) {}

// While the server doesn't have all local progress, its record is outdated, and only the amount is used.
void EventGoalData::LoadData(const JsonValue& record) {
    // A record without a stat is taken to be about the present one, so it passes the check below
    // if Stat still matches the config.
    const TagEnum stat = record["stat"].IsText() ? Tag::GetTagFromString(*record["stat"].AsText()) : Stat;
    // An update of the game may ask for something else in the midst of the event. Then an open goal begins anew.
    if (Config && stat != Config->stat && !record["complete"].ToBool()) return;
    // Read before Set, so that it tells the state from before the server's amount went in.
    const bool isOutdated = CurrentAmount.IsDirty();
    if (const auto amount = record["currentAmount"].To<int32_t>()) CurrentAmount.Set(*amount);
    if (isOutdated) return;
    Stat = stat;
    StartAmount = record["startAmount"].ToInt(StartAmount);
    IsComplete = record["complete"].ToBool(IsComplete);
    // Here -1 is what GetSaveObject writes for no time, so it clears completeTime, while a missing
    // value leaves it as it was.
    if (const auto time = record["completeTime"].To<int64_t>())
        completeTime = *time == NO_TIME ? std::nullopt : std::optional(FromEpochMilliseconds(*time));
}

JsonValue EventGoalData::GetSaveObject() const {
    return JsonValue::MakeMap({{"goalID", GoalId},
                               {"stat", ToText(Stat)},
                               {"startAmount", StartAmount},
                               {"currentAmount", CurrentAmount.amount},
                               {"complete", IsComplete},
                               {"completeTime", completeTime ? ToEpochMilliseconds(*completeTime) : NO_TIME}});
}

// Takes over the progress alone. Stat, config, owner and stage stay this object's own, so the old
// amounts are then measured against the present config.
void EventGoalData::KeepProgressOf(const EventGoalData& former) {
    StartAmount = former.StartAmount;
    CurrentAmount = former.CurrentAmount;
    IsComplete = former.IsComplete;
    completeTime = former.completeTime;
}

// Runs for each hit in a battle, and again inside itself: what a goal pays is reported too.
void EventGoalData::Update(TagEnum stat, int32_t amount) {
    if (stat != Stat || IsComplete) return;
    if (!Config) {
        DBG::Log("[EVENT] Failed to update goal: config was null. | GoalID = {0}, StageID = {1}", DBG::ERROR, DBG::Main,
                 GoalId, m_stageId);
        return;
    }
    const DateTime now = m_owner->Now();
    // An amount of 0 counts nothing but still runs the checks below, so a goal that waits for its
    // requirements can complete on such a call. Once completeTime is set, further reports add
    // nothing.
    if (amount != 0 && !completeTime && !CountsOtherGoals() && !Config->HasExpired(now)) Count(amount);
    if (!HasRequiredAmount()) return;
    // Keeps the first moment at which the amount was reached. A goal that waits for its
    // requirements until after its expiry is still judged by this time.
    if (!completeTime) completeTime = now;
    if (IsLocked() || !WasProgressCompletedInTime()) return;

    // Must be set before the reward is paid: a nested Update then returns at its first check and
    // can't pay the same goal twice.
    IsComplete = true;
    CurrentAmount.SimAdd(0);  // marks the amount as ahead of the server, even if this call added nothing
    // With 100 needed and a progress of 250, a repeating goal pays 2 times, StartAmount moves up
    // by 200, and 50 remain for the next cycle.
    const int32_t timesCompleted = m_resetOnComplete ? GetProgress() / Config->amountNeeded : 1;
    m_owner->RewardEventGoal(*Config, timesCompleted, m_resetOnComplete);
    if (m_resetOnComplete)
        StartNextCycle(timesCompleted);
    else
        m_owner->OnStageGoalComplete(*this, m_stageId);
}

void EventGoalData::Count(int32_t amount) {
    // Caps the addition so that progress fits its type: at 2147483600, at most 47 more are added.
    // Negative progress is taken as 0 here, as subtracting it from the maximum would overflow.
    CurrentAmount.SimAdd(std::min(amount, std::numeric_limits<int32_t>::max() - std::max(GetProgress(), 0)));
    if (m_stageId != -1) m_owner->OnStageGoalCounted(*this);
}

// Sums over many cycles may pass the greatest number. Differences stay right, as both wrap.
void EventGoalData::StartNextCycle(int32_t timesCompleted) {
    IsComplete = false;
    completeTime.reset();
    // The product can't overflow, as it is no greater than the progress that timesCompleted was
    // divided from. The sum is unsigned because signed overflow is undefined.
    StartAmount = static_cast<int32_t>(static_cast<uint32_t>(StartAmount) +
                                       static_cast<uint32_t>(timesCompleted * Config->amountNeeded));
}

int32_t EventGoalData::GetProgress() const {
    // If StartAmount is 2147483600 and the count has wrapped to -2147483596, the unsigned
    // difference is still 100.
    return static_cast<int32_t>(static_cast<uint32_t>(CurrentAmount.amount) - static_cast<uint32_t>(StartAmount));
}

bool EventGoalData::HasRequiredAmount() const {
    if (!CountsOtherGoals()) return Config && GetProgress() >= Config->amountNeeded;
    const EventStageData* stage = m_owner->GetStageDataById(m_stageId);
    // Goals that count others are passed over, which keeps this goal from waiting for itself.
    return stage && std::ranges::all_of(stage->GoalProgress, [](const EventGoalData& goal) {
               return goal.CountsOtherGoals() || goal.IsComplete;
           });
}

bool EventGoalData::WasProgressCompletedInTime() const {
    if (!Config || !Config->HasExpiry()) return completeTime || HasRequiredAmount();
    // Strictly before: a goal filled exactly at expireTime is too late.
    return completeTime && *completeTime < Config->expireTime;
}

bool EventGoalData::IsLocked() const {
    return Config && !Extensions::AreEventRequirementsMet(*Config, m_owner->RequirementTokens);
}

int32_t EventGoalData::GetCurrentAmountToDisplay(bool forProgressBar) const {
    if (CountsOtherGoals()) {
        const EventStageData* stage = m_owner->GetStageDataById(m_stageId);
        if (!stage) return 0;
        return static_cast<int32_t>(std::ranges::count_if(stage->GoalProgress, [this](const EventGoalData& goal) {
            // An empty completeTime compares as less than any time and would pass this test, so
            // the return below checks for it separately.
            const bool isInTime = !Config || !Config->HasExpiry() || goal.completeTime < Config->expireTime;
            return !goal.CountsOtherGoals() && goal.IsComplete && goal.completeTime && isInTime;
        }));
    }
    // The inner max keeps the upper bound from falling below 0, which std::clamp requires.
    // Overshoot is hidden: 130 of 100 shows as 100.
    const int32_t amount = std::clamp(GetProgress(), 0, std::max(0, Config ? Config->amountNeeded : 0));
    // The division drops a started hour: 150 becomes 2 in a text and stays 150 for a bar.
    return Stat == TagEnum::event_speed_up_time && !forProgressBar ? amount / MINUTES_PER_HOUR : amount;
}

int32_t EventGoalData::GetAmountNeededToDisplay(bool forProgressBar) const {
    if (CountsOtherGoals()) {
        const EventStageData* stage = m_owner->GetStageDataById(m_stageId);
        if (!stage) return 0;
        return static_cast<int32_t>(std::ranges::count(stage->GoalProgress, false, &EventGoalData::CountsOtherGoals));
    }
    const int32_t amount = Config ? Config->amountNeeded : 0;
    return Stat == TagEnum::event_speed_up_time && !forProgressBar ? amount / MINUTES_PER_HOUR : amount;
}

std::string ToText(const EventGoalData& goal) {
    return TextFormat::Format(
        "[ GoalID: {0}, StageID: {1}, Stat: {2}, StartAmount: {3}, CurrentAmount: {4}, CompleteTime: {5}, IsComplete: "
        "{6} ]",
        goal.GoalId, goal.m_stageId, goal.Stat, goal.StartAmount, goal.CurrentAmount.amount,
        goal.completeTime ? std::to_string(ToEpochMilliseconds(*goal.completeTime)) : "N/A", goal.IsComplete);
}

}  // namespace game
