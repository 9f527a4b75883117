/*
 * Gathers changes to player data into one batch for each player and sends each batch as a single
 * request. AddToBatch turns an action into JSON at once and either appends it or lets it replace a
 * waiting version of the same record; FlushAllBatches sends what waits, and EndBatch hands each
 * result to its action's callback by position. All of this shares one state, which also holds
 * callbacks put off until UpdateBatches. Order within a batch matters, since later actions may
 * depend on earlier records.
 */
#include <fmt/format.h>

#include <algorithm>
#include <list>
#include <ranges>
#include <utility>

#include "app/saving/MarkedRecords.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/ApplicationHooks.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/log/UtilErrors.h"
#include "liveops/rails/RailsMgr.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/ServerSaves.h"

namespace game {
namespace {

using ServerRequests::BlobAction;

constexpr const char* INSERT = "insert";

struct WaitingAction {
    PlayerBlobType type;
    std::string key;
    bool isRecord = false, isNew = false, wantsAnswer = false;
    std::string text = {};  // JSON
    BlobAction::End end = {};
};

struct PlayerBatch {
    int32_t playerId = -1;
    std::vector<WaitingAction> actions;
};

struct BatchState {
    std::list<PlayerBatch> waiting;  // one for each player, the oldest first
    std::vector<std::function<void()>> later;
    bool flushedThisTick = false, isQueueingChanges = false;
};

BatchState& Batches() {
    // Created at first use and never deleted, so it stays usable even while static objects are
    // destroyed at exit.
    static auto* state = new BatchState;
    return *state;
}

// Reads the spending back from the request's own body; the index is the action's place in it.
JsonValue SpendOf(const ServerTransportData& batch, size_t action) {
    return Util::JsonDeserialize(batch.Body)["actions"][action]["data"]["spend"];
}

// Result i belongs to action i, so the list holds an entry for each action, even an empty one. If
// the whole request fails, each callback gets the request's status and null. If it succeeds, each
// gets its own: with OK, DECLINED, OK, only the second callback receives DECLINED and null data.
void EndBatch(const std::vector<BlobAction::End>& ends, const ServerTransportData& reply) {
    const bool isGood = ServerRequests::CheckStatus(reply);
    for (size_t i = 0; i < ends.size(); ++i) {
        const JsonValue& result = isGood ? reply.Data["results"][i] : JsonValue::Null();
        const int32_t status = isGood ? result["status_code"].ToInt(ServerStatus::SERVER_ERROR) : reply.StatusCode;
        if (isGood) ServerRequests::CheckStatus(status, reply.Name, result["error"].ToText());
        const bool isRefused = isGood && status == ServerStatus::DECLINED;
        // The index makes the identifier unique within the batch: for a reply with Id 7, the third
        // action gets "7/2". The spending is passed on only for an action that was refused.
        ServerRequests::GiveBackRefused(result["data"], fmt::format("{}/{}", reply.Id, i),
                                        isRefused ? SpendOf(reply, i) : JsonValue());
        if (ends[i]) ends[i](status, status == ServerStatus::OK ? result["data"] : JsonValue::Null());
    }
}

bool IsOwn(const PlayerBatch& batch) {
    return batch.playerId == ServerRequests::Session().playerId;
}

ServerTransportDataPtr MakeRequest(const PlayerBatch& batch) {
    // Others' data changes only in an attack on them.
    auto request = ServerDataTransferHVMREST::Post(
        std::string(ServerRequests::BATCH),
        fmt::format("{}/{}/batch", IsOwn(batch) ? "users" : "attacked", batch.playerId));
    request->BodyKind = ServerBody::JSON;
    request->Body = R"({"actions":[)";
    for (const WaitingAction& action : batch.actions) {
        // The actions are JSON already, so they are joined as text. Texts A and B give
        // {"actions":[A,B]}, with a comma before each but the first.
        if (&action != &batch.actions.front()) request->Body += ',';
        request->Body += action.text;
    }
    request->Body += "]}";
    request->Timeout = GlobalVars::LARGE_REQUEST_TIMEOUT_TIME;
    request->BecomeSave();
    return request;
}

void SendBatch(PlayerBatch batch) {
    // Settled before sending, because the session may belong to another player when the reply
    // arrives.
    const bool isOwn = IsOwn(batch);
    std::vector<BlobAction::End> ends;
    for (WaitingAction& action : batch.actions) ends.push_back(std::move(action.end));
    ServerSaves::Send(MakeRequest(batch), [isOwn, ends = std::move(ends)](const ServerTransportData& reply) {
        EndBatch(ends, reply);
        // The client's city no longer matches the saved one, so the game must restart.
        if (isOwn && reply.StatusCode == ServerStatus::DECLINED)
            Util::ShowNetworkErrorPopup(reply.Name, "declined", "error_connection_body", reply.StatusCode);
    });
}

// The callback waits for UpdateBatches, so the caller of AddToBatch isn't called back before that
// call has returned.
void EndUnsent(BlobAction::End end) {
    if (end) ServerRequests::RunLater([end = std::move(end)] { end(ServerStatus::NO_ANSWER, JsonValue::Null()); });
}

// True for an action that writes a whole record, which replaces an earlier version of it. All other actions may depend
// on the records before them.
bool IsRecord(const BlobAction& action) {
    constexpr PlayerBlobType RECORDS[] = {PlayerBlobType::Model,    PlayerBlobType::Achievement,
                                          PlayerBlobType::Campaign, PlayerBlobType::Leaderboard,
                                          PlayerBlobType::Quest,    PlayerBlobType::GenericObject};
    // The verb must not be null here; AddToBatch turns such actions away before it asks.
    const std::string_view verb = action.verb;
    return (verb == "update" || verb == INSERT) && std::ranges::count(RECORDS, action.type) > 0;
}

// Lets one answer serve two callers, the earlier one first. If either callback is empty, the other
// is returned as it is.
BlobAction::End Join(BlobAction::End first, BlobAction::End second) {
    if (!first || !second) return first ? std::move(first) : std::move(second);
    return [first = std::move(first), second = std::move(second)](int32_t status, const JsonValue& data) {
        first(status, data);
        second(status, data);
    };
}

// Finds the waiting version of the same record, which this one can replace. Null if an action that isn't a record was
// added in between, if a caller waits for the answer to that version, or if the data is another player's: in an attack,
// each change of the other city needs its own answer.
WaitingAction* FindLastVersion(const BlobAction& action) {
    const auto batch = std::ranges::find(Batches().waiting, action.playerId, &PlayerBatch::playerId);
    if (!IsRecord(action) || batch == Batches().waiting.end() || !IsOwn(*batch)) return nullptr;
    // Searches from the newest action back. With Quest "a" and then a Model waiting, a new Quest
    // "a" passes over the Model and takes the old one's place. Had an action that isn't a record
    // come after the old version, the search would stop there and the new one would be appended.
    for (WaitingAction& last : std::views::reverse(batch->actions)) {
        if (!last.isRecord) return nullptr;
        if (last.type == action.type && last.key == action.key) return last.wantsAnswer ? nullptr : &last;
    }
    return nullptr;
}

// A new batch goes to the end, which keeps the oldest first. The list leaves references to other
// batches valid when it grows.
PlayerBatch& BatchOf(int32_t playerId) {
    for (PlayerBatch& batch : Batches().waiting)
        if (batch.playerId == playerId) return batch;
    return Batches().waiting.emplace_back(PlayerBatch{.playerId = playerId});
}

// An attack's events are sent together with the saves that they report; otherwise a crash could leave a record of loot
// that was never moved.
void QueueChangesOfBattle() {
    // The flag keeps a flush that begins during QueueChanges from queueing the changes a second
    // time.
    if (!ServerLayer().IsBattleForReal() || std::exchange(Batches().isQueueingChanges, true)) return;
    Application().QueueChanges();
    Batches().isQueueingChanges = false;
}

}  // namespace

namespace ServerRequests {

void AddToBatch(BlobAction action) {
    // Changes made after an error can't be trusted.
    if (!action.verb || GlobalVars::inPersistenceError) return EndUnsent(std::move(action.OnEnd));
    // Records that are only marked so far must enter the batch ahead of an action that may depend
    // on them. Records themselves skip this step.
    if (!IsRecord(action)) MarkedRecords::Write();
    WaitingAction* last = FindLastVersion(action);
    // The server hasn't seen a record whose insert still waits. An update that replaces this
    // insert must therefore become an insert itself, or it would refer to something that doesn't
    // exist there.
    if (last && last->isNew) action.verb = INSERT;
    // Filled before the key and data are moved into the JSON below, and after the verb is final,
    // since isNew depends on it.
    WaitingAction waiting{.type = action.type,
                          .key = action.key,
                          .isRecord = IsRecord(action),
                          .isNew = action.verb == std::string_view(INSERT),
                          .wantsAnswer = action.data.Has("answer")};
    JsonValue record = JsonValue::MakeMap(
        {{"type", ServerDataTransferHVMREST::BlobTypeToServerString(action.type)}, {"action", action.verb}});
    if (!action.key.empty()) record.Set("key", std::move(action.key));
    if (!action.data.IsNull()) record.Set("data", std::move(action.data));
    waiting.text = Util::JsonSerialize(record);
    // Nothing in the batch has changed up to here, so if this fails, an earlier version of the
    // record still waits with its callback intact.
    if (waiting.text.empty()) {
        DBG::Log("The blob action {0} can't be serialized and isn't sent", DBG::SEVERE, DBG::Server, action.verb);
        return EndUnsent(std::move(action.OnEnd));
    }
    // The callback of the replaced version is taken over before that version is overwritten, so
    // both callers hear about the one write.
    waiting.end = last ? Join(std::move(last->end), std::move(action.OnEnd)) : std::move(action.OnEnd);
    if (last)
        *last = std::move(waiting);
    else
        BatchOf(action.playerId).actions.push_back(std::move(waiting));
}

// Takes the matching actions out of the player's batch and returns them as JSON, newest first.
// Their callbacks are discarded without a call.
std::vector<JsonValue> WithdrawFromBatch(int32_t playerId, PlayerBlobType type, std::string_view verb) {
    std::vector<JsonValue> withdrawn;
    const auto batch = std::ranges::find(Batches().waiting, playerId, &PlayerBatch::playerId);
    if (batch == Batches().waiting.end()) return withdrawn;
    std::erase_if(batch->actions, [&](const WaitingAction& action) {
        if (action.type != type) return false;
        JsonValue record = Util::JsonDeserialize(action.text);
        if (record["action"].ToText() != verb) return false;
        withdrawn.push_back(std::move(record));
        return true;
    });
    // An empty batch would otherwise be sent as a request without actions.
    if (batch->actions.empty()) Batches().waiting.erase(batch);
    std::ranges::reverse(withdrawn);
    return withdrawn;
}

void RunLater(std::function<void()> action) {
    Batches().later.push_back(std::move(action));
}

void UpdateBatches() {
    // The list is emptied before its callbacks run. One that calls RunLater again adds to the new
    // list and waits for the next update, instead of changing the vector being walked.
    for (const auto& action : std::exchange(Batches().later, {})) action();
}

void DropOwnBatch() {
    MarkedRecords::Write();  // so that marked records are dropped too
    Batches().waiting.remove_if(IsOwn);
}

void ResetBatches() {
    // Must come before the loop, which would otherwise keep the player's own changes although
    // saves are on hold.
    if (RailsMgr::IsHoldingSaves()) DropOwnBatch();
    // What still waits is handed over as complete requests, without its callbacks. If no server
    // address is set, it is dropped.
    for (const PlayerBatch& batch : std::exchange(Batches().waiting, {}))
        if (!ServerHVMREST::GetBaseURL().empty()) ServerSaves::Keep(*MakeRequest(batch));
    Batches().later.clear();
}

}  // namespace ServerRequests

// Sends all batches whatever type is asked for. The first two steps add to the waiting actions, so
// they come before the test for a pause; what they add then waits with the rest.
void ServerHVMREST::FlushAllBatches(BatchType) {
    QueueChangesOfBattle();
    MarkedRecords::Write();
    // Waiting actions are kept until saving resumes.
    if (GlobalVars::inPersistenceError || RailsMgr::IsHoldingSaves()) return;
    // The list is emptied first, so an action added during sending starts a new batch.
    for (PlayerBatch& batch : std::exchange(Batches().waiting, {})) SendBatch(std::move(batch));
    // Set even if nothing was waiting, but not if saving is paused.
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
    if (std::ranges::none_of(state.waiting, IsOwn)) return;
    // EndUnsent only puts the callbacks off, so none of them can change the list while it is being
    // filtered.
    state.waiting.remove_if([](PlayerBatch& batch) {
        if (IsOwn(batch)) return false;
        for (WaitingAction& action : batch.actions) EndUnsent(std::move(action.end));
        return true;
    });
}

}  // namespace game
