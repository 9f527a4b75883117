#pragma once

#include <functional>
#include <string>

#include "server/ServerHVMREST.h"
#include "social/leagues/LeaderboardData.h"

// Leaderboards, the leagues' boat and recruited friends: docs/protocol/leagues.md.
namespace game::ServerHVMREST {

using LeaderboardAction = std::function<void(const std::vector<LeaderboardData>& players)>;  // empty after a failure

void GetLeaderboardData(LeaderboardAction OnComplete);
void GetLeagueData(LeaderboardAction OnComplete);  // the players of the own division

// Returns the same rewards until one of them is claimed, as a map of inventory keys to amounts. None: no boat is due.
void GetLeagueBonusRewards(const JsonValue& bonuses, DataAction OnComplete);
// Answers the "mailbox" in which the reward now lies; null after a failure. Once claimed, the same reward can be
// claimed again, and gives nothing more.
void ClaimLeagueBonusReward(const std::string& rewardType, DataAction OnComplete);

void AcceptRecruitCodeInvite(const std::string& code, SuccessAction OnComplete);
void ClaimRecruitFriendReward(int32_t recruitId, int32_t age, SuccessAction OnComplete);

}  // namespace game::ServerHVMREST
