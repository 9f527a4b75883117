#pragma once

#include <string>
#include <vector>

#include "server/ServerHVMREST.h"

// The store's products and purchases, VIP offers, videos and the merchant; docs/protocol/store.md and merchant.md.
namespace game::ServerHVMREST {

// The data is null after a failure; a declined request has changed nothing.
using StoreAction = std::function<void(const JsonValue& data, bool isDeclined)>;

void GetStoreProducts(const std::vector<std::string>& products, DataAction OnComplete);
void BuyProduct(const std::string& product, const std::string& token, StoreAction OnComplete);  // "transaction"
// Pays the goods out; "isOpen": they are handed out by the client. The purchase comes again until FinishPurchase.
void VerifyPurchase(const std::string& transaction, StoreAction OnComplete);
void GetOpenPurchases(DataAction OnComplete);         // "transactions"
void FinishPurchase(const std::string& transaction);  // in the batch of the save that holds the goods

void RefreshVipStore(DataAction OnComplete);  // "userVIPData"

// A video was watched to its end. "rewards": what the day's videos have brought.
void ReportVideoWatched(const std::string& placement, DataAction OnComplete);

// Whether the merchant would make the trade now. Nothing changes.
void TravelingMerchantMakePurchase(int32_t slotId, SuccessAction OnComplete);
// Makes the trade, in the same batch as the save that pays for it. The reply to a refusal says what must be refunded:
// "refusedPayment" (RefusedPayments.h).
void ConfirmMerchantPurchase(int32_t slotId, const std::string& visit, const JsonValue& spend, StoreAction OnComplete);

}  // namespace game::ServerHVMREST
