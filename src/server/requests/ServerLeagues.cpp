/*
 * Fetches leaderboards, reads and claims the league bonus rewards, and handles recruit codes. The
 * leaderboard and bonus requests put the session's player into the path through PathOfPlayer, so a
 * session has to exist before they are called. Callbacks get the part of the reply they need: a
 * list of players, the rewards, or plain success.
 */
#include "server/requests/ServerLeagues.h"

#include <fmt/format.h>

#include "server/ServerRequests.h"

namespace game::ServerHVMREST {
namespace {

using ServerTransfer = ServerDataTransferHVMREST;

// With player 42, "leaderboard" becomes "leaderboard/42".
std::string PathOfPlayer(const char* operation) {
    return fmt::format("{}/{}", operation, ServerRequests::Session().playerId);
}

// Serves both leaderboards, which differ in name and path; the reply carries the players under
// "leaderboard" in either case.
void AskForPlayers(const char* name, const char* path, LeaderboardAction OnComplete) {
    ServerRequests::Ask(ServerTransfer::Get(name, PathOfPlayer(path)),
                        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
                            OnComplete(LeaderboardData::LoadObjects(data["leaderboard"]));
                        });
}

}  // namespace

void GetLeaderboardData(LeaderboardAction OnComplete) {
    AskForPlayers("GetLeaderboardData", "leaderboard", std::move(OnComplete));
}

void GetLeagueData(LeaderboardAction OnComplete) {
    AskForPlayers("GetLeagueData", "leagueleaderboard", std::move(OnComplete));
}

void GetLeagueBonusRewards(const JsonValue& bonuses, DataAction OnComplete) {
    // Unwraps the reply, so that OnComplete sees the rewards themselves and not the map around
    // them.
    ServerRequests::Ask(ServerTransfer::Post("GetLeagueBonusRewards", PathOfPlayer("leagueboatrewards"), bonuses),
                        [OnComplete = std::move(OnComplete)](const JsonValue& data) { OnComplete(data["rewards"]); });
}

void ClaimLeagueBonusReward(const std::string& rewardType, DataAction OnComplete) {
    const JsonValue body = JsonValue::MakeMap({{"rewardType", rewardType}});
    ServerRequests::Send(ServerTransfer::ChangeNow("ClaimLeagueBonusReward", PathOfPlayer("claimboatreward"), body),
                         [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
                             // Null is kept for failures. A good reply without a map becomes an
                             // empty map below, so the caller can tell "claimed, but nothing
                             // reported" from "not claimed".
                             if (!ServerRequests::CheckStatus(reply)) return OnComplete(JsonValue::Null());
                             // A server of an earlier version answers without data.
                             OnComplete(reply.Data.IsMap() ? reply.Data : JsonValue::MakeMap());
                         });
}

// Waiting batches are sent first, because the server has to know the ages that the player and his friends have reached.
void AcceptRecruitCodeInvite(const std::string& code, SuccessAction OnComplete) {
    FlushAllBatches();
    const JsonValue body = JsonValue::MakeMap({{"code", code}});
    ServerRequests::AskWhether(ServerTransfer::Change("AcceptRecruitCodeInvite", "recruit/accept", body),
                               std::move(OnComplete));
}

// The recruit and the age together name the reward. Unlike AcceptRecruitCodeInvite this doesn't
// flush, so changes still waiting in a batch may reach the server after the claim.
void ClaimRecruitFriendReward(int32_t recruitId, int32_t age, SuccessAction OnComplete) {
    const JsonValue body = JsonValue::MakeMap({{"recruitId", recruitId}, {"age", age}});
    ServerRequests::AskWhether(ServerTransfer::Change("ClaimRecruitFriendReward", "recruit/claim", body),
                               std::move(OnComplete));
}

}  // namespace game::ServerHVMREST
