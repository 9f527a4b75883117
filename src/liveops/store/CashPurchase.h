#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "liveops/store/PurchaseMgr.h"

namespace game {

enum class TagEnum : uint16_t;
struct RevenueRecord;

// The one way to buy for real money, for packages, sales, deals and passes alike:
//
//     const bool begins = CashPurchase::Begin({
//         .storeId = sale->GetStoreId(),
//         .funnelObject = "sale_item",
//         .token = sale->GetToken(),
//         .onSuccess = [sale](const StorePurchase& bought) { … },  // keeps the record that was tapped
//         .onFail = [](bool isCancelled) { … },
//     });
//     if (begins) WinMgr::HidePromoWin();  // else the player has been told why not, and neither callback runs
//
// Begin only checks whether the purchase is possible. What follows takes a while: the notice that the player's region
// requires, the store's question, which says that no money is taken, the payment, and its verification by the server.
// At the end exactly one of the callbacks runs: onSuccess once the goods are there, or onFail after any failure that
// the player didn't choose has been explained.
//
// A purchase that a crash or a restart interrupts is finished at the next start. It then goes to the handler that is
// registered for its product (PurchaseMgr::RegisterPurchaseCallback), which tells the offer by StorePurchase::token.
struct CashPurchase {
    int storeId = -1;
    std::string funnelObject;  // names the product in the payment funnel
    std::string token;         // tells the server, and late handlers, which offer is meant
    PurchaseMgr::OnSuccess onSuccess;
    PurchaseMgr::OnFail onFail;

    static bool Begin(CashPurchase purchase);
    static bool CanBegin(const std::string& funnelObject);  // tells the player why not

    // Returns none while the store is loading or a purchase is running: show "settings_please_wait", and ask again in
    // the next frame. If the store has no price, formats `cents` (US).
    static std::optional<std::string> GetPrice(int storeId, int32_t cents);
    static std::string FormatCents(int64_t cents);  // "$4.99"

    // Completes the record with the transaction and the store's price, and sends it to all who want to know.
    static void ReportRevenue(const StorePurchase& bought, RevenueRecord record);

    // Bought crowns are told apart from those that the game has given, and some sales wait for them.
    static void CountPaidCrowns(int32_t crowns, int32_t paidInJapan);

    static void ShowFailure();  // "the purchase has failed"

    // Packages of the market (kinds with a PurchasedResourceHelper) are handed out here, once for each transaction.
    static bool HandOut(TagEnum package, const StorePurchase& bought);
    static TagEnum FindPackage(const std::string& productId);  // NULL_TAG: none sells it
};

}  // namespace game
