/*
 * Takes a VIP store offer from the click to the server's answer. Cash offers go straight to the
 * cash purchase; the others pass a price check and a question to the player before Pay takes the
 * price and sends the request. A single lock is held from the payment until Settle, so one such
 * purchase runs at a time. Settle loads the new VIP data or undoes what was taken in advance.
 */
#include "liveops/store/VipPurchase.h"

#include <string>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/store/CashPurchase.h"
#include "liveops/store/windows/VIPWinController.h"
#include "player/PlayerModel.h"
#include "server/RequestLock.h"
#include "server/ServerHooks.h"
#include "server/requests/ServerRewards.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

RequestLock s_vipPayment;

// Expects a package with at least one item and reports the first. Offers paid with resources are
// reported twice: unconfirmed at the click, and confirmed once the payment starts.
void ReportClick(const SaleConfig& package, bool isConfirmed) {
    const SaleItem& item = package.saleItems.front();
    Analytics::GetEvent<VipEvent>().ClickPackage({.hash = package.packageHash,
                                                  .currency = package.resourceType,
                                                  .price = package.costAmount,
                                                  .key = item.key,
                                                  .amount = item.amount,
                                                  .itemLevel = item.level},
                                                 isConfirmed);
}

std::string DescribeGoods(const SaleItem& item) {
    return NumericFormatter::ToDelimitedString(item.amount) + " " + WinMgr::GetDisplayName(item);
}

// Rubies are stored by the server, which subtracts them itself.
JsonValue TakePrice(const SaleConfig& package) {
    if (package.resourceType != TagEnum::RUBIES) return RefusedPayments::Pay(package.resourceType, package.costAmount);
    // Taken from the local count right away, so that the player sees the new balance before the
    // answer comes. The empty value tells the request that no payment record goes with it.
    Main::pm()->sm.SimSub(TagEnum::RUBIES, package.costAmount);
    return {};
}

void Settle(const SaleConfig& package, const JsonValue& data, bool isDeclined) {
    // Released before anything else, or a player model that is gone by now would leave the store
    // locked.
    s_vipPayment.Release();
    if (!Main::pm()) return;
    if (data.IsMap()) {
        Main::pm()->sm.LoadVIPData(data);
        if (const JsonValue& mail = data["mailbox"]["mail"]; mail.IsList())
            ServerLayer().UpdatePlayerMailInventory(mail);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("vip_store_bought", DescribeGoods(package.saleItems.front())));
    } else if (isDeclined) {
        // Gives back the rubies that TakePrice subtracted locally. Other resources went through
        // RefusedPayments and aren't added here.
        if (package.resourceType == TagEnum::RUBIES) Main::pm()->sm.SimAdd(TagEnum::RUBIES, package.costAmount);
        CashPurchase::ShowFailure();
    }
    if (VIPWinController* window = WinMgr::vipWin(Load::Never)) window->UpdateUI();
}

void Pay(const std::shared_ptr<const SaleConfig>& package) {
    const int32_t wallet = Main::pm()->GetTotalStat(package->resourceType);
    // The balance is checked again because it can change while the question is open. It comes
    // before the lock, so a payment that can't be made doesn't leave the lock held.
    if (wallet < package->costAmount || !s_vipPayment.TryHold()) return;
    ReportClick(*package, true);
    Analytics::SpendEvent({.action = "buy",
                           .category = "vip_store",
                           .currency = package->resourceType,
                           .cost = package->costAmount,
                           .objectName = package->saleItems.front().key,
                           .objectLevel = package->saleItems.front().level,
                           .wallet_size = wallet});
    ServerHVMREST::ConfirmVipStorePurchase(
        package->packageHash, TakePrice(*package),
        [package](const JsonValue& data, bool isDeclined) { Settle(*package, data, isDeclined); });
}

// True: it is there.
bool HasVipPrice(const SaleConfig& package) {
    // With a price of 500 and 320 in hand, 180 are missing, and the popup offers just those. The
    // purchase isn't resumed from here: false ends it, and the player has to click the offer
    // again.
    const int32_t missing = package.costAmount - Main::pm()->GetTotalStat(package.resourceType);
    if (missing < 1) return true;
    if (package.resourceType == TagEnum::GEMS)
        WinMgr::NotEnoughCrowns();
    else if (package.resourceType == TagEnum::RUBIES)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("traveling_merchant_not_enough_resource", UIMarkup::rubiesIcon));
    else
        WinMgr::ShowResourceBuyPopup(missing, package.resourceType, {}, {"vipStore", {}, 1});
    return false;
}

}  // namespace

bool IsBuyingFromVipStore() {
    return s_vipPayment.IsHeld();
}

void BuyVipOffer(const std::shared_ptr<const SaleConfig>& package) {
    const bool isCash = package->resourceType == TagEnum::CASH;
    // Cash offers count as confirmed at once, since this code asks no question for them.
    ReportClick(*package, isCash);
    if (isCash) {
        CashPurchase::Begin({.storeId = package->GetStoreId(), .funnelObject = package->packageId});
        return;
    }
    // The lock is tested without being taken, as the player may still say no; Pay takes it.
    if (s_vipPayment.IsHeld() || !HasVipPrice(*package)) return;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("vip_tab_store"),
                           MiscMessageMgr::GetWithLoc("vip_store_confirm", DescribeGoods(package->saleItems.front()),
                                                      NumericFormatter::ToDelimitedString(package->costAmount),
                                                      UIMarkup::GetResourceTextIcon(package->resourceType)),
                           [package] { Pay(package); });
}

}  // namespace game
