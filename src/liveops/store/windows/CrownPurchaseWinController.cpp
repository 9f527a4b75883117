/*
 * Fills the window of crown packages and runs its sale banner and its link to the VIP window. Init
 * makes one card for each enabled package, and UpdateUI then shows or hides these cards by age
 * instead of making them anew. WinMgr opens the window, hands it the caller's success callback and
 * refreshes it; closing it disables the window, which drops that callback.
 */
#include "liveops/store/windows/CrownPurchaseWinController.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/StoreEvents.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"

namespace game {
namespace {

// Null unless the feature is on, a sale is configured and this player may see it. The game config
// owns the sale, so the pointer is fetched anew for each use.
const CrownSaleInfoConfig* RunningCrownSale() {
    const auto& sale = Main::gameConfig().crownSaleInfoConfig;
    return GlobalVars::crownSaleActive && sale && sale->CanSeeCrownInfoSale() ? sale.get() : nullptr;
}

}  // namespace

void CrownPurchaseWinController::Init() {
    WindowController::Init();
    // The template stays hidden; just its copies are shown.
    crownSlot->Object().SetActive(false);
    for (const auto& item : Main::gameConfig().marketItems)
        if (item->category == "crowns" && !GlobalVars::IsTagFunctionalityDisabled(item->tag))
            m_slots.push_back(&crownSlot->AddCopy(m_itemPurchaser, item, static_cast<int>(m_slots.size())));
    vipContainer->Init();
    Util::SetOnClick(&vipContainer->Object(), engine::Callback<>(this, [this] { OpenVipWin(); }));
}

void CrownPurchaseWinController::OnEnable() {
    WindowController::OnEnable();
    UpdateUI();
}

// Clears the callback, so that it doesn't run for the next caller.
void CrownPurchaseWinController::OnDisable() {
    // The same cards serve each opening, so a callback left on them would outlive the caller that
    // set it.
    WindowController::OnDisable();
    SetPurchaseSuccessCallback({});
}

void CrownPurchaseWinController::Close() {
    WinMgr::HidePurchaseCrowns();
}

void CrownPurchaseWinController::SetPurchaseSuccessCallback(const std::function<void()>& onPurchaseSuccess) {
    for (MarketSlotController* slot : m_slots) slot->SuccessCallback = onPurchaseSuccess;
}

void CrownPurchaseWinController::UpdateUI() {
    if (!Main::pm()) return;
    for (MarketSlotController* slot : m_slots) {
        const bool isOffered = Main::pm()->GetAge() >= slot->GetMinimumAgeReq();
        slot->Object().SetActive(isOffered);
        if (isOffered) slot->UpdateUI();
    }
    // Asks the grid to lay out its cards again, which closes the gaps left by hidden ones.
    slotGrid->repositionNow = true;
    vipContainer->Object().SetActive(GlobalVars::vipBonusEnabled);
    vipContainer->Refresh();
    regionNotices->Show(RegionNoticesController::Seller::Store);
    ShowSaleTime();
}

void CrownPurchaseWinController::FixedUpdate() {
    // Counts down while the banner is visible. When the sale ends, ShowSaleTime hides the banner
    // and this stops; a sale that starts later appears at the next UpdateUI.
    if (saleBanner->IsActiveSelf()) ShowSaleTime();
}

void CrownPurchaseWinController::ShowSaleTime() {
    const CrownSaleInfoConfig* sale = RunningCrownSale();
    saleBanner->SetActive(sale != nullptr);
    if (!sale) return;
    // A duration in seconds held as a double, so an hour and a half left gives 5400.
    const std::chrono::duration<double> left = sale->endDate - Main::GetUnwarpedDateTime();
    saleTimeLabel->SetText(MiscMessageMgr::GetWithLoc("crown_store_sale", UIMarkup::GetTimeString(left.count())));
}

// Closing it leads back here.
void CrownPurchaseWinController::OpenVipWin() {
    WinMgr::HidePurchaseCrowns();
    // The way back opens the crown window with an empty callback, so a purchase made after the
    // detour doesn't run the first caller's action.
    WinMgr::ShowVipWin([] { WinMgr::ShowPurchaseCrowns({}); });
    Analytics::GetEvent<VipEvent>().OpenWindow(VipEvent::TabGroup::MAIN, VipEvent::Source::CROWN_PURCHASE);
}

REGISTER_WINDOW(CrownPurchaseWinController);

// --- how it opens and closes

void WinMgr::ShowPurchaseCrowns(const Action& onPurchaseSuccess) {
    if (!IsActive(WindowId::purchaseCrownWin)) {
        // Read before CloseUIs, which may end the war view. The view is then put back before the
        // crown window opens.
        const bool wasAtWar = IsWorldWarActive();
        CloseUIs();
        if (wasAtWar) ShowWorldWar(false);
        // If the window can't be shown, it isn't touched, and no step is reported.
        if (!Show(WindowId::purchaseCrownWin)) return;
    }
    // Set after the window is shown, and also when it was open already: the newest caller's
    // callback replaces the one before.
    purchaseCrownWin()->SetPurchaseSuccessCallback(onPurchaseSuccess);
    purchaseCrownWin()->UpdateUI();
    Analytics::GetEvent<PaymentEvent>().Step("view_packages");
}

void WinMgr::HidePurchaseCrowns() {
    Main::SetMainCameraRender(true);
    Analytics::GetEvent<PaymentEvent>().Step("close_packages");
    Hide(WindowId::purchaseCrownWin);
}

}  // namespace game
