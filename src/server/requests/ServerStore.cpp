/*
 * Builds the requests for products, purchases, VIP offers, videos and the merchant, and hands each
 * answer to the caller's callback. Most calls send a request of their own through ServerRequests,
 * whereas FinishPurchase and ConfirmMerchantPurchase only add an entry to the batch and leave with
 * the saves in it. One transaction id ties a purchase together: BuyProduct yields it,
 * VerifyPurchase takes it to pay the goods out, and FinishPurchase closes it. The paths contain
 * the session's player id, read at the time of the call.
 */
#include "server/requests/ServerStore.h"

#include <utility>

#include "core/io/JsonValue.h"
#include "server/ServerRequests.h"

namespace game::ServerHVMREST {
namespace {

using ServerTransfer = ServerDataTransferHVMREST;

// For player 7 and the verb "buy" this gives "store/7/buy".
std::string StorePath(const char* verb) {
    return "store/" + std::to_string(ServerRequests::Session().playerId) + '/' + verb;
}

// Reduces a reply to the two arguments of a StoreAction. A reply that isn't good gives null data,
// so isDeclined is what separates a refusal by the server from other failures.
void AskStore(const char* name, const char* verb, const JsonValue& body, StoreAction OnComplete) {
    ServerRequests::Send(ServerTransfer::ChangeNow(name, StorePath(verb), body), [OnComplete = std::move(OnComplete)](
                                                                                     const ServerTransportData& reply) {
        OnComplete(reply.IsGood() ? reply.Data : JsonValue::Null(), reply.StatusCode == ServerStatus::DECLINED);
    });
}

}  // namespace

void GetStoreProducts(const std::vector<std::string>& products, DataAction OnComplete) {
    JsonValue list = JsonValue::MakeList();
    for (const std::string& product : products) list.Append(product);
    ServerRequests::Ask(ServerTransfer::Post("GetStoreProducts", StorePath("products"),
                                             JsonValue::MakeMap({{"products", std::move(list)}})),
                        std::move(OnComplete));
}

void BuyProduct(const std::string& product, const std::string& token, StoreAction OnComplete) {
    AskStore("BuyProduct", "buy", JsonValue::MakeMap({{"product", product}, {"token", token}}), std::move(OnComplete));
}

void VerifyPurchase(const std::string& transaction, StoreAction OnComplete) {
    const JsonValue body = JsonValue::MakeMap({{"transaction", transaction}, {"finishes", true}});
    AskStore("VerifyPurchase", "verify", body, std::move(OnComplete));
}

void GetOpenPurchases(DataAction OnComplete) {
    ServerRequests::Ask(ServerTransfer::Get("GetOpenPurchases", StorePath("open")), std::move(OnComplete));
}

void FinishPurchase(const std::string& transaction) {
    // This only queues the entry and doesn't flush. Sharing the batch with the goods keeps the
    // purchase from being marked as finished while the goods are still unsaved. Without an OnEnd,
    // the caller isn't told how it went.
    ServerRequests::AddToBatch(
        {.playerId = ServerRequests::Session().playerId,
         .type = PlayerBlobType::ServerDataModel,
         .data = JsonValue::MakeMap(
             {{"purchase", JsonValue::MakeMap({{"finished", transaction}})}, {"subType", "purchase"}})});
}

void RefreshVipStore(DataAction OnComplete) {
    ServerRequests::Ask(
        ServerTransfer::Get("RefreshVipStore", "vipstore/" + std::to_string(ServerRequests::Session().playerId)),
        std::move(OnComplete));
}

void ReportVideoWatched(const std::string& placement, DataAction OnComplete) {
    ServerRequests::Ask(
        ServerTransfer::ChangeNow("ReportVideoWatched", "videos/" + std::to_string(ServerRequests::Session().playerId),
                                  JsonValue::MakeMap({{"placement", placement}})),
        std::move(OnComplete));
}

void TravelingMerchantMakePurchase(int32_t slotId, SuccessAction OnComplete) {
    // Player 7 and slot 3 give the path "merchant/7/3"; the request has no body.
    ServerRequests::AskWhether(ServerTransfer::Post("TravelingMerchantMakePurchase",
                                                    "merchant/" + std::to_string(ServerRequests::Session().playerId) +
                                                        '/' + std::to_string(slotId)),
                               std::move(OnComplete));
}

void ConfirmMerchantPurchase(int32_t slotId, const std::string& visit, const JsonValue& spend, StoreAction OnComplete) {
    ServerRequests::AddToBatch({.playerId = ServerRequests::Session().playerId,
                                .type = PlayerBlobType::MerchantPurchase,
                                .data = JsonValue::MakeMap({{"slot", slotId}, {"visit", visit}, {"spend", spend}}),
                                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue& data) {
                                    // Unlike in AskStore, any status but OK counts as declined
                                    // here, and the data is passed on even then, because a
                                    // refusal's data names the refund.
                                    OnComplete(data, status != ServerStatus::OK);
                                }});
}

}  // namespace game::ServerHVMREST
