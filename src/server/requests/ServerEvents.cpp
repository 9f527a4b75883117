/*
 * Reads the leaderboards of the live event and claims what the player has earned. Both boards go
 * through AskForBoard, which turns a reply into one of two callbacks. The claims are sent as
 * changes, and after a granted one the player's mail inventory is requested again. The player's id
 * comes from the session, so a session must exist before these calls.
 */
#include "server/requests/ServerEvents.h"

#include "app/saving/MainSaving.h"
#include "core/log/DBG.h"
#include "liveops/events/EventEarnedReward.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerItems.h"

namespace game::ServerHVMREST {
namespace {

using ServerTransfer = ServerDataTransferHVMREST;

std::string OwnId() {
    return std::to_string(ServerRequests::Session().playerId);
}

// Both callbacks are called without a check, so neither may be empty.
void AskForBoard(ServerTransportDataPtr request, DataAction OnSuccess, Action OnFailure) {
    ServerRequests::Send(std::move(request), [OnSuccess = std::move(OnSuccess),
                                              OnFailure = std::move(OnFailure)](const ServerTransportData& reply) {
        const JsonValue& records = reply.Data["leaderboard"];
        // A good status isn't enough: a reply whose "leaderboard" is not a list also ends in
        // OnFailure.
        ServerRequests::CheckStatus(reply) && records.IsList() ? OnSuccess(records) : OnFailure();
    });
}

// The server knows only the progress that was saved, so unsaved changes are sent first.
void SaveProgress() {
    Main::SavePlayerModelImmediate();
    FlushAllBatches();
}

}  // namespace

void GetEventGlobalLeaderboard(int32_t eventXP, DataAction OnSuccess, Action OnFailure) {
    auto request =
        ServerTransfer::Get("GetEventGlobalLeaderboard", ServerTransfer::Path("event/quest/leaderboard/{}", {OwnId()}));
    request->Query = "currentXP=" + std::to_string(eventXP);
    AskForBoard(std::move(request), std::move(OnSuccess), std::move(OnFailure));
}

void GetEventGroupLeaderboard(const std::string& group, DataAction OnSuccess, Action OnFailure) {
    // An empty group would leave the path without its last part. RunLater keeps the failure from
    // running inside this call, just as with a real request.
    if (group.empty()) return ServerRequests::RunLater(std::move(OnFailure));
    AskForBoard(ServerTransfer::Get("GetEventGroupLeaderboard",
                                    ServerTransfer::Path("event/quest/leaderboard/group/{}", {group})),
                std::move(OnSuccess), std::move(OnFailure));
}

void ClaimEventReward(std::shared_ptr<EventEarnedReward> reward, Action OnComplete) {
    SaveProgress();
    // Paired with OnClaimFinished, which the answer calls after success and failure alike.
    reward->OnClaimStarted();
    // Built before Send, because the callback there takes over the pointer. C++ doesn't fix the
    // order of arguments, so reading the reward inside that call could find it already moved away.
    const JsonValue body = JsonValue::MakeMap({{"index", reward->RewardSourceId}, {"source", ToText(reward->Source)}});
    ServerRequests::Send(
        ServerTransfer::Change("ClaimEventReward", ServerTransfer::Path("event/quest/{}/claim", {OwnId()}), body),
        [reward = std::move(reward), OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
            const bool isClaimed = ServerRequests::CheckStatus(reply);
            if (!isClaimed)
                DBG::Log("Event reward claim failed. | Status code: {0} | Error: {1}", DBG::ERROR, DBG::Server,
                         reply.StatusCode, reply.Error.empty() ? "UNKNOWN" : reply.Error);
            reward->OnClaimFinished(isClaimed);
            if (isClaimed) GetPlayerMailInventory(ServerRequests::Session().playerId);
            if (OnComplete) OnComplete();
        });
}

// Unlike in ClaimEventReward, nothing is saved beforehand, and both callbacks must be set.
void ClaimEventLeaderboardAward(Action OnSuccess, Action OnFailure) {
    ServerRequests::AskWhether(
        ServerTransfer::Change("ClaimEventLeaderboardAward",
                               ServerTransfer::Path("event/quest/leaderboard/{}/claim", {OwnId()})),
        [OnSuccess = std::move(OnSuccess), OnFailure = std::move(OnFailure)](bool isClaimed) {
            if (isClaimed) GetPlayerMailInventory(ServerRequests::Session().playerId);
            isClaimed ? OnSuccess() : OnFailure();
        });
}

}  // namespace game::ServerHVMREST
