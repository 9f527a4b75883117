#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonValue.h"
#include "server/transport/ServerDataTransferHVMREST.h"
#include "server/transport/ServerTransportData.h"

namespace game {

// Building blocks for the operations of ServerHVMREST.
namespace ServerRequests {

const ServerSession& Session();
void SetSession(ServerSession session);
void HoldSaves();  // the login that follows takes along what the server hasn't acknowledged

// The callback always runs later, never inside this call, even after a failure.
void Send(ServerTransportDataPtr request, std::function<void(const ServerTransportData&)> OnEnd);
// Passes the reply's data, which is a map, or null unless the status is good.
void Ask(ServerTransportDataPtr request, std::function<void(const JsonValue&)> OnComplete);
void GiveData(const ServerTransportData& reply, const std::function<void(const JsonValue&)>& OnComplete);
// Completes with null in place of sending a request whose body couldn't be written (which has been logged): an empty
// body would overwrite the stored data.
void EndWithoutData(std::function<void(const JsonValue&)> OnComplete);
void AskWhether(ServerTransportDataPtr request, std::function<void(bool)> OnComplete);
// Pays back what was refused. The answer has the server's record of the price; servers of the version before keep none
// for most requests.
void GiveBackRefused(const JsonValue& answer, const std::string& request, const JsonValue& spend);

inline constexpr std::string_view BATCH = "Batch";  // the name of the requests that save

// True for a good reply. A status that the client can't go on with ends in the popup that restarts the game; one that
// only declines this request, or no answer, is left to the caller.
bool CheckStatus(const ServerTransportData& reply);
bool CheckStatus(int32_t status, const std::string& request, const std::string& error);

// One change of a player's data, or a question about it. It waits in the player's batch.
struct BlobAction {
    using End = std::function<void(int32_t status, const JsonValue& data)>;
    int32_t playerId = -1;  // whose data
    PlayerBlobType type = PlayerBlobType::Model;
    const char* verb = "update";  // null: nothing is sent, and OnEnd gets a failure
    std::string key;              // of an object
    JsonValue data = {};
    End OnEnd = {};
};
void AddToBatch(BlobAction action);
// Takes actions out of the player's batch that haven't left yet, the newest first. Their OnEnd isn't called.
std::vector<JsonValue> WithdrawFromBatch(int32_t playerId, PlayerBlobType type, std::string_view verb);
void ResetBatches();  // the player's own saves are kept for the next login
void DropOwnBatch();  // the player's changes that haven't left yet are never saved
void UpdateBatches();

void RunLater(std::function<void()> action);  // in the next frame

}  // namespace ServerRequests
}  // namespace game
