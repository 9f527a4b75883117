/*
 * Looks after what surrounds the treasure tab: the VIP panel, the crown sale with its countdown,
 * and the country notices. InitOffers wires the panel once, and ShowCountryNotices follows the
 * category on each ShowSlots. CheckForCrownSale decides whether the sale is visible, and
 * UpdateTime counts it down and calls that check again when time runs out.
 */
#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"

// The panels beside the market's treasure tab.
namespace game {

// The store learns of the product of each special deal when its id is first asked for.
void MarketWinController::RegisterSpecialDeals() {
    for (const auto& deal : Main::gameConfig().specialDeals) deal->GetStoreId();
}

void MarketWinController::InitOffers() {
    RegisterSpecialDeals();
    vipContainer->Init();
    Util::SetOnClick(&vipContainer->Object(), engine::Callback<>(this, [this] {
        DBG::AddEventHistory("market_win_vip_click");
        // The market closes before the VIP window opens. SetCategory shows this panel only with
        // the treasures, so the close also records the step of leaving the packages.
        SharedOnCloseEvent();
        WinMgr::ShowVipWin(&WinMgr::ShowMarket);
        Analytics::GetEvent<VipEvent>().OpenWindow(VipEvent::TabGroup::MAIN, VipEvent::Source::MARKET);
    }));
}

void MarketWinController::ShowCountryNotices() {
    if (m_category == TREASURE)
        regionNotices->Show(RegionNoticesController::Seller::Store);
    else
        regionNotices->Hide();
}

void MarketWinController::CheckForCrownSale() {
    const auto& sale = Main::gameConfig().crownSaleInfoConfig;
    const bool isShown = GlobalVars::crownSaleActive && sale && sale->CanSeeCrownInfoSale();
    treasureSaleSprite->SetActive(isShown);
    treasureTimeLabel->Object().SetActive(isShown);
}

void MarketWinController::UpdateTime() {
    const auto& sale = Main::gameConfig().crownSaleInfoConfig;
    if (!GlobalVars::crownSaleActive || !sale) return;
    // Milliseconds until the end, negative once it has passed.
    const double left = Main::ConvertToUnixEpochMilliSeconds(sale->endDate) - Main::getUnwarpedTime();
    treasureTimeLabel->SetText(UIMarkup::GetTimeString(left));
    // The active label doubles as a latch. When less than 1 ms is left, CheckForCrownSale hides
    // the label once the sale can no longer be seen, and later updates then stop here instead of
    // refreshing all cards each time.
    if (left >= 1 || !treasureTimeLabel->Object().IsActiveSelf()) return;
    CheckForCrownSale();
    RefreshSlots();
    // Load::Never asks only for a HUD that already exists, so the end of a sale does not create
    // one.
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->CheckForCrownSale();
}

}  // namespace game
