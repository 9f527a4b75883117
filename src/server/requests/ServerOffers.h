#pragma once

#include <string>

#include "server/ServerHVMREST.h"

// Promotions and sales; docs/protocol/offers.md.
namespace game::ServerHVMREST {

struct CrownSalePurchase {
    std::string packageId, saleId;
    std::string saleType;  // "sale", "chargeUp" or "conditional"
};
// Sends the purchase in the same batch as the save that pays the crowns. The reply to a refusal says what must be
// refunded: "refusedPayment" (RefusedPayments.h).
void ConfirmResourceSalePurchase(const CrownSalePurchase& purchase, const JsonValue& spend,
                                 std::function<void(const JsonValue& data, bool isDeclined)> OnComplete);
void ActivateSale(const std::string& saleHash, SuccessAction OnComplete);  // the player has met its conditions
void ClaimVIPReward(const std::string& promotionHash, SuccessAction OnComplete);
// For developers: purchases count toward the sale again after so many milliseconds. "pointsLastModified"
void DEBUG_SetChargeUpCooldown(const std::string& saleId, int64_t cooldownMs, DataAction OnComplete);

}  // namespace game::ServerHVMREST
