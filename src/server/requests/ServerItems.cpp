/*
 * Sends the player's item and reward requests. Changes that spend or claim mail items travel as
 * actions in the player's batch, while lookups and the retraining go out as requests of their own.
 * The answers to speed-ups and manuals are read through ArchiveMessage, reported to the caller and
 * followed by a reload of the mail inventory. GlobalVars::requestingInventoryUpdate and
 * s_isListOutdated are shared by these callbacks, so that changes during a running reload lead to
 * one more reload instead of several at once.
 */
#include <algorithm>
#include <utility>

#include "config/settings/GlobalVars.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerItems.h"

namespace game {

using ServerRequests::Ask;
using ServerRequests::AskWhether;
using ServerTransfer = ServerDataTransferHVMREST;

namespace {

// The session's player id as text, for paths and for bodies that carry it as a string. It is read
// at the moment of the call, so a request built after a new login uses the new id.
std::string SessionPlayer() {
    return std::to_string(ServerRequests::Session().playerId);
}

// Returns the entry of one target under "archiveMessages"; null when there is none.
const JsonValue& ArchiveMessage(const JsonValue& data, const std::string& targetType, const std::string& targetId) {
    // Type "building" and id "7" are looked up as "building!7", although SpendConsumables sends
    // the two as separate fields. The result refers into data, so it must not be kept longer than
    // data.
    return data["archiveMessages"][targetType + '!' + targetId];
}

// Shared by speed-ups and manuals, which differ in the action's name. It only queues the action; a
// caller who can't wait has to flush the batches afterwards.
void SpendConsumables(int32_t playerId, const char* action, const std::string& targetType, const std::string& targetId,
                      const JsonValue& consumables, ServerRequests::BlobAction::End OnEnd, int64_t videoPeriodEnd = 0) {
    JsonValue data = JsonValue::MakeMap(
        {{"action", action}, {"targetType", targetType}, {"targetId", targetId}, {"consumables", consumables}});
    // The field is left out, not sent as 0, when no period was given.
    if (videoPeriodEnd > 0) data.Set("periodEnd", videoPeriodEnd);
    ServerRequests::AddToBatch(
        {.playerId = playerId, .type = PlayerBlobType::Consumable, .data = std::move(data), .OnEnd = std::move(OnEnd)});
}

bool s_isListOutdated = false;  // the one that was asked for: the inventory has changed since

// While a request is under way this only marks its answer as outdated. Three changes during one
// request set the same flag three times, and the answer then leads to a single new request.
void RefreshInventory(int32_t playerId) {
    if (GlobalVars::requestingInventoryUpdate)
        s_isListOutdated = true;
    else
        ServerHVMREST::GetPlayerMailInventory(playerId);
}

}  // namespace

void ServerHVMREST::GetPlayerMailInventory(int32_t playerId) {
    // Set before the request leaves, so that a RefreshInventory from here on marks this request
    // instead of starting a second one. The outdated flag starts afresh, because this request is
    // newer than the changes that set it.
    GlobalVars::requestingInventoryUpdate = true;
    s_isListOutdated = false;
    auto request = ServerTransfer::Get("GetPlayerMailInventory", "users/" + std::to_string(playerId) + "/mail");
    request->Queue = ServerQueue::SYNC;  // or a sync that left earlier could answer later, with what was there before
    Ask(std::move(request), [playerId](const JsonValue& data) {
        // The list may lack the latest change, so it is dropped and asked for again.
        // requestingInventoryUpdate stays true across this restart.
        if (s_isListOutdated) return GetPlayerMailInventory(playerId);
        const JsonValue& mail = data["mailbox"]["mail"];
        // An answer without a list leaves the shown inventory as it was. The request still counts
        // as finished, otherwise later refreshes would do nothing but set the flag.
        if (mail.IsList()) ServerLayer().UpdatePlayerMailInventory(mail);
        GlobalVars::requestingInventoryUpdate = false;
    });
}

// Queues the claim, which leaves with the player's next batch. Neither the status nor the data of
// the answer is looked at, so OnComplete says that the claim was answered, not that it was
// granted; the reloaded inventory shows the result.
void ServerHVMREST::MailClaim(int32_t playerId, const std::string& item, int32_t count, Action OnComplete) {
    ServerRequests::AddToBatch({.playerId = playerId,
                                .type = PlayerBlobType::MailClaim,
                                .data = JsonValue::MakeMap({{"item", item}, {"count", count}}),
                                .OnEnd = [playerId, OnComplete = std::move(OnComplete)](int32_t, const JsonValue&) {
                                    if (OnComplete) OnComplete();
                                    RefreshInventory(playerId);
                                }});
}

// Counts as in flight from the call until its answer. The callback captures by value, because the
// parameters are references and it runs after this method has returned.
void ServerHVMREST::ApplySpeedUp(int32_t playerId, const std::string& targetType, const std::string& targetId,
                                 const JsonValue& consumables, std::function<void(double startTime)> OnComplete,
                                 int64_t videoPeriodEnd) {
    ++GlobalVars::SpeedUpInFlight;
    const auto end = [=](int32_t, const JsonValue& data) {
        // Stays at 0 if the counter was set back in the meantime: max(0, 0 - 1) is 0.
        GlobalVars::SpeedUpInFlight = std::max(0, GlobalVars::SpeedUpInFlight - 1);
        // An empty optional means that the answer has no usable entry for this target. The test
        // below is for presence, so a start time of 0 would still be a success.
        const auto startTime = ArchiveMessage(data, targetType, targetId).To<double>();
        if (startTime) {
            ServerLayer().OnSpeedUpUsed(consumables);
        } else {
            DBG::Log("[ERROR] Failed to successfully apply speed up to target: type={0} id={1}", DBG::ERROR,
                     DBG::Server, targetType, targetId);
        }
        OnComplete(startTime.value_or(-1));
        RefreshInventory(playerId);  // what arrived meanwhile was passed over
    };
    SpendConsumables(playerId, "speed_up", targetType, targetId, consumables, end, videoPeriodEnd);
    FlushAllBatches();  // the player waits for the answer
}

// Works like ApplySpeedUp, but doesn't flush, so the manuals wait for the next batch to leave.
// After the answer either OnComplete or OnFailure is called; OnFailure may be empty, OnComplete
// may not.
void ServerHVMREST::ApplyUpgradeManual(int32_t playerId, const std::string& targetType, const std::string& targetId,
                                       const JsonValue& consumables, std::function<void(int32_t newLevel)> OnComplete,
                                       Action OnFailure) {
    ++GlobalVars::ManualsInFlight;
    SpendConsumables(playerId, "manual", targetType, targetId, consumables, [=](int32_t, const JsonValue& data) {
        GlobalVars::ManualsInFlight = std::max(0, GlobalVars::ManualsInFlight - 1);
        if (const auto newLevel = ArchiveMessage(data, targetType, targetId).To<int32_t>()) {
            OnComplete(*newLevel);
        } else {
            DBG::Log("[ERROR] Failed to successfully apply manuals to target: type={0} id={1}", DBG::ERROR, DBG::Server,
                     targetType, targetId);
            if (OnFailure) OnFailure();
        }
        // Reloaded after a refusal too, so that the list shows what the server still holds.
        RefreshInventory(playerId);
    });
}

void ServerHVMREST::GetLootTable(const std::string& lootTable, DataAction OnComplete) {
    Ask(ServerTransfer::Post("GetLootTable", "lootTable",
                             JsonValue::MakeMap({{"userId", SessionPlayer()}, {"lootTable", lootTable}})),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            // The banner doesn't replace the callback: OnComplete gets the null as well and has to
            // cope with it.
            if (data.IsNull()) ServerLayer().ShowBanner("error_loot_table");
            OnComplete(data);
        });
}

void ServerHVMREST::GetWorldWarBoxes(const std::vector<std::string>& boxes, DataAction OnComplete) {
    JsonValue list = JsonValue::MakeList();
    // Keeps the order and any duplicates of the given boxes.
    for (const std::string& box : boxes) list.Append(box);
    Ask(ServerTransfer::Post("mysteryBox", "mysteryBox", JsonValue::MakeMap({{"boxes", std::move(list)}})),
        std::move(OnComplete));
}

void ServerHVMREST::GetAgeUpRewards(int32_t age, DataAction OnComplete) {
    // Uses Send instead of Ask, because the log entry needs the status code of the reply.
    ServerRequests::Send(
        ServerTransfer::Post("GetAgeUpRewards", "emissary/" + SessionPlayer() + '/' + std::to_string(age)),
        [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
            // A good reply whose data isn't a map is logged too. Logging doesn't end the handling,
            // GiveData gets the reply in both cases.
            if (!reply.IsGood() || !reply.Data.IsMap()) {
                DBG::Log("Failed to get emissary supply drop. Status:{0}", DBG::ERROR, DBG::Server, reply.StatusCode);
            }
            ServerRequests::GiveData(reply, OnComplete);
        });
}

void ServerHVMREST::GetUnclaimedAgeUpRewards(DataAction OnComplete) {
    Ask(ServerTransfer::Post("GetUnclaimedAgeUpRewards", "emissary/" + SessionPlayer()), std::move(OnComplete));
}

// The player is named twice, as text in the path and as a number in the body.
void ServerHVMREST::GetSupplyDrops(const std::string& eventHash, DataAction OnComplete) {
    Ask(ServerTransfer::Post(
            "GetSupplyDrops", "supplydrop/" + SessionPlayer(),
            JsonValue::MakeMap({{"userId", ServerRequests::Session().playerId}, {"supplyDropHash", eventHash}})),
        std::move(OnComplete));
}

void ServerHVMREST::RetrainWithVIPBonus(SuccessAction OnComplete) {
    auto request = ServerTransfer::ChangeNow("RetrainWithVIPBonus", "vipretrain/" + SessionPlayer());
    request->Queue = ServerQueue::IMMEDIATE;
    AskWhether(std::move(request), [OnComplete = std::move(OnComplete)](bool isGood) {
        // The troops are retrained locally after the server's consent, and before OnComplete, so
        // the callback can rely on it.
        if (isGood) ServerLayer().InstantRetrainAll();
        OnComplete(isGood);
    });
}

void ServerHVMREST::GetActiveTroopSpellsInStronghold(int32_t playerId, SuccessAction OnComplete) {
    // Queued changes leave before the question, so that the answer can take them into account.
    FlushAllBatches();
    Ask(ServerTransfer::Get("GetActiveTroopSpellsInStronghold", "stronghold/" + std::to_string(playerId)),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            // Without a map the spells loaded earlier stay, and OnComplete, if there is one, gets
            // false.
            if (data.IsMap()) ServerLayer().LoadStrongholdTroopSpells(data);
            if (OnComplete) OnComplete(data.IsMap());
        });
}

}  // namespace game
