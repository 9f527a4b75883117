/*
 * Holds small steps around upgrading: refreshing the open window, warning about a running age-up
 * deal, ending that deal and opening the window for a finished age. They work on shared state in
 * GlobalVars, the game config and the player model rather than on their own.
 */
#include "world/upgrades/windows/WinMgrUpgrade.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "player/PlayerModel.h"
#include "progression/armory/windows/ResearchCompleteWinController.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game::WinMgr {

void RefreshUpgradeUI() {
    if (IsActive(WindowId::upgradeWin)) upgradeWin()->Refresh();
}

void ShowAgeUpDealWarning(AgeUpDealWarning warning) {
    // Store availability is read again at the tap, as it may have changed since the popup opened.
    // The follow-up action runs only if the deal was really shown.
    const auto showDeal = [asksStore = warning.asksStore, after = std::move(warning.afterDealOpened)] {
        if (asksStore && GlobalVars::purchasingUnavailable)
            return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("popup_purchase_unavailable_body"));
        PromoConfig::ShowAgeUpDeal();
        if (after) after();
    };
    ShowOkOtherPopup(
        MiscMessageMgr::GetWithLoc("expiring_aud_warning_title"),
        MiscMessageMgr::GetWithLoc("expiring_aud_warning_body", PromoConfig::GetAgeUpDealTitle(), warning.displayName),
        std::move(warning.buy), MiscMessageMgr::GetWithLoc(warning.buyLabel), showDeal,
        MiscMessageMgr::GetWithLoc("expiring_aud_warning_button_view_deal"),
        warning.asksStore && GlobalVars::purchasingUnavailable);
}

void EndAgeUpDeal() {
    // The hash must be stored in the player before it is reset below, or the purchased deal would
    // be forgotten.
    if (Main::pm()) Main::pm()->m_lastPurchasedAgeUpDeal = GlobalVars::AgeUpDealHash;
    Main::gameConfig().ageUpDealConfig = nullptr;
    GlobalVars::AgeUpDealHash = "0";
    ReinitPromoWin();
    if (IsActive(WindowId::hudWin)) {
        // Counted after the deal's config has been cleared; other promos or sales keep the HUD
        // button alive.
        const bool hasOffers = Main::gameConfig().promoConfigs.Count() + Main::gameConfig().saleConfigs.Count() > 0;
        hasOffers ? hudWin()->UpdateSaleButton() : hudWin()->DeactivateSale();
    }
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

void ShowResearchCompleteAge(EntityController& townHall) {
    CloseUIs();
    // The age is set only if the window could be shown.
    if (Show(WindowId::researchCompleteWin)) researchCompleteWin()->SetAgeUp(townHall);
}

}  // namespace game::WinMgr
