/*
 * Fetches the player's rank on an event's global or group board, keeps it in EventData, and finds
 * the rewards that belong to it. Both boards share GetRank, which answers at once with the stored
 * rank and asks the server only while that is below 1 and no request is under way. The reward
 * getters read the stored rank and never ask for it, so they depend on one having been stored
 * before.
 */
#include <utility>

#include "app/Main.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/EventLeaderboardData.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerEvents.h"

// The home player's ranks on the boards of the live event, and what they earn there.
namespace game {
namespace {

// Pointers to members let GetRank work on either board's fields, in whichever EventData is current
// when the answer comes.
struct RankedBoard {
    int32_t EventData::*rank;
    bool EventData::*isSyncing;
};
constexpr RankedBoard GLOBAL_BOARD{&EventData::GlobalRank, &EventData::isSyncingGlobalLeaderboards},
    GROUP_BOARD{&EventData::GroupRank, &EventData::isSyncingGroupLeaderboards};

// The answer goes to the same event's progress, which a sync may have replaced meanwhile.
EventData* FindAsked(const std::string& eventId) {
    EventData* data = Main::pm() ? Main::pm()->sm.GetEventData() : nullptr;
    return data && data->EventId == eventId ? data : nullptr;
}

template <class Ask>
int32_t GetRank(EventData& data, const RankedBoard& board, const EventData::RankAction& onReceived, const Ask& ask) {
    if (!data.CanBeOnLeaderboards()) return 0;
    // The flag is set only if the rank is below 1, as || stops before the exchange otherwise. A
    // second call during a request finds it set and returns without asking, and its onReceived is
    // dropped.
    if (data.*board.rank >= 1 || std::exchange(data.*board.isSyncing, true)) return data.*board.rank;
    const std::string id = data.EventId;
    ask(
        [=](const JsonValue& records) {
            EventData* asked = FindAsked(id);
            if (!asked) return;
            asked->*board.isSyncing = false;
            asked->*board.rank = EventLeaderboardData::GetLeaderboardData(records).rank;
            if (onReceived) onReceived();
        },
        [=] {
            // Without this, a failed request would block all later ones for this event. onReceived
            // isn't called here.
            if (EventData* asked = FindAsked(id)) asked->*board.isSyncing = false;
        });
    return data.*board.rank;
}

std::vector<SaleItem> RewardsOfRank(const EventData& data, EventRewardSource board, int32_t rank) {
    if (!data.CanBeOnLeaderboards()) return {};
    const EventLeaderboardConfig& config = *data.Event()->leaderboardConfig;
    const std::vector<SaleItem>* items = EventLeaderboardConfig::FindRewards(config.GetBrackets(board), rank);
    return items ? *items : std::vector<SaleItem>();
}

}  // namespace

bool EventData::CanBeOnLeaderboards() const {
    // The minimum itself is enough: with an eventMinXP of 100, 99 fails and 100 passes.
    // RewardsOfRank dereferences the event and its leaderboardConfig relying on this check.
    return m_event && m_event->leaderboardConfig && !Banned && EventXp.amount >= m_event->leaderboardConfig->eventMinXP;
}

int32_t EventData::GetGlobalRank(const RankAction& onReceived) {
    return GetRank(*this, GLOBAL_BOARD, onReceived, [this](auto onSuccess, auto onFailure) {
        ServerHVMREST::GetEventGlobalLeaderboard(EventXp.amount, onSuccess, onFailure);
    });
}

int32_t EventData::GetGroupRank(const RankAction& onReceived) {
    if (!m_event || !m_event->leaderboardConfig || !m_event->leaderboardConfig->IsGroupLeaderboardEnabled()) return 0;
    return GetRank(*this, GROUP_BOARD, onReceived, [this](auto onSuccess, auto onFailure) {
        ServerHVMREST::GetEventGroupLeaderboard(LeaderboardGroup, onSuccess, onFailure);
    });
}

std::vector<SaleItem> EventData::GetGlobalRewards() const {
    return RewardsOfRank(*this, EventRewardSource::GLOBAL_LEADERBOARD, GlobalRank);
}

std::vector<SaleItem> EventData::GetGroupRewards() const {
    return RewardsOfRank(*this, EventRewardSource::GROUP_LEADERBOARD, GroupRank);
}

// The next sync brings the same from the server.
void EventData::OnBoardRewardsClaimed() {
    // The two boards have the highest values, 3 and 4, so rewards of the track and of stages keep
    // their state.
    for (const EarnedReward& reward : EarnedRewards)
        if (reward->Source >= EventRewardSource::GLOBAL_LEADERBOARD) reward->IsClaimed = true;
    // A board whose reward has no claimed entry yet gets one that is already claimed.
    if (!GetGlobalRewards().empty() && GetNumClaimedRewards(EventRewardSource::GLOBAL_LEADERBOARD) == 0)
        AddEarnedReward({.Source = EventRewardSource::GLOBAL_LEADERBOARD, .IsClaimed = true});
    if (!GetGroupRewards().empty() && GetNumClaimedRewards(EventRewardSource::GROUP_LEADERBOARD) == 0)
        AddEarnedReward({.Source = EventRewardSource::GROUP_LEADERBOARD, .IsClaimed = true});
}

}  // namespace game
