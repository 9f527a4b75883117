/*
 * Fetches the prices of coalitions and a player's coalitions, and sends changes to them. A change
 * travels in the player's batch, and the end of that action starts GetCoalitionData, so the
 * caller's callback is handed on to the second request.
 */
#include "server/requests/ServerCoalitions.h"

#include <string>
#include <utility>

#include "core/io/UtilJson.h"
#include "server/ServerRequests.h"

namespace game {

void ServerHVMREST::GetRecipeInputs(DataAction OnComplete) {
    ServerRequests::Ask(ServerDataTransferHVMREST::Get("GetRecipeInputs", "coalition_costs"), std::move(OnComplete));
}

void ServerHVMREST::SendCoalitionChange(int32_t playerId, const JsonValue& change, DataAction OnComplete) {
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::ServerDataModel,
                                .data = JsonValue::MakeMap({{"coalitions", change}, {"subType", "coalitions"}}),
                                .OnEnd = [playerId, OnComplete = std::move(OnComplete)](int32_t, const JsonValue&) {
                                    GetCoalitionData(playerId, OnComplete);
                                }});
    // Otherwise the change would wait in the batch, and the reload that calls OnComplete would
    // wait with it.
    FlushAllBatches();
}

void ServerHVMREST::GetCoalitionData(int32_t playerId, DataAction OnComplete) {
    FlushAllBatches();
    ServerRequests::Ask(ServerDataTransferHVMREST::Get("GetCoalitionData", "coalitions/" + std::to_string(playerId)),
                        [OnComplete = std::move(OnComplete)](const JsonValue& reply) {
                            // The list is JSON text inside the reply; if it is missing, the
                            // callback gets a JSON null.
                            const std::string* data = reply["data"].AsText();
                            OnComplete(data ? Util::JsonDeserialize(*data) : JsonValue::Null());
                        });
}

}  // namespace game
