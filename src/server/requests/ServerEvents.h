#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "server/ServerHVMREST.h"

// Rewards and leaderboards of the live event: docs/protocol/events.md.
namespace game {

struct EventEarnedReward;

namespace ServerHVMREST {

// OnSuccess gets the list of players. Exactly one of the two runs, later.
void GetEventGlobalLeaderboard(int32_t eventXP, DataAction OnSuccess, Action OnFailure);
void GetEventGroupLeaderboard(const std::string& group, DataAction OnSuccess, Action OnFailure);

void ClaimEventReward(std::shared_ptr<EventEarnedReward> reward, Action OnComplete);  // also after a refusal
void ClaimEventLeaderboardAward(Action OnSuccess, Action OnFailure);  // everything that the boards have earned

}  // namespace ServerHVMREST
}  // namespace game
