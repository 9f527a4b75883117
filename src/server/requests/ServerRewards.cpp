/*
 * Claims rewards and buys those that cost crowns. Free actions go through ChangeAfterSaves, which
 * flushes the batch and then makes a plain request. Purchases go through SendWithPlayerRecord,
 * which puts the player's record, boosts and price into the request itself and sends it as a save,
 * so that payment and purchase can't be parted. If a purchase is declined, the price is given back
 * before the caller hears of it.
 */
#include "server/requests/ServerRewards.h"

#include "core/io/UtilJson.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/ServerSaves.h"

namespace game {
namespace {

// For player 42, "users" and "mail/delete" give "users/42/mail/delete".
std::string OwnRewardPath(const std::string& topic, const std::string& verb) {
    return topic + '/' + std::to_string(ServerRequests::Session().playerId) + '/' + verb;
}

// The pending batch is sent first: the server decides by the player's last save.
void ChangeAfterSaves(const char* name, std::string path, const JsonValue& body, ServerHVMREST::DataAction OnComplete) {
    ServerHVMREST::FlushAllBatches();
    ServerRequests::Ask(ServerDataTransferHVMREST::Change(name, std::move(path), body), std::move(OnComplete));
}

void SendWithPlayerRecord(const char* name, std::string path, JsonValue body, const JsonValue& spend,
                          ServerHVMREST::PaidAction OnComplete) {
    const std::string model = Util::JsonSerialize(ServerLayer().GetHomeBlob(PlayerBlobType::Model));
    // Without a record there is nothing to save the payment in, so no request is made. The caller
    // is told of a refusal through RunLater instead of from within this call.
    if (model.empty()) return ServerRequests::RunLater([OnComplete] { OnComplete(JsonValue::Null(), true); });
    // Older saves have to leave before this request, which carries a newer record that they would
    // otherwise overwrite.
    ServerHVMREST::FlushAllBatches();
    body.Set("blobData", model);
    body.Set("boostData", ServerLayer().GetPlayerBoosts());
    if (!spend.IsNull()) body.Set("spend", spend);
    auto request = ServerDataTransferHVMREST::Post(name, std::move(path));
    request->BodyKind = ServerBody::JSON;
    request->Body = Util::JsonSerialize(body);
    // The body holds the player's record, so the request is marked as a save and handed to
    // ServerSaves, not to Ask like the free ones.
    request->BecomeSave();
    ServerSaves::Send(
        std::move(request), [spend, OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
            // A refusal shows in the status or, under any other status, in a "refusedPayment"
            // within the reply.
            const bool isDeclined = reply.StatusCode == ServerStatus::DECLINED || reply.Data.Has("refusedPayment");
            if (isDeclined) ServerRequests::GiveBackRefused(reply.Data, reply.Id, spend);
            // The lambda refers to locals of this callback, so GiveData has to run it before
            // returning. Data of a declined purchase is replaced by null, so the caller can't take
            // it for a result.
            ServerRequests::GiveData(
                reply, [&](const JsonValue& data) { OnComplete(isDeclined ? JsonValue::Null() : data, isDeclined); });
        });
}

}  // namespace

// The reply is ignored, so a failed deletion goes unnoticed by the caller.
void ServerHVMREST::DeleteMail(const std::string& id) {
    ChangeAfterSaves("DeleteMail", OwnRewardPath("users", "mail/delete"), JsonValue::MakeMap({{"id", id}}),
                     [](const JsonValue&) {});
}

void ServerHVMREST::ClaimInventoryBox(const std::string& item, DataAction OnComplete) {
    ChangeAfterSaves("ClaimInventoryBox", OwnRewardPath("boxes", "inventory"), JsonValue::MakeMap({{"item", item}}),
                     std::move(OnComplete));
}

void ServerHVMREST::ClaimDrop(const std::string& id, DataAction OnComplete) {
    ChangeAfterSaves("ClaimDrop", OwnRewardPath("boxes", "drop"), JsonValue::MakeMap({{"id", id}}),
                     std::move(OnComplete));
}

// Presents are named by number, here and in BuyPresent, unlike the text ids of drops.
void ServerHVMREST::ClaimPresent(int32_t uniqueId, DataAction OnComplete) {
    ChangeAfterSaves("ClaimPresent", OwnRewardPath("boxes", "present"), JsonValue::MakeMap({{"uniqueId", uniqueId}}),
                     std::move(OnComplete));
}

void ServerHVMREST::ClaimWonderChest(const std::string& wonder, DataAction OnComplete) {
    ChangeAfterSaves("ClaimWonderChest", OwnRewardPath("boxes", "wonder"), JsonValue::MakeMap({{"wonder", wonder}}),
                     std::move(OnComplete));
}

// The body starts empty; the record, boosts and price are added on the way.
void ServerHVMREST::BuyMuseumChest(const JsonValue& spend, PaidAction OnComplete) {
    SendWithPlayerRecord("BuyMuseumChest", OwnRewardPath("boxes", "museum"), JsonValue::MakeMap(), spend,
                         std::move(OnComplete));
}

void ServerHVMREST::BuyPresent(int32_t uniqueId, const JsonValue& spend, PaidAction OnComplete) {
    SendWithPlayerRecord("BuyPresent", OwnRewardPath("boxes", "buy_present"),
                         JsonValue::MakeMap({{"uniqueId", uniqueId}}), spend, std::move(OnComplete));
}

// This path ends with the player's id, as in "vipstore/42". OwnRewardPath would add a slash and a
// verb.
void ServerHVMREST::ConfirmVipStorePurchase(const std::string& offer, const JsonValue& spend, PaidAction OnComplete) {
    SendWithPlayerRecord("ConfirmVipStorePurchase", "vipstore/" + std::to_string(ServerRequests::Session().playerId),
                         JsonValue::MakeMap({{"offer", offer}}), spend, std::move(OnComplete));
}

// Makes a Post without a body, so it can't use ChangeAfterSaves and flushes the batch itself.
void ServerHVMREST::ListExpeditions(DataAction OnComplete) {
    FlushAllBatches();
    ServerRequests::Ask(ServerDataTransferHVMREST::Post("Expedition", OwnRewardPath("expeditions", "list")),
                        std::move(OnComplete));
}

// The verb picks both path and request name: "claim" gives "expeditions/42/claim" as
// "ClaimExpedition", and other verbs share the name "Expedition".
void ServerHVMREST::AskPort(const std::string& verb, const JsonValue& request, DataAction OnComplete) {
    ChangeAfterSaves(verb == "claim" ? "ClaimExpedition" : "Expedition", OwnRewardPath("expeditions", verb), request,
                     std::move(OnComplete));
}

// The request becomes the body to which "blobData", "boostData" and "spend" are added, so it
// shouldn't use these keys itself.
void ServerHVMREST::PayPort(const std::string& verb, JsonValue request, const JsonValue& spend, PaidAction OnComplete) {
    SendWithPlayerRecord("Expedition", OwnRewardPath("expeditions", verb), std::move(request), spend,
                         std::move(OnComplete));
}

}  // namespace game
