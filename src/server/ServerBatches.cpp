#include <fmt/format.h>

#include <algorithm>
#include <list>
#include <utility>

#include "config/GlobalVars.h"
#include "core/DBG.h"
#include "core/UtilErrors.h"
#include "core/UtilJson.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"

namespace game {
namespace {

using ServerRequests::BlobAction;

struct PlayerBatch {
    int32_t playerId = -1;
    std::string actions;  // JSON, with a comma before each
    std::vector<BlobAction::End> ends;
};

struct BatchState {
    std::list<PlayerBatch> waiting;        // one for each player, the oldest first
    std::vector<BlobAction::End> refused;  // never sent; they learn it in the next frame
    bool flushedThisTick = false;
};

BatchState& Batches() {
    static auto* state = new BatchState;
    return *state;
}

void EndBatch(const std::vector<BlobAction::End>& ends, const ServerTransportData& reply) {
    const bool isGood = ServerRequests::CheckStatus(reply);
    for (size_t i = 0; i < ends.size(); ++i) {
        const JsonValue& result = isGood ? reply.Data["results"][i] : JsonValue::Null();
        const int32_t status = isGood ? result["status_code"].ToInt(ServerStatus::SERVER_ERROR) : reply.StatusCode;
        if (isGood) ServerRequests::CheckStatus(status, reply.Name, result["error"].ToText());
        if (ends[i]) ends[i](status, status == ServerStatus::OK ? result["data"] : JsonValue::Null());
    }
}

void SendBatch(PlayerBatch batch) {
    auto request = ServerDataTransferHVMREST::Post("Batch", fmt::format("users/{}/batch", batch.playerId));
    request->BodyKind = ServerBody::JSON;
    request->Body = R"({"actions":[)";
    request->Body += std::string_view(batch.actions).substr(1);
    request->Body += "]}";
    request->Timeout = GlobalVars::LARGE_REQUEST_TIMEOUT_TIME;
    request->Retries = ServerTransportData::ENDLESS;
    request->RampsRetryDelay = true;
    request->IsSave = true;
    ServerRequests::Send(std::move(request),
                         [ends = std::move(batch.ends)](const ServerTransportData& reply) { EndBatch(ends, reply); });
}

PlayerBatch& BatchOf(int32_t playerId) {
    for (PlayerBatch& batch : Batches().waiting)
        if (batch.playerId == playerId) return batch;
    return Batches().waiting.emplace_back(PlayerBatch{.playerId = playerId});
}

}  // namespace

namespace ServerRequests {

void AddToBatch(BlobAction action) {
    if (!action.verb) {
        Batches().refused.push_back(std::move(action.OnEnd));
        return;
    }
    JsonValue record = JsonValue::MakeMap(
        {{"type", ServerDataTransferHVMREST::BlobTypeToServerString(action.type)}, {"action", action.verb}});
    if (!action.key.empty()) record.Set("key", std::move(action.key));
    if (!action.data.IsNull()) record.Set("data", std::move(action.data));
    const std::string text = Util::JsonSerialize(record);
    if (text.empty()) {
        DBG::Log("The {0} of a blob that can't be written is not sent", DBG::SEVERE, DBG::Server, action.verb);
        Batches().refused.push_back(std::move(action.OnEnd));
        return;
    }
    PlayerBatch& batch = BatchOf(action.playerId);
    batch.actions += ',';
    batch.actions += text;
    batch.ends.push_back(std::move(action.OnEnd));
}

void UpdateBatches() {
    for (const BlobAction::End& end : std::exchange(Batches().refused, {}))
        if (end) end(ServerStatus::NO_ANSWER, JsonValue::Null());
}

void ResetBatches() {
    Batches().waiting.clear();
    Batches().refused.clear();
}

}  // namespace ServerRequests

void ServerHVMREST::FlushAllBatches(BatchType) {
    // What waits is kept: saving may go on later.
    if (GlobalVars::inPersistenceError) return;
    for (PlayerBatch& batch : std::exchange(Batches().waiting, {})) SendBatch(std::move(batch));
    Batches().flushedThisTick = true;
}

bool ServerHVMREST::HaveBatchesBeenFlushedThisTick() {
    return Batches().flushedThisTick;
}

void ServerHVMREST::ResetBatchesFlushedThisTick() {
    Batches().flushedThisTick = false;
}

void ServerHVMREST::CleanNonPlayerBatches() {
    BatchState& state = Batches();
    const int32_t own = ServerRequests::Session().playerId;
    if (std::none_of(state.waiting.begin(), state.waiting.end(),
                     [own](const PlayerBatch& batch) { return batch.playerId == own; })) {
        return;
    }
    state.waiting.remove_if([&state, own](PlayerBatch& batch) {
        if (batch.playerId == own) return false;
        for (BlobAction::End& end : batch.ends) state.refused.push_back(std::move(end));
        return true;
    });
}

}  // namespace game
