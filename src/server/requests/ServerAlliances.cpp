#include <fmt/format.h>

#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerAlliances.h"
#include "server/transport/ServerUrl.h"

namespace game {

using ServerTransfer = ServerDataTransferHVMREST;

void ServerHVMREST::LeaveAlliance(int32_t allianceId, int32_t playerId, SuccessAction OnComplete) {
    FlushAllBatches();
    ServerRequests::Send(ServerTransfer::Post("LeaveAlliance", fmt::format("alliance/{}/leave", allianceId),
                                              JsonValue::MakeMap({{"target_id", playerId}})),
                         [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
                             // "Not in the alliance" counts as having left it.
                             const bool hasLeft = reply.Success && reply.StatusCode == ServerStatus::NOT_IN_ALLIANCE;
                             OnComplete(hasLeft || ServerRequests::CheckStatus(reply));
                         });
}

void ServerHVMREST::SetWorldWarCombatantPreference(int32_t allianceId, int32_t memberId, bool takesPart,
                                                   SuccessAction OnComplete) {
    FlushAllBatches();
    ServerRequests::Send(
        ServerTransfer::Post(
            "SetWorldWarCombatantPreference", fmt::format("alliance/{}/warPreference", allianceId),
            JsonValue::MakeMap({{"member_id", memberId}, {"war_preference", takesPart ? "True" : "False"}})),
        [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
            const bool isOutside = reply.Success && reply.StatusCode == ServerStatus::NOT_IN_ALLIANCE;
            if (isOutside) ServerLayer().ShowBanner("alliance_not_in_alliance");
            OnComplete(!isOutside && ServerRequests::CheckStatus(reply));
        });
}

void ServerHVMREST::TroopRequestFulfillmentSave2(const TroopDonation& donation, DataAction OnComplete) {
    const std::string record =
        Util::JsonSerialize(JsonValue::MakeMap({{"name64", Util::Base64Encode(donation.donorName)},
                                                {"donorId", donation.donorId},
                                                {"nation", donation.nation},
                                                {"level", donation.level},
                                                {"troopType", donation.troopType},
                                                {"numTroops", donation.numTroops},
                                                {"numDiff", donation.numDiff}}));
    auto request =
        ServerTransfer::Post("TroopRequestFulfillment", fmt::format("alliance/{}/troopRequest", donation.allianceId),
                             JsonValue::MakeMap({{"requesterId", donation.requesterId},
                                                 {"amount", donation.numTroops},
                                                 {"requestTime", donation.requestTime},
                                                 {"requestType", "TROOP_REQUEST"},
                                                 {"fulfillment", EscapeUrl(record)}}));
    request->Queue = ServerQueue::IMMEDIATE;
    ServerRequests::Ask(std::move(request), std::move(OnComplete));
}

}  // namespace game
