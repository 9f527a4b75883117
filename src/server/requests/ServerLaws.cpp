/*
 * Sends the requests about alliance laws and about help with members' jobs. Contributions,
 * assists, fulfilments and settlements are actions in a player's batch, told apart by type, verb
 * and key; the rest are requests of their own. Contributions may wait in the batch and can be
 * withdrawn until they leave, whereas assists and fulfilments flush it at once. Replies to
 * highlights and speed-up requests pass through CheckAllianceStatus, which turns refusals by the
 * alliance into banners.
 */
#include "server/requests/ServerLaws.h"

#include <fmt/format.h>

#include <cmath>

#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerAllianceStatus.h"
#include "social/assistance/AllianceRequest.h"

namespace game {
namespace {

// CONTRIBUTE is written into the action and used again to find it in
// DequeuePendingAllianceBatches. Both places have to use the same verb, or nothing would be
// withdrawn.
constexpr const char *CONTRIBUTE = "contribute", *ASSIST = "assist";

// True for a good reply. A refusal by the alliance's rules is shown in a banner, and isn't treated as a connection
// error.
bool CheckAllianceStatus(const ServerTransportData& reply) {
    // The status code counts only if the exchange itself succeeded. Otherwise NO_ANSWER takes its
    // place, so that a leftover code can't bring up one of the two banners.
    const int32_t status = reply.Success ? reply.StatusCode : ServerStatus::NO_ANSWER;
    if (status == ServerStatus::NOT_IN_ALLIANCE)
        ServerLayer().ShowBanner("alliance_not_in_alliance");
    else if (status == ServerStatus::RANK_TOO_LOW)
        ServerLayer().ShowBanner("alliance_insufficient_permissions");
    else
        return ServerRequests::CheckStatus(reply);
    // Reached after either banner. Other statuses, good ones included, are judged by CheckStatus
    // above.
    return false;
}

}  // namespace

// Queues the contribution under the parliament's id as key. The status is dropped on the way back,
// so OnComplete has to tell from the data what became of it.
void ServerHVMREST::ContributeToAllianceLaw(const LawContribution& contribution, bool levelUp, DataAction OnComplete) {
    ServerRequests::AddToBatch(
        {.playerId = contribution.playerId,
         .type = PlayerBlobType::AllianceResearch,
         .verb = CONTRIBUTE,
         .key = std::to_string(contribution.parliamentId),
         .data = JsonValue::MakeMap({{"age", contribution.age},
                                     {"multiplierSeed", contribution.multiplierSeed},
                                     {"law", ToText(contribution.law)},
                                     {"parliamentLevel", contribution.parliamentLevel},
                                     {"numContributions", contribution.numContributions},
                                     {"pointsContributed", contribution.pointsContributed},
                                     {"allianceId", contribution.allianceId},
                                     {"spend", contribution.spend}}),
         .OnEnd = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue& data) { OnComplete(data); }});
    // Other contributions stay in the batch until something flushes it, and until then
    // DequeuePendingAllianceBatches can take them back.
    if (levelUp) FlushAllBatches();
}

std::vector<JsonValue> ServerHVMREST::DequeuePendingAllianceBatches(int32_t playerId) {
    std::vector<JsonValue> contributions;
    // Player, type and verb select the actions, so assists and other changes stay queued.
    // Withdrawn actions are no longer sent; their data is moved out, because the rest of the
    // action isn't needed any more.
    for (JsonValue& action : ServerRequests::WithdrawFromBatch(playerId, PlayerBlobType::AllianceResearch, CONTRIBUTE))
        contributions.push_back(std::move(action.Entry("data")));
    return contributions;
}

void ServerHVMREST::AllianceLawHighlight(int32_t allianceId, AllianceLaw law,
                                         std::function<void(AllianceLaw)> OnSuccess, Action OnSuccessOrFail) {
    // The path names both the alliance and the law, so the body is an empty map.
    ServerRequests::Send(ServerDataTransferHVMREST::Change(
                             "AllianceLawHighlight", fmt::format("alliance/{}/{}/highlight", allianceId, ToText(law)),
                             JsonValue::MakeMap()),
                         [=](const ServerTransportData& reply) {
                             // OnSuccess runs first and only after a good reply. OnSuccessOrFail
                             // follows in both cases, which suits work such as ending a wait, and
                             // may be empty.
                             if (CheckAllianceStatus(reply)) OnSuccess(law);
                             if (OnSuccessOrFail) OnSuccessOrFail();
                         });
}

void ServerHVMREST::AllianceGetLaws(int32_t allianceId,
                                    std::function<void(const std::optional<AllianceLawModels>&)> OnComplete) {
    ServerRequests::Ask(ServerDataTransferHVMREST::Get("AllianceGetLaws", fmt::format("alliance/{}/laws", allianceId)),
                        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
                            // The result of the conversion is passed on as it is, so the caller
                            // has to be ready for an empty optional.
                            OnComplete(AllianceResearchModel::GetManyFromServer(data["laws"]));
                        });
}

// Waiting batches are sent first, because the server has to know the job.
void ServerHVMREST::RequestAllianceSpeedup(int32_t allianceId, const AllianceSpeedupRequest& request,
                                           SpeedupRequestAction OnComplete) {
    FlushAllBatches();
    // The seconds left are rounded up to a whole number: 59.3 is sent as 60, and 0.2 as 1, so a
    // job that is still running isn't announced with 0 seconds.
    auto post = ServerDataTransferHVMREST::ChangeNow(
        "RequestAllianceSpeedup", fmt::format("alliance/{}/requests/speedup", allianceId),
        JsonValue::MakeMap({{"type", ToText(request.SpeedupType)},
                            {"targetID", request.TargetId},
                            {"targetType", request.TargetType},
                            {"assistResourceType", ToText(request.AssistResourceType)},
                            {"message", request.Message.GetSaveData()},
                            {"secondsLeft", static_cast<int64_t>(std::ceil(request.JobSeconds))},
                            {"userID", request.UserId}}));
    ServerRequests::Send(std::move(post), [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
        // The stored request is read from the reply only after the check has passed. After a
        // refusal or a failure the caller gets null, and CheckAllianceStatus has already dealt
        // with the status.
        OnComplete(CheckAllianceStatus(reply) ? AllianceSpeedupRequest::GetFromServer(reply.Data["speedupRequest"])
                                              : nullptr);
    });
}

// Queues the help together with its price, with the request's id as key, and sends the batch. The
// username goes as Base64, which consists of plain ASCII characters whatever the name contains.
void ServerHVMREST::AssistAllianceSpeedupRequest(const SpeedupAssist& assist, SpeedupRequestAction OnSuccess,
                                                 DataAction OnFailure) {
    ServerRequests::AddToBatch(
        {.playerId = assist.playerId,
         .type = PlayerBlobType::AllianceRequest,
         .verb = ASSIST,
         .key = assist.requestId,
         .data = JsonValue::MakeMap({{"userID", assist.playerId},
                                     {"username", Util::Base64Encode(assist.username)},
                                     {"allianceId", assist.allianceId},
                                     {"spend", assist.spend}}),
         .OnEnd = [OnSuccess = std::move(OnSuccess), OnFailure = std::move(OnFailure)](int32_t status,
                                                                                       const JsonValue& data) {
             // Success is decided by the presence of the updated request, not by the status, which
             // serves for the log alone. One of the two callbacks is called, and both have to be
             // callable.
             if (data.Has("speedupRequest"))
                 return OnSuccess(AllianceSpeedupRequest::GetFromServer(data["speedupRequest"]));
             DBG::Log("[AssistAllianceSpeedupRequest] Server returned status code {0}. Invoking failure callback.",
                      DBG::WARN, DBG::Server, status);
             // The failure callback gets the answer's data, so it can still use whatever the
             // server sent with the refusal.
             OnFailure(data);
         }});
    FlushAllBatches();
}

// Names no single request: the action has neither key nor data, just the requester and the verb.
// OnEnd receives status and data unfiltered, so judging them is up to the caller.
void ServerHVMREST::ApplyAllianceRequestFulfillments(int32_t requesterId,
                                                     std::function<void(int32_t, const JsonValue&)> OnEnd) {
    ServerRequests::AddToBatch(
        {.playerId = requesterId, .type = PlayerBlobType::AllianceRequest, .verb = "apply", .OnEnd = std::move(OnEnd)});
    FlushAllBatches();
}

// Isn't flushed and has no callback. The message leaves with the next batch, and the caller
// doesn't learn the outcome.
void ServerHVMREST::SettleRefusedPayment(int32_t playerId, const std::string& id) {
    ServerRequests::AddToBatch(
        {.playerId = playerId, .type = PlayerBlobType::AllianceRequest, .verb = "settle", .key = id});
}

}  // namespace game
