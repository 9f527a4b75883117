#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Device.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "liveops/store/VipBonusConfig.h"
#include "liveops/store/VipData.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/CountryMgr.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrShowing.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"

// The panels beside the market's treasure tab.
namespace game {

namespace {

void OpenOnClick(engine::SceneObject& button, const std::string& address) {
    Util::SetOnClick(&button, [address](auto&&...) { engine::Device::OpenWebPage(address); });
}

void SetTextBelow(const engine::SceneObject& button, const char* id) {
    const engine::SceneObject* label = button.FindDescendant("label");
    if (label) label->GetComponent<engine::Label>()->SetText(MiscMessageMgr::GetWithLoc(id));
}

}  // namespace

// The store learns of the product of each special deal when its id is first asked for.
void MarketWinController::RegisterSpecialDeals() {
    for (const auto& deal : Main::gameConfig().specialDeals) deal->GetStoreId();
}

void MarketWinController::InitOffers() {
    RegisterSpecialDeals();
    vipTitleLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_surface_title"));
    vipDescriptionLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_surface_subtitle"));
    vipLevelTitleLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_surface_title_level"));
    vipInfoPanelLabel->SetText(VipData::GetCrownPurchaseVipTooltipText());
    Util::SetOnClick(vipContainer, [this](auto&&...) {
        DBG::AddEventHistory("market_win_vip_click");
        SharedOnCloseEvent();
        WinMgr::ShowVipWin(&WinMgr::ShowMarket);
        Analytics::GetEvent<VipEvent>().OpenWindow(VipEvent::TabGroup::MAIN, VipEvent::Source::MARKET);
    });
    Util::SetOnClick(vipInfoButton, [this](auto&&...) { ToggleVipInfoPanel(); });

    SetTextBelow(*jpCommercialTransaction, "jp_commercial_label");
    SetTextBelow(*jpSettlementFunds, "jp_settlement_label");
    SetTextBelow(*krRefundButton, "kr_refund_label");
    krFinePrintLabel->SetText(MiscMessageMgr::GetWithLoc("kr_refund_fine_print"));
    OpenOnClick(*jpCommercialTransaction, GlobalVars::jpCommercialTransactionURL);
    OpenOnClick(*jpSettlementFunds, GlobalVars::jpSettlementFundsURL);
    OpenOnClick(*krRefundButton, GlobalVars::krRefundURL);
}

void MarketWinController::ToggleVipInfoPanel() {
    vipInfoPanel->SetActive(!vipInfoPanel->IsActiveSelf());
}

void MarketWinController::UpdateVIPLabels() {
    vipLevelLabel->SetText(std::to_string(VipBonusConfig::CurrentLevel()));
    vipProgressBar->SetValue(VipBonusConfig::Progress());
    vipXpLabel->SetText(VipBonusConfig::ProgressDisplay());
}

void MarketWinController::ShowCountryNotices() {
    const bool isTreasure = m_category == TREASURE;
    jpPurchasingPanel->SetActive(isTreasure && CountryMgr::IsJapan());
    krRefundPanel->SetActive(isTreasure && CountryMgr::IsKorea());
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
    const double left = Main::ConvertToUnixEpochMilliSeconds(sale->endDate) - Main::getUnwarpedTime();
    treasureTimeLabel->SetText(UIMarkup::GetTimeString(left));
    if (left >= 1 || !treasureTimeLabel->Object().IsActiveSelf()) return;
    CheckForCrownSale();
    RefreshSlots();
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->CheckForCrownSale();
}

}  // namespace game
