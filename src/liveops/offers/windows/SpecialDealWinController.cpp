/*
 * Shows a special deal in a window of its own and hooks up what completes its purchase. The window
 * leaves the contents to its deal panel and then takes over the title that the panel has set, so
 * the panel must be filled first. The WinMgr functions decide whether the window opens.
 */
#include "liveops/offers/windows/SpecialDealWinController.h"

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void SpecialDealWinController::Init() {
    WindowController::Init();
    deal->Init();
}

void SpecialDealWinController::ShowSpecialDeal(int32_t id) {
    deal->ShowSpecialDeal(id);
    SetTitle(deal->GetTitle());
}

void SpecialDealWinController::SetApplicableWorkerSpecialDeal() {
    deal->ShowWorkerDeal();
    SetTitle(deal->GetTitle());
}

void SpecialDealWinController::RegisterSpecialDealCallbacks() {
    for (const auto& config : Main::gameConfig().specialDeals) {
        config->GetStoreId();  // registers the product with the store
        // The callback captures the id by value, so it holds no reference to the config entry
        // while it waits for a purchase.
        PurchaseMgr::RegisterPurchaseCallback(
            config->productId,
            [id = config->id](const StorePurchase& bought) { SpecialDealMgr::HandlePurchaseSuccess(id, bought); }, {});
    }
}

REGISTER_WINDOW(SpecialDealWinController);

// --- how it opens

void WinMgr::ShowSpecialDeal(int32_t id) {
    if (Show(WindowId::specialDealWin)) specialDealWin()->ShowSpecialDeal(id);
}

bool WinMgr::CheckApplicableWorkerSpecialDeal() {
    // Without a house to offer the window isn't even asked for; the caller then gets false.
    SpecialDealWinController* window = SpecialDealPanelController::CanOfferHouse() ? specialDealWin() : nullptr;
    if (!window) return false;
    window->SetApplicableWorkerSpecialDeal();
    Show(WindowId::specialDealWin);
    // A house that may merely be built also opens the window, but then there is no deal to report.
    if (const SpecialDealConfig* deal = SpecialDealPanelController::FindWorkerDeal())
        Analytics::GetEvent<PaymentEvent>().EnterFunnel("special_deal", "click_action_no_citizens",
                                                        ToText(deal->packageKey));
    return true;
}

}  // namespace game
