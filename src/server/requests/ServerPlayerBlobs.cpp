/*
 * Queues the player's saves and related records as entries in the shared batch. Home blobs come
 * from the server layer's hooks, are serialized to text and go out with the player's boosts;
 * WritePlayerBlob builds these entries, and others add theirs directly. Nothing here sends the
 * batch except UpdatePlayerStatusQuery, on request and before its own entry, so callers flush when
 * they need an answer soon.
 */
#include <utility>
#include <vector>

#include "core/io/UtilJson.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerItems.h"
#include "server/requests/ServerPlayerBlobs.h"

namespace game {

using ServerRequests::AddToBatch;
using ServerRequests::BlobAction;

namespace {

// An empty action must give an empty End, because WriteHomeBlobs tests for that. The status is
// dropped: the action runs when the entry ends, whether or not it succeeded.
BlobAction::End OnBlobEnd(ServerHVMREST::Action OnComplete) {
    if (!OnComplete) return {};
    return [OnComplete = std::move(OnComplete)](int32_t, const JsonValue&) { OnComplete(); };
}

void WritePlayerBlob(int32_t playerId, PlayerBlobType type, const char* verb, const JsonValue& save,
                     BlobAction::End OnEnd) {
    // A null save becomes empty text, and the entry then goes without a verb. It is still added,
    // so its OnEnd isn't lost.
    const std::string text = save.IsNull() ? std::string() : Util::JsonSerialize(save);
    AddToBatch({.playerId = playerId,
                .type = type,
                .verb = text.empty() ? nullptr : verb,
                .data = JsonValue::MakeMap({{"blobData", text}, {"boostData", ServerLayer().GetPlayerBoosts()}}),
                .OnEnd = std::move(OnEnd)});
}

// The completion goes with the last one: a batch ends as a whole.
void WriteHomeBlobs(int32_t playerId, const char* verb, ServerHVMREST::Action OnComplete) {
    // The blobs are gathered before any is queued, since the last one, which carries the
    // completion, is known only after the null ones have been left out.
    std::vector<std::pair<PlayerBlobType, JsonValue>> blobs;
    for (const PlayerBlobType type : {PlayerBlobType::Model, PlayerBlobType::Achievement, PlayerBlobType::Campaign,
                                      PlayerBlobType::Leaderboard, PlayerBlobType::Quest}) {
        JsonValue save = ServerLayer().GetHomeBlob(type);
        if (!save.IsNull()) blobs.emplace_back(type, std::move(save));
    }
    BlobAction::End end = OnBlobEnd(std::move(OnComplete));
    for (const auto& [type, save] : blobs) {
        // Comparing addresses works because the loop binds references into the vector; with copies
        // no entry would count as last. Of three blobs, the first two get an empty End and the
        // third gets the completion. std::exchange leaves `end` surely empty, which a plain move
        // wouldn't promise, and the test after the loop relies on it.
        const bool isLast = &save == &blobs.back().second;
        WritePlayerBlob(playerId, type, verb, save, isLast ? std::exchange(end, {}) : BlobAction::End());
    }
    // Reached with a completion only if there was no blob to save. An entry without a verb then
    // carries it, so the caller still gets its call.
    if (end) AddToBatch({.verb = nullptr, .OnEnd = std::move(end)});
}

}  // namespace

void ServerHVMREST::InsertPlayerBlobs(int32_t playerId, Action OnComplete) {
    WriteHomeBlobs(playerId, "insert", std::move(OnComplete));
}

void ServerHVMREST::UpdatePlayerBlobs(int32_t playerId, Action OnComplete) {
    WriteHomeBlobs(playerId, "update", std::move(OnComplete));
}

void ServerHVMREST::UpdatePlayerBlob(int32_t playerId, PlayerBlobType type, const JsonValue& save, Action OnComplete) {
    WritePlayerBlob(playerId, type, "update", save, OnBlobEnd(std::move(OnComplete)));
}

// If there is no campaign blob, the null save takes the path without a verb in WritePlayerBlob,
// and OnComplete still goes along.
void ServerHVMREST::UpdatePlayerCampaignBlob(int32_t playerId, Action OnComplete) {
    UpdatePlayerBlob(playerId, PlayerBlobType::Campaign, ServerLayer().GetHomeBlob(PlayerBlobType::Campaign),
                     std::move(OnComplete));
}

void ServerHVMREST::InsertPlayerStatusModel(int32_t playerId, const JsonValue& record) {
    WritePlayerBlob(playerId, PlayerBlobType::PlayerStatusModel, "insert", record, {});
}

void ServerHVMREST::UpdatePlayerStatusQuery(int32_t playerId, const JsonValue& record, bool flushBatch,
                                            Action OnRefused) {
    // Sends what was queued before, not this record, which is added afterwards and stays pending.
    if (flushBatch) FlushAllBatches();
    WritePlayerBlob(playerId, PlayerBlobType::PlayerStatusModel, "update", record,
                    [OnRefused = std::move(OnRefused)](int32_t status, const JsonValue&) {
                        // Only DECLINED counts as a refusal; other failures pass without a call.
                        if (OnRefused && status == ServerStatus::DECLINED) OnRefused();
                    });
}

// Two ids are in play: the entry belongs to the session's player, who is also the "requester",
// while playerId, the one looked up, goes in the key.
void ServerHVMREST::GetPlayerStatusData(int32_t playerId, DataAction OnComplete) {
    AddToBatch({.playerId = ServerRequests::Session().playerId,
                .type = PlayerBlobType::PlayerStatusModel,
                .verb = "get",
                .key = std::to_string(playerId),
                .data = JsonValue::MakeMap({{"requester", ServerRequests::Session().playerId}}),
                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue& data) {
                    // The record arrives as JSON text and is parsed here; without text the caller
                    // gets null.
                    const std::string* text = data.AsText();
                    OnComplete(text ? Util::JsonDeserialize(*text) : JsonValue::Null());
                }});
}

// The resource's name is itself the key: "stone" with 50 gives {"stone": 50}.
void ServerHVMREST::ConvertedCrownsToResources(int32_t playerId, const std::string& resource, int32_t amount) {
    AddToBatch({.playerId = playerId,
                .type = PlayerBlobType::ConvertedCrowns,
                .data = JsonValue::MakeMap({{resource, amount}})});
}

void ServerHVMREST::ConvertedCrownsToWallet(int32_t playerId, const std::string& item, int32_t amount,
                                            Action OnComplete) {
    AddToBatch({.playerId = playerId,
                .type = PlayerBlobType::WalletCrowns,
                .data = JsonValue::MakeMap({{item, amount}}),
                .OnEnd = OnBlobEnd(std::move(OnComplete))});
}

// Uses the same form as the museum's batch entries: a named section plus "subType".
void ServerHVMREST::UpdateStrongholdObject(int32_t playerId, int32_t level, int32_t worldWarLayout) {
    JsonValue stronghold =
        JsonValue::MakeMap({{"action", "update"}, {"level", level}, {"worldWarLayout", worldWarLayout}});
    // The active troop spells are requested only when the entry ends, so the request follows the
    // update. This happens whatever the status was.
    AddToBatch({.playerId = playerId,
                .type = PlayerBlobType::ServerDataModel,
                .data = JsonValue::MakeMap({{"stronghold", std::move(stronghold)}, {"subType", "stronghold"}}),
                .OnEnd = [playerId](int32_t, const JsonValue&) { GetActiveTroopSpellsInStronghold(playerId); }});
}

}  // namespace game
