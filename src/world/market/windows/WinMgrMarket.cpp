/*
 * Opens, fills and closes the market and the window that sells a missing resource. Content is set
 * on the window object before the window is shown, so that it opens with the right tab or cards.
 * RefreshMarketSlots and HidePurchaseResources pass Load::Never, as there is nothing to refresh or
 * hide in a window that doesn't exist yet.
 */
#include "world/market/windows/WinMgrMarket.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "presentation/input/GameInputArbitrator.h"
#include "world/entity/EntityController.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/ResourcePurchaseWinController.h"

namespace game::WinMgr {

void ShowMarket() {
    CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    if (MarketWinController* market = marketWin()) market->ReturnToTabs();
    Show(WindowId::marketWin);
}

void ShowMarketCategory(std::string_view category) {
    MarketWinController* market = marketWin();
    if (!market) return;
    market->SetCategory(category);
    // A market that is open already just shows the slots of the new category; the other windows
    // are closed only before a real opening.
    if (IsActive(WindowId::marketWin)) {
        market->ShowSlots(true);
    } else {
        CloseUIs();
        Show(WindowId::marketWin);
    }
}

void ShowMarketFor(TagEnum building) {
    const std::string category = MarketItemConfig::GetCategory(building);
    // A building for which no category is found leads to the economy tab.
    ShowMarketCategory(category.empty() ? MarketWinController::ECONOMY : category);
}

void SetMarketCategory(std::string_view category) {
    if (MarketWinController* market = marketWin()) market->SetCategory(category);
}

void HideMarket() {
    Main::SetMainCameraRender(true);
    Hide(WindowId::marketWin);
}

void RefreshMarketSlots() {
    if (MarketWinController* market = marketWin(Load::Never)) market->RefreshSlots();
}

void SetMarketScrollLock(bool on) {
    if (MarketWinController* market = marketWin()) market->SetScrollLock(on);
}

void ShowPurchaseResources(int amount, TagEnum resource, Action onComplete) {
    ResourcePurchaseWinController* window = resourcePurchaseWin();
    if (!window) return;
    window->SetBuyRemaining(amount, resource);
    window->OnComplete = std::move(onComplete);
    if (!IsActive(WindowId::resourcePurchaseWin)) Show(WindowId::resourcePurchaseWin);
    // Also needed when the window was open before, so that its cards change to the new resource.
    window->UpdateUI();
}

void HidePurchaseResources() {
    ResourcePurchaseWinController* window = resourcePurchaseWin(Load::Never);
    if (!window || !IsActive(WindowId::resourcePurchaseWin)) return;
    Main::SetMainCameraRender(true);
    Hide(WindowId::resourcePurchaseWin);
    // The member is emptied before the call. onComplete can therefore open this window again with
    // a new callback, which would be lost if the member were cleared afterwards.
    if (const Action onComplete = std::exchange(window->OnComplete, {})) onComplete();
}

}  // namespace game::WinMgr
