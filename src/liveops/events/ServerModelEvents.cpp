/*
 * Owns the player's EventData and forwards the model's questions and updates about the live event
 * to it. While m_eventData is null, the getters answer with 0, false, null or an empty value, and
 * the updates do nothing, so callers need no check of their own. CreateEventData and LoadEventData
 * fill it, and ClearEventData drops it.
 */
#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventGreeter.h"
#include "liveops/events/EventStageData.h"
#include "liveops/offers/SaleItem.h"
#include "player/server/ServerModel.h"
#include "ui/hud/WinMgrHud.h"

// What the player's model says about their progress in the live event.
namespace game {

// Replaces any earlier EventData, so its progress is gone and pointers from GetEventStageData
// become invalid.
void ServerModel::CreateEventData(std::shared_ptr<const EventConfig> event) {
    m_eventData = std::make_unique<EventData>(std::move(event), Main::GetUnwarpedDateTime, &EventGreeter::Instance());
}

void ServerModel::LoadEventData(const JsonValue& record) {
    // Definitions are compared by address, as a changed one arrives as a new object. ReinitConfigs
    // has to come before LoadData, so that the record meets the current definition.
    const auto& event = Main::gameConfig().eventConfig;
    if (!m_eventData)
        CreateEventData(event);
    else if (m_eventData->Event() != event.get())
        m_eventData->ReinitConfigs(event);
    m_eventData->LoadData(record);
    WinMgr::UpdateEventsButton();
}

void ServerModel::ClearEventData() {
    m_eventData.reset();
}

// The index is a position in StageProgress, not a StageId. With 3 stages, 0 to 2 give a stage,
// while -1 and 3 give null. The sign is tested before the cast, which would turn -1 into a huge
// number.
EventStageData* ServerModel::GetEventStageData(int32_t index) const {
    const bool exists = m_eventData && index >= 0 && static_cast<size_t>(index) < m_eventData->StageProgress.size();
    return exists ? &m_eventData->StageProgress[static_cast<size_t>(index)] : nullptr;
}

void ServerModel::UpdateEventProgress(TagEnum stat, int32_t amount) {
    if (stat == TagEnum::NULL_TAG || !m_eventData || !EventConfig::HasStartedInActive()) return;
    m_eventData->UpdateEventProgress(stat, amount);
}

void ServerModel::RewardEventGoal(const EventGoalConfig& goal, int32_t timesCompleted, bool isXPModifier) {
    if (m_eventData) m_eventData->RewardEventGoal(goal, timesCompleted, isXPModifier);
}

// Without event data the set is empty, just as for a player who lacks the pass.
std::set<EventRequirement> ServerModel::GetEventRequirementTokens() const {
    return m_eventData ? m_eventData->RequirementTokens : std::set<EventRequirement>();
}

int32_t ServerModel::GetEventXP() const {
    return m_eventData ? m_eventData->EventXp.amount : 0;
}

int32_t ServerModel::GetEventRP() const {
    return m_eventData ? m_eventData->RewardPoints.amount : 0;
}

std::string ServerModel::GetEventLeaderboardGroupId() const {
    return m_eventData ? m_eventData->LeaderboardGroup : std::string();
}

// --- leaderboards

bool ServerModel::CanBeOnEventLeaderboards() const {
    return m_eventData && m_eventData->CanBeOnLeaderboards();
}

// Though const, this may start a request and change the EventData, since a unique_ptr doesn't pass
// constness on. A result of 0 can mean that the answer is still to come. onReceived runs only when
// an answer arrives, not if the rank was already known.
int32_t ServerModel::GetEventGlobalRank(const RankAction& onReceived) const {
    return m_eventData ? m_eventData->GetGlobalRank(onReceived) : 0;
}

int32_t ServerModel::GetEventGroupRank(const RankAction& onReceived) const {
    return m_eventData ? m_eventData->GetGroupRank(onReceived) : 0;
}

// A rank of 1 or more keeps GetGlobalRank from asking the server; with 0 the next call may ask
// again.
void ServerModel::SetEventGlobalRank(int32_t rank) {
    if (m_eventData) m_eventData->GlobalRank = rank;
}

void ServerModel::SetEventGroupRank(int32_t rank) {
    if (m_eventData) m_eventData->GroupRank = rank;
}

std::vector<SaleItem> ServerModel::GetEventEarnedGlobalLeaderboardRewards() const {
    return m_eventData ? m_eventData->GetGlobalRewards() : std::vector<SaleItem>();
}

std::vector<SaleItem> ServerModel::GetEventEarnedGroupLeaderboardRewards() const {
    return m_eventData ? m_eventData->GetGroupRewards() : std::vector<SaleItem>();
}

// --- rewards

int32_t ServerModel::GetNumUnclaimedEventRewardsAll() const {
    return m_eventData ? m_eventData->GetNumUnclaimedRewardsAll() : 0;
}

int32_t ServerModel::GetNumUnclaimedEventRewards(EventRewardSource source) const {
    return m_eventData ? m_eventData->GetNumUnclaimedRewards(source) : 0;
}

int32_t ServerModel::GetNumClaimedEventRewards(EventRewardSource source) const {
    return m_eventData ? m_eventData->GetNumClaimedRewards(source) : 0;
}

int32_t ServerModel::GetNumUnclaimedEventPassRewards() const {
    return m_eventData ? m_eventData->GetNumUnclaimedEventPassRewards() : 0;
}

bool ServerModel::IsEventRewardEarned(EventRewardSource source, int32_t id) const {
    return m_eventData && m_eventData->IsRewardEarned(source, id);
}

bool ServerModel::IsEventRewardClaimed(EventRewardSource source, int32_t id) const {
    return m_eventData && m_eventData->IsRewardClaimed(source, id);
}

// Shared ownership lets a claim keep its entry alive after the event's data is gone.
// OnClaimSuccess then asks here again, to see whether its entry is still the current one.
std::shared_ptr<EventEarnedReward> ServerModel::GetEventEarnedReward(EventRewardSource source, int32_t id) const {
    return m_eventData ? m_eventData->GetEarnedReward(source, id) : nullptr;
}

}  // namespace game
