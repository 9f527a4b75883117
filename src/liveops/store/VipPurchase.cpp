#include "liveops/store/VipPurchase.h"

#include <string>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/store/CashPurchase.h"
#include "liveops/store/windows/VIPWinController.h"
#include "player/PlayerModel.h"
#include "server/ServerHooks.h"
#include "server/requests/ServerItems.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

bool s_isBuying = false;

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

// The server holds the rubies, and takes them itself; the player's record travels with the request.
void ChangeWallet(const SaleConfig& package, bool isPaying) {
    PlayerModel& player = *Main::pm();
    const TagEnum currency = package.resourceType;
    if (currency == TagEnum::RUBIES)
        isPaying ? player.sm.SimSub(currency, package.costAmount) : player.sm.SimAdd(currency, package.costAmount);
    else
        isPaying ? player.SimSubtract(currency, package.costAmount) : player.SimAdd(currency, package.costAmount);
}

void Settle(const SaleConfig& package, const JsonValue& data) {
    s_isBuying = false;
    if (!Main::pm()) return;
    if (data.IsMap()) {
        Main::pm()->sm.LoadVIPData(data);
        if (const JsonValue& mail = data["mailbox"]["mail"]; mail.IsList())
            ServerLayer().UpdatePlayerMailInventory(mail);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("vip_store_bought", DescribeGoods(package.saleItems.front())));
    } else {
        ChangeWallet(package, false);
        Main::SavePlayerModelImmediate();
        CashPurchase::ShowFailure();
    }
    if (VIPWinController* window = WinMgr::vipWin(Load::Never)) window->UpdateUI();
}

void Pay(const std::shared_ptr<const SaleConfig>& package) {
    const int32_t wallet = Main::pm()->GetTotalStat(package->resourceType);
    if (wallet < package->costAmount || std::exchange(s_isBuying, true)) return;
    ReportClick(*package, true);
    Analytics::SpendEvent({.action = "buy",
                           .category = "vip_store",
                           .currency = package->resourceType,
                           .cost = package->costAmount,
                           .objectName = package->saleItems.front().key,
                           .objectLevel = package->saleItems.front().level,
                           .wallet_size = wallet});
    ChangeWallet(*package, true);
    ServerHVMREST::ConfirmVipStorePurchase(package->packageHash,
                                           [package](const JsonValue& data) { Settle(*package, data); });
}

// True: it is there.
bool HasVipPrice(const SaleConfig& package) {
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
    return s_isBuying;
}

void BuyVipOffer(const std::shared_ptr<const SaleConfig>& package) {
    const bool isCash = package->resourceType == TagEnum::CASH;
    ReportClick(*package, isCash);
    if (isCash) {
        CashPurchase::Begin({.storeId = package->GetStoreId(), .funnelObject = package->packageId});
        return;
    }
    if (s_isBuying || !HasVipPrice(*package)) return;
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("vip_tab_store"),
                           MiscMessageMgr::GetWithLoc("vip_store_confirm", DescribeGoods(package->saleItems.front()),
                                                      NumericFormatter::ToDelimitedString(package->costAmount),
                                                      UIMarkup::GetResourceTextIcon(package->resourceType)),
                           [package] { Pay(package); });
}

}  // namespace game
