#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/EventRequirement.h"
#include "liveops/events/EventEarnedReward.h"
#include "liveops/events/EventStageData.h"
#include "player/server/ServerAuthStat.h"

namespace game {

struct EventConfig;
struct SaleItem;

// Callbacks for a player's progress. The client uses them to inform the player; the server passes no listener.
class EventListener {
  public:
    virtual ~EventListener() = default;
    virtual void OnStageGoalCounted(const EventGoalData&) {}
    virtual void OnStageGoalComplete(const EventGoalData&, const EventStageData&) {}
    virtual void OnRewardsEarned() {}
    virtual void OnRequirementMet(EventRequirement) {}  // a new token; the event pass, once it is bought
};

// A player's progress in the live event. Client and server count by the same rules here: the client shows at once what
// the server counts when it reads the player's next save. The server's record then corrects the client's.
class EventData {
  public:
    using Clock = std::function<DateTime()>;
    // Without an event it holds nothing until ReinitConfigs.
    EventData(std::shared_ptr<const EventConfig> event, Clock clock, EventListener* listener = nullptr);
    EventData(const EventData&) = delete;

    // The event has been defined anew: its goals take over what was counted for those of the same id.
    void ReinitConfigs(std::shared_ptr<const EventConfig> event);
    void LoadData(const JsonValue& record);  // of another event: it begins anew
    JsonValue GetSaveObject() const;         // the same record

    const EventConfig* Event() const { return m_event.get(); }
    DateTime Now() const { return m_clock(); }

    // --- progress
    void UpdateEventProgress(TagEnum stat, int32_t amount);
    void RewardEventGoal(const EventGoalConfig& goal, int32_t timesCompleted, bool isXPModifier);
    void AddRewardPoints(int32_t points);
    void AddRequirementToken(EventRequirement token);  // it has been bought
    const EventStageData* GetStageDataById(int32_t id) const;
    int32_t GetEventPassRP() const;  // reward points of goals that only wait for the pass
    // Goals that were reached while the event's window was closed.
    void ResetUnseenEarnedGoals() { m_unseenEarnedGoals = 0; }
    void IncrementUnseenEarnedGoals() { ++m_unseenEarnedGoals; }
    int32_t GetNumUnseenEarnedGoals() const { return m_unseenEarnedGoals; }
    void OnStageGoalCounted(const EventGoalData& goal) const;
    void OnStageGoalComplete(const EventGoalData& goal, int32_t stageId) const;

    // --- rewards. Track rewards that need the event pass are earned without it, but can be claimed only once it is
    // bought.
    using EarnedReward = std::shared_ptr<EventEarnedReward>;
    void TryAddEarnedRewards();
    void AddEarnedReward(const EventEarnedReward& reward);
    EarnedReward GetEarnedReward(EventRewardSource source, int32_t id) const;
    bool IsRewardEarned(EventRewardSource source, int32_t id) const { return GetEarnedReward(source, id) != nullptr; }
    bool IsRewardClaimed(EventRewardSource source, int32_t id) const;
    int32_t GetNumUnclaimedRewardsAll() const;
    int32_t GetNumUnclaimedRewards(EventRewardSource source) const;  // none of leaderboards
    int32_t GetNumUnclaimedEventPassRewards() const;                 // those that buying the pass unlocks
    int32_t GetNumClaimedRewards(EventRewardSource source) const;

    // --- leaderboards (EventRanks.cpp). A rank that isn't known is asked for, and the action runs once it is.
    using RankAction = std::function<void()>;
    bool CanBeOnLeaderboards() const;
    int32_t GetGlobalRank(const RankAction& onReceived = {});
    int32_t GetGroupRank(const RankAction& onReceived = {});
    void ForgetRanks() { GlobalRank = GroupRank = -1; }  // others may have passed the player
    // The rewards for the player's rank; empty while the rank is unknown.
    std::vector<SaleItem> GetGlobalRewards() const;
    std::vector<SaleItem> GetGroupRewards() const;
    void OnBoardRewardsClaimed();  // all of them

    std::string EventId;
    int32_t StartingAge = 0;
    std::set<EventRequirement> RequirementTokens;  // what the player has bought for it
    ServerAuthStat EventXp, RewardPoints;
    std::vector<EventStageData> StageProgress;
    std::vector<EventGoalData> EventXPProgress;  // one for each XP modifier
    std::vector<EarnedReward> EarnedRewards;
    std::string LeaderboardGroup;
    bool Banned = false;
    int32_t GlobalRank = -1, GroupRank = -1;  // -1: not known yet
    bool isSyncingGlobalLeaderboards = false, isSyncingGroupLeaderboards = false;

    friend std::string ToText(const EventData& data);

  private:
    void Reset();
    void LoadRequirementTokens(const JsonValue& names);
    bool TakeRequirementToken(EventRequirement token);  // false: known already
    void LoadEarnedRewards(const JsonValue& records, bool isOutdated);
    bool IsReleased(const EventEarnedReward& reward) const;  // the track has it, and the player may claim it

    std::shared_ptr<const EventConfig> m_event;
    Clock m_clock;
    EventListener* m_listener;
    int32_t m_unseenEarnedGoals = 0;
};

}  // namespace game
