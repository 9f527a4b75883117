/*
 * Counts a player's progress in the live event and turns it into earned rewards. A reported stat
 * goes from UpdateEventProgress to the goals of the stages and to the XP modifiers;
 * RewardEventGoal adds what a goal pays, and TryAddEarnedRewards compares the totals with the
 * reward track and the stages. LoadData lays a server record over this state. It looks up stages
 * and goals by id among those built by ReinitConfigs, so progress in a record has nowhere to go
 * until the event's definition is set.
 */
#include "liveops/events/EventData.h"

#include <algorithm>

#include "core/io/JsonValue.h"
#include "core/text/TextFormat.h"
#include "engine/Math.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventRequirements.h"
#include "liveops/events/EventRewardConfig.h"
#include "liveops/events/EventStageConfig.h"

namespace game {
namespace {

// The stage id given to XP modifiers, which belong to no stage.
constexpr int32_t NO_STAGE = -1;

// Copies the progress of the previous goal with the same id, unless that goal counted another stat.
void TakeProgress(EventGoalData& goal, const std::vector<EventGoalData>& former) {
    // A goal without a match stays as it was built, with nothing carried over.
    const auto same = std::ranges::find(former, goal.GoalId, &EventGoalData::GoalId);
    if (same != former.end() && same->Stat == goal.Stat) goal.KeepProgressOf(*same);
}

template <class Entries>
JsonValue SaveEach(const Entries& entries) {
    JsonValue list = JsonValue::MakeList();
    for (const auto& entry : entries) list.Append(entry.GetSaveObject());
    return list;
}

// The separator goes in front of an entry once there is text. The conversion to std::string lets +
// work even where ToText returns a literal.
template <class Entries>
std::string JoinTexts(const Entries& entries) {
    std::string text;
    for (const auto& entry : entries) text += (text.empty() ? "" : ", ") + std::string(ToText(entry));
    return text;
}

}  // namespace

// The clock and the listener are set before the goals are built, because the stages and modifiers
// are handed this object while it is still being constructed.
EventData::EventData(std::shared_ptr<const EventConfig> event, Clock clock, EventListener* listener)
    : m_clock(std::move(clock)), m_listener(listener) {
    ReinitConfigs(std::move(event));
}

void EventData::ReinitConfigs(std::shared_ptr<const EventConfig> event) {
    // The former lists are moved into locals and the members start empty. With a null event the
    // function stops there, and the former counts are gone when it returns.
    const std::vector<EventStageData> formerStages = std::move(StageProgress);
    const std::vector<EventGoalData> formerModifiers = std::move(EventXPProgress);
    StageProgress.clear();
    EventXPProgress.clear();
    m_event = std::move(event);
    if (!m_event) return;
    for (const auto& config : m_event->stages) {
        // This reference holds until the next emplace_back, which may move the whole vector, so it
        // must not be kept beyond this pass.
        EventStageData& stage = StageProgress.emplace_back(*this, config);
        const auto former = std::ranges::find(formerStages, stage.StageId, &EventStageData::StageId);
        if (former == formerStages.end()) continue;
        // Goals are compared within the stage of the same id. If goal 5 moves from stage 1 to
        // stage 2, it isn't found among the former goals of stage 2 and begins anew.
        for (EventGoalData& goal : stage.GoalProgress) TakeProgress(goal, former->GoalProgress);
    }
    for (const auto& config : m_event->xpModifiers)
        TakeProgress(EventXPProgress.emplace_back(*this, config, true, NO_STAGE), formerModifiers);
}

// --- the server's record

void EventData::Reset() {
    // The lists must be empty before ReinitConfigs runs below. Otherwise it would carry the old
    // counts into the new goals, as it does when an event is merely redefined. EventId is left for
    // LoadData to set.
    StageProgress.clear();
    EventXPProgress.clear();
    EarnedRewards.clear();
    RequirementTokens.clear();
    EventXp = RewardPoints = {};
    LeaderboardGroup.clear();
    Banned = isSyncingGlobalLeaderboards = isSyncingGroupLeaderboards = false;
    GlobalRank = GroupRank = -1;
    m_unseenEarnedGoals = 0;
    ReinitConfigs(m_event);
}

// A field that the record lacks keeps its present value. This holds for the id too, so a record
// without one is taken as belonging to the same event.
void EventData::LoadData(const JsonValue& record) {
    const std::string id = record["eventID"].ToText(EventId);
    // While EventId is empty no event has been loaded, so the first record is laid over what is
    // there without a reset. Reset must come before the new id and progress are stored.
    if (!EventId.empty() && id != EventId) Reset();
    EventId = id;
    for (const JsonValue& progress : record["stageProgress"].Items()) {
        // The fallback of -1 keeps a record without an id from matching a stage numbered 0.
        // Progress for a stage that the event doesn't define is skipped.
        const auto stage = std::ranges::find(StageProgress, progress["stageID"].ToInt(-1), &EventStageData::StageId);
        if (stage != StageProgress.end()) stage->LoadData(progress);
    }
    LoadRequirementTokens(record["requirementTokens"]);
    StartingAge = record["startingAge"].ToInt(StartingAge);
    // Dirty points mean that the client has counted more than the record knows, so a reward
    // missing from it proves nothing. This is asked before the record's own amount is set below.
    LoadEarnedRewards(record["earnedRewards"], RewardPoints.IsDirty());
    // A missing amount leaves the total alone, while a recorded 0 sets it to 0.
    if (const auto amount = record["eventXP"].To<int32_t>()) EventXp.Set(*amount);
    if (const auto amount = record["rewardPoints"].To<int32_t>()) RewardPoints.Set(*amount);
    for (const JsonValue& progress : record["eventXPProgress"].Items()) {
        const auto goal = std::ranges::find(EventXPProgress, progress["goalID"].ToInt(-1), &EventGoalData::GoalId);
        if (goal != EventXPProgress.end()) goal->LoadData(progress);
    }
    LeaderboardGroup = record["leaderboardGroup"].ToText(LeaderboardGroup);
    Banned = record["banned"].ToBool(Banned);
}

// Tokens are only added: they last for the whole event, and a record that lacks one is older than the purchase.
void EventData::LoadRequirementTokens(const JsonValue& names) {
    // Unknown names are skipped. TakeRequirementToken tells the listener of a new token but,
    // unlike AddRequirementToken, doesn't update the goals that waited for it.
    for (const JsonValue& name : names.Items())
        if (EventRequirement token{}; FromText(name.ToText(), token)) TakeRequirementToken(token);
}

// Removes rewards that the event no longer defines, unless their claim is in progress. Also removes unclaimed rewards
// that the server doesn't list although it has all progress: it counted the goal as too late, and would refuse the
// claim.
void EventData::LoadEarnedRewards(const JsonValue& records, bool isOutdated) {
    // An empty list and a missing one differ: the first removes all unclaimed rewards, the second
    // removes none.
    if (records.IsList() && !isOutdated)
        std::erase_if(EarnedRewards, [&records](const EarnedReward& reward) {
            // A reward whose claim is on its way has IsClaimed set as well, so it survives this
            // step.
            return !reward->IsClaimed && std::ranges::none_of(records.Items(), [&reward](const JsonValue& record) {
                return record["source"].ToText() == ToText(reward->Source) &&
                       record["rewardSourceID"].ToInt() == reward->RewardSourceId;
            });
        });
    for (const JsonValue& record : records.Items()) {
        const auto reward = EventEarnedReward::LoadData(record);
        if (!reward) continue;
        const EarnedReward held = GetEarnedReward(reward->Source, reward->RewardSourceId);
        // The held object is changed in place, so whoever shares the pointer sees it. A record can
        // turn unclaimed into claimed but not back, which keeps an older record from undoing a
        // claim just started.
        if (!held)
            AddEarnedReward(*reward);
        else if (reward->IsClaimed)
            held->IsClaimed = true;
    }
    // Without an event there is no definition to compare with, so the rewards stay.
    if (!m_event) return;
    // Rewards from sources other than stages and the track have no definition here and are kept.
    std::erase_if(EarnedRewards, [this](const EarnedReward& reward) {
        if (reward->IsClaimInProgress) return false;
        if (reward->Source == EventRewardSource::STAGE) return !m_event->GetStageConfig(reward->RewardSourceId);
        return reward->Source == EventRewardSource::REWARD_TRACK && !m_event->FindTrackReward(reward->RewardSourceId);
    });
}

// The keys must match those that LoadData reads. Ranks, sync flags and the number of unseen goals
// aren't part of the record. Rewards are listed by hand because they are held by pointer, while
// SaveEach calls the entry itself.
JsonValue EventData::GetSaveObject() const {
    JsonValue tokens = JsonValue::MakeList(), rewards = JsonValue::MakeList();
    for (const EventRequirement token : RequirementTokens) tokens.Append(ToText(token));
    for (const EarnedReward& reward : EarnedRewards) rewards.Append(reward->GetSaveObject());
    return JsonValue::MakeMap({{"eventID", EventId},
                               {"startingAge", StartingAge},
                               {"requirementTokens", std::move(tokens)},
                               {"stageProgress", SaveEach(StageProgress)},
                               {"earnedRewards", std::move(rewards)},
                               {"eventXP", EventXp.amount},
                               {"rewardPoints", RewardPoints.amount},
                               {"eventXPProgress", SaveEach(EventXPProgress)},
                               {"leaderboardGroup", LeaderboardGroup},
                               {"banned", Banned}});
}

// --- progress

void EventData::UpdateEventProgress(TagEnum stat, int32_t amount) {
    // Nothing counts during the countdown or from summaryDate on. The stat isn't filtered here; it
    // is passed on to the stages and modifiers as it came.
    if (!m_event || !m_event->IsActive(Now())) return;
    for (EventStageData& stage : StageProgress) stage.UpdateGoals(stat, amount);
    for (EventGoalData& goal : EventXPProgress) goal.Update(stat, amount);
}

// After the event's end a goal brings no more event XP, as the ranks are final.
void EventData::RewardEventGoal(const EventGoalConfig& goal, int32_t timesCompleted, bool isXPModifier) {
    const bool isRunning = m_event && m_event->IsActive(Now());
    // The product is formed in 64 bits and then limited: 3 times 1,000,000,000 would overflow an
    // int32_t, and becomes 2,147,483,647.
    const auto xp = isRunning ? engine::SaturatingCast<int32_t>(int64_t{timesCompleted} * goal.xp) : 0;
    EventXp.SimAdd(xp);
    // Reward points don't depend on isRunning, so a goal that is paid late still moves the player
    // along the track.
    RewardPoints.SimAdd(goal.rp);
    // This comes before the check for modifiers, so XP from a modifier also counts for goals that
    // ask for earned event XP.
    UpdateEventProgress(TagEnum::event_earn_event_xp, xp);
    if (isXPModifier) return;
    TryAddEarnedRewards();
    // Reported last, when the rewards for this goal are already added, since the report may itself
    // advance further goals.
    UpdateEventProgress(TagEnum::event_complete_goal, 1);
}

void EventData::AddRewardPoints(int32_t points) {
    RewardPoints.SimAdd(points);
    TryAddEarnedRewards();
}

// The set decides whether a token is new, so the listener isn't told again when later records
// repeat it.
bool EventData::TakeRequirementToken(EventRequirement token) {
    if (!RequirementTokens.insert(token).second) return false;
    if (m_listener) m_listener->OnRequirementMet(token);
    return true;
}

// Goals that were reached before have waited only for this, and pay at once what was promised for them.
void EventData::AddRequirementToken(EventRequirement token) {
    if (!TakeRequirementToken(token)) return;
    // A set completeTime marks a goal whose amount was reached. Updating it by 0 adds no progress
    // but lets it look again, now that the token is in the set. The goal is called directly, so
    // this also works when the event is no longer active.
    const auto complete = [](EventGoalData& goal) {
        if (goal.completeTime) goal.Update(goal.Stat, 0);
    };
    for (EventStageData& stage : StageProgress) std::ranges::for_each(stage.GoalProgress, complete);
    std::ranges::for_each(EventXPProgress, complete);
}

// The pointer leads into StageProgress and is void once ReinitConfigs or Reset rebuilds that list.
const EventStageData* EventData::GetStageDataById(int32_t id) const {
    const auto stage = std::ranges::find(StageProgress, id, &EventStageData::StageId);
    return stage == StageProgress.end() ? nullptr : &*stage;
}

// Two waiting goals of 10 and 25 points give 35. Goals already complete are left out, as their
// points have been paid.
int32_t EventData::GetEventPassRP() const {
    int32_t points = 0;
    for (const EventStageData& stage : StageProgress)
        for (const EventGoalData& goal : stage.GoalProgress)
            if (goal.Config && goal.HasRequiredAmount() && !goal.IsComplete) points += goal.Config->rp;
    return points;
}

void EventData::OnStageGoalCounted(const EventGoalData& goal) const {
    if (m_listener) m_listener->OnStageGoalCounted(goal);
}

// An id without a stage, such as that of the XP modifiers, reaches no listener.
void EventData::OnStageGoalComplete(const EventGoalData& goal, int32_t stageId) const {
    const EventStageData* stage = GetStageDataById(stageId);
    if (m_listener && stage) m_listener->OnStageGoalComplete(goal, *stage);
}

// --- rewards

void EventData::TryAddEarnedRewards() {
    // The whole track is gone through on each call, and AddEarnedReward ignores what is held
    // already. With 120 points the steps at 50 and 100 are earned and the one at 150 isn't.
    // Missing requirements don't matter here; IsReleased checks them when unclaimed rewards are
    // counted.
    if (!m_event) return;
    for (const auto& [points, list] : m_event->rewards)
        for (const auto& reward : list)
            if (RewardPoints.amount >= reward->pointsNeeded)
                AddEarnedReward({.Source = EventRewardSource::REWARD_TRACK, .RewardSourceId = reward->id});
    for (const EventStageData& stage : StageProgress)
        if (stage.IsComplete()) AddEarnedReward({.Source = EventRewardSource::STAGE, .RewardSourceId = stage.StageId});
    // The listener is called even if this pass added nothing new.
    if (m_listener) m_listener->OnRewardsEarned();
}

// A reward already held keeps its claim state. Each one is an object of its own, so a pointer to
// it outlives changes to the list.
void EventData::AddEarnedReward(const EventEarnedReward& reward) {
    if (!IsRewardEarned(reward.Source, reward.RewardSourceId))
        EarnedRewards.push_back(std::make_shared<EventEarnedReward>(reward));
}

// Source and id form the key together: stage 3 and step 3 of the track are different rewards.
EventData::EarnedReward EventData::GetEarnedReward(EventRewardSource source, int32_t id) const {
    const auto found = std::ranges::find_if(EarnedRewards, [&](const EarnedReward& reward) {
        return reward->Source == source && reward->RewardSourceId == id;
    });
    return found == EarnedRewards.end() ? nullptr : *found;
}

bool EventData::IsRewardClaimed(EventRewardSource source, int32_t id) const {
    const EarnedReward reward = GetEarnedReward(source, id);
    return reward && reward->IsClaimed;
}

// The id is looked up on the track whatever the reward's source, so callers must check the source
// first.
bool EventData::IsReleased(const EventEarnedReward& reward) const {
    const EventRewardConfig* config = m_event ? m_event->FindTrackReward(reward.RewardSourceId) : nullptr;
    return config && Extensions::AreEventRequirementsMet(*config, RequirementTokens);
}

int32_t EventData::GetNumUnclaimedRewardsAll() const {
    return static_cast<int32_t>(std::ranges::count_if(EarnedRewards, [this](const EarnedReward& reward) {
        return !reward->IsClaimed && (reward->Source != EventRewardSource::REWARD_TRACK || IsReleased(*reward));
    }));
}

int32_t EventData::GetNumUnclaimedRewards(EventRewardSource source) const {
    // For a source that is neither the track nor a stage, the stage stays null and the count is 0.
    // A stage that gives no rewards has nothing to claim and isn't counted.
    const auto counts = [&](const EventEarnedReward& reward) {
        if (source == EventRewardSource::REWARD_TRACK) return IsReleased(reward);
        const EventStageConfig* stage =
            source == EventRewardSource::STAGE && m_event ? m_event->GetStageConfig(reward.RewardSourceId) : nullptr;
        return stage && !stage->rewards.empty();
    };
    return static_cast<int32_t>(std::ranges::count_if(EarnedRewards, [&](const EarnedReward& reward) {
        return reward->Source == source && !reward->IsClaimed && counts(*reward);
    }));
}

// The track is searched separately because IsReleased is also false for a reward that the track
// doesn't have, and buying the pass wouldn't unlock that.
int32_t EventData::GetNumUnclaimedEventPassRewards() const {
    return static_cast<int32_t>(std::ranges::count_if(EarnedRewards, [this](const EarnedReward& reward) {
        return reward->Source == EventRewardSource::REWARD_TRACK && !reward->IsClaimed && m_event &&
               m_event->FindTrackReward(reward->RewardSourceId) && !IsReleased(*reward);
    }));
}

// Claims still on their way are included, as IsClaimed is set when they start.
int32_t EventData::GetNumClaimedRewards(EventRewardSource source) const {
    return static_cast<int32_t>(std::ranges::count_if(
        EarnedRewards, [source](const EarnedReward& reward) { return reward->Source == source && reward->IsClaimed; }));
}

// Rewards are joined by hand because the list holds pointers, and their contents are wanted.
std::string ToText(const EventData& data) {
    std::string rewards;
    for (const auto& reward : data.EarnedRewards) rewards += (rewards.empty() ? "" : ", ") + ToText(*reward);
    return TextFormat::Format(
        "EventID: {0}\nStartingAge: {1}\nLeaderboardGroup: {2}\nBanned: {3}\n----- EarnedRewards -----\n{4}\n"
        "----- RequirementTokens -----\n{5}\n----- StageProgress -----\n{6}\nEventXp: {7}\nRewardPoints: {8}\n"
        "----- EventXPProgress -----\n{9}",
        data.EventId, data.StartingAge, data.LeaderboardGroup, data.Banned, rewards, JoinTexts(data.RequirementTokens),
        JoinTexts(data.StageProgress), data.EventXp.amount, data.RewardPoints.amount, JoinTexts(data.EventXPProgress));
}

}  // namespace game
