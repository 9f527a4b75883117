/*
 * Carries a real-money purchase from the tap to the point where PurchaseMgr takes over, and holds
 * the helpers that are used once it is paid. Begin asks CanBegin, checks that the store id stands
 * for a product, and then goes through the age notice or straight to StartStorePurchase, which
 * wraps onFail so that the player reads the reason first. After verification, HandOut delivers a
 * market package, and CountPaidCrowns and ReportRevenue do the bookkeeping. Nothing is remembered
 * here: product ids, prices and the running purchase live in PurchaseMgr, so the callbacks carry
 * their own copies of the request.
 */
#include "liveops/store/CashPurchase.h"

#include <fmt/format.h>

#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/ConditionalID.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerStore.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/CountryMgr.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/platform/ZelTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/MarketItemConfig.h"

namespace game {
namespace {

void ShowStoreMessage(const char* title, const char* body) {
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc(title), MiscMessageMgr::GetWithLoc(body), {},
                             MiscMessageMgr::GetWithLoc("popup_ok"));
}

void StartStorePurchase(const CashPurchase& purchase) {
    // A cancelled purchase shows no message. Otherwise the text depends on whether the payment got
    // a definite answer: while one is still unanswered, saying that it failed could be wrong, as
    // its goods may yet arrive.
    const auto onFail = [onFail = purchase.onFail](bool isCancelled) {
        if (!isCancelled && PurchaseMgr::HasUnansweredPurchase())
            ShowStoreMessage("popup_purchase_underway_title", "purchase_system_not_available");
        else if (!isCancelled)
            CashPurchase::ShowFailure();
        // The caller's onFail comes last, after the message has been requested, and may be empty.
        if (onFail) onFail(isCancelled);
    };
    // The quantity has to be 1, because PurchaseItem refuses any other.
    PurchaseMgr::PurchaseItem(purchase.storeId, 1, purchase.onSuccess, onFail, purchase.token);
}

// In Japan, a notice comes first, and players who are too young can't buy.
void AskForAge(const CashPurchase& purchase) {
    // The reference points into PurchaseMgr's list, which can move when a product is added, so it
    // is used at once and not captured. The callbacks copy the purchase instead.
    const StoreItem& item = PurchaseMgr::GetItemDescription(purchase.storeId);
    KiteHelper::showSettlementFund(
        item.title, item.formattedPrice, [purchase] { StartStorePurchase(purchase); },
        [onFail = purchase.onFail](const std::string& status, const std::string&) {
            // Only these two answers get the message about age. Any other status ends the purchase
            // without a text from here.
            if (status == ToText(ZelErrorCode::CODE_SETTLEMENT_FUND_CANCELED) ||
                status == ToText(ZelErrorCode::CODE_SETTLEMENT_FUND_DISAGREE))
                ShowStoreMessage("jp_purchase_confirm_age_canceled_title", "jp_purchase_confirm_age_canceled_body");
            // Passes true, which means cancelled, so that callers don't treat the refusal as a
            // failure of the store.
            if (onFail) onFail(true);
        });
}

}  // namespace

// The checks run from the general to the particular, and the first that applies decides what the
// player reads. CanCurrentlyPurchase also logs the obstacle, so GetPrice, which may run in each
// frame, uses IsReady instead.
bool CashPurchase::CanBegin(const std::string& funnelObject) {
    if (PurchaseMgr::CanCurrentlyPurchase()) return true;
    if (GlobalVars::purchasingUnavailable) {
        ShowStoreMessage("popup_purchase_unavailable_title", "popup_purchase_unavailable_body");
        return false;
    }
    if (!PurchaseMgr::IsConnected()) {
        PurchaseMgr::TryToConnectToSocialSystem();
        return false;
    }
    Analytics::GetEvent<PaymentEvent>().ProductStep(funnelObject, "package_unavailable");
    if (PurchaseMgr::IsInPurchase())
        ShowStoreMessage("popup_purchase_underway_title", "popup_purchase_underway_body");
    else
        ShowStoreMessage("popup_purchase_fail_title", "purchase_system_not_available");
    return false;
}

bool CashPurchase::Begin(CashPurchase purchase) {
    if (!CanBegin(purchase.funnelObject)) return false;
    // The id is empty for -1 and for any number outside the product list. Stopping here keeps the
    // callbacks from running, as a false result promises.
    if (PurchaseMgr::GetItemStoreStringId(purchase.storeId).empty()) {
        ShowFailure();
        return false;
    }
    if (CountryMgr::IsJapan() && GlobalVars::jpAgeConfirm)
        AskForAge(purchase);
    else
        StartStorePurchase(purchase);
    return true;
}

void CashPurchase::ShowFailure() {
    Util::GenericPopup(MiscMessageMgr::GetWithLoc("popup_purchase_fail_title"),
                       MiscMessageMgr::GetWithLoc("popup_purchase_fail"));
}

// 499 gives 4 and 99, so "$4.99"; 5 gives "$0.05" thanks to the two-digit padding. The amount must
// not be negative, as the remainder would bring its own minus sign.
std::string CashPurchase::FormatCents(int64_t cents) {
    return fmt::format("${}.{:02}", NumericFormatter::ToDelimitedString(cents / 100), cents % 100);
}

std::optional<std::string> CashPurchase::GetPrice(int storeId, int32_t cents) {
    if (!PurchaseMgr::IsReady()) return std::nullopt;
    // A negative id skips the lookup, which would report an invalid item, and leads to the price
    // made from cents.
    const std::string price = storeId < 0 ? std::string() : PurchaseMgr::GetItemDescription(storeId).formattedPrice;
    return price.empty() ? FormatCents(cents) : price;
}

void CashPurchase::ReportRevenue(const StorePurchase& bought, RevenueRecord record) {
    // Adding a known product just returns its id, so this serves as a lookup by product name. A
    // product that is new to the list gets an entry whose price is still empty.
    const int storeId = PurchaseMgr::AddPurchasableItem({.googleProductId = bought.productId});
    const StoreItem& item = PurchaseMgr::GetItemDescription(storeId);
    if (record.sku.empty()) record.sku = bought.productId;
    record.name = "store";
    record.currencyCode = "usd";  // of the total
    record.transactionId = bought.transactionId;
    record.priceLocale = item.currencyCode;
    record.price = item.decimalPrice;
    record.crownWallet = Main::pm()->GetTotalStat(TagEnum::GEMS);
    Analytics::RevenueEvent(record);
    SocialNetworkMgr::LogPurchaseFacebook(static_cast<float>(record.total), "USD");
    AdjustHandler::HandleThirdPartyAnalytics(record);
}

// With no crowns bought, nothing is counted, not even paidInJapan.
void CashPurchase::CountPaidCrowns(int32_t crowns, int32_t paidInJapan) {
    if (crowns < 1) return;
    PlayerModel& player = *Main::pm();
    player.SimAdd(TagEnum::PAID_GEMS, crowns);
    player.SimAdd(TagEnum::PAID_JP_GEMS, paidInJapan);
    player.UpdateConditional(ConditionalID::BuyCrowns, crowns, {}, true);
}

// Only the market's packages are looked at: reading every kind of entity would take a while.
TagEnum CashPurchase::FindPackage(const std::string& productId) {
    for (const auto& item : Main::gameConfig().marketItems) {
        // Other kinds of market items are skipped before their config is read. The first package
        // whose product matches wins.
        const EntityConfig* kind = item->purchaseType == "resource_package" ? EntityConfig::Get(item->tag) : nullptr;
        if (kind && kind->GetStoreId() != -1 && PurchaseMgr::GetItemStoreStringId(kind->GetStoreId()) == productId)
            return item->tag;
    }
    return TagEnum::NULL_TAG;
}

// The goods and the end of the transaction travel in one batch.
bool CashPurchase::HandOut(TagEnum package, const StorePurchase& bought) {
    // On false, nothing is saved and the transaction is left open.
    if (!ItemPurchaser::PurchaseResourcePackage(package, bought)) return false;
    // The save has to be queued before the transaction is finished. The other way round, a
    // transaction could be closed while its goods are in no save.
    Main::SavePlayerModelImmediate();
    ServerHVMREST::FinishPurchase(bought.transactionId);
    ServerHVMREST::FlushAllBatches();
    return true;
}

}  // namespace game
