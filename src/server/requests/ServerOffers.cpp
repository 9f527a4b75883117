/*
 * Sends what the player does with sales and promotions. A purchase paid in crowns becomes an entry
 * in the shared batch, next to the save that pays for it, while the rest are requests of their own
 * whose path holds the session's player id.
 */
#include "server/requests/ServerOffers.h"

#include <utility>

#include "core/io/JsonValue.h"
#include "server/ServerRequests.h"

namespace game::ServerHVMREST {
namespace {

// For player 42, "sales" with "/activate" gives "sales/42/activate", and "claim_vip" alone gives
// "claim_vip/42". The verb brings its own slash. The parentheses make a std::string first, as two
// C strings can't be added.
std::string OffersPath(const char* place, const char* verb = "") {
    return place + ("/" + std::to_string(ServerRequests::Session().playerId)) + verb;
}

}  // namespace

// Only queues the purchase: unlike the museum's paid changes, it doesn't flush, so the reply waits
// until the batch is sent elsewhere.
void ConfirmResourceSalePurchase(const CrownSalePurchase& purchase, const JsonValue& spend,
                                 std::function<void(const JsonValue& data, bool isDeclined)> OnComplete) {
    ServerRequests::AddToBatch({.playerId = ServerRequests::Session().playerId,
                                .type = PlayerBlobType::ResourceSalePurchase,
                                .data = JsonValue::MakeMap({{"packageID", purchase.packageId},
                                                            {"saleID", purchase.saleId},
                                                            {"saleType", purchase.saleType},
                                                            {"spend", spend}}),
                                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t status, const JsonValue& data) {
                                    // Every status but OK counts as declined, not just DECLINED.
                                    // OnComplete is called unchecked and must hold a function.
                                    OnComplete(data, status != ServerStatus::OK);
                                }});
}

void ActivateSale(const std::string& saleHash, SuccessAction OnComplete) {
    ServerRequests::AskWhether(ServerDataTransferHVMREST::Change("ActivateSale", OffersPath("sales", "/activate"),
                                                                 JsonValue::MakeMap({{"hash", saleHash}})),
                               std::move(OnComplete));
}

void ClaimVIPReward(const std::string& promotionHash, SuccessAction OnComplete) {
    ServerRequests::AskWhether(ServerDataTransferHVMREST::Change("ClaimVIPReward", OffersPath("claim_vip"),
                                                                 JsonValue::MakeMap({{"hash", promotionHash}})),
                               std::move(OnComplete));
}

// The sale's id is sent as "eventId" here, and the cooldown in milliseconds.
void DEBUG_SetChargeUpCooldown(const std::string& saleId, int64_t cooldownMs, DataAction OnComplete) {
    ServerRequests::Ask(
        ServerDataTransferHVMREST::Post("SetChargeUpCooldown", OffersPath("sales", "/cooldown"),
                                        JsonValue::MakeMap({{"eventId", saleId}, {"cooldown", cooldownMs}})),
        std::move(OnComplete));
}

}  // namespace game::ServerHVMREST
