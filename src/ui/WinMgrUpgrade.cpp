/*
 * Handles what surrounds the upgrade window: refreshing it, warning about the deal for a new age,
 * ending that deal and confirming the next age. The deal lives in the game's config and in
 * AgeUpDealHash, which EndAgeUpDeal resets together before the promo window and the HUD are
 * brought up to date.
 */
#include "ui/WinMgrUpgrade.h"

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "content/GameConfig.h"
#include "content/MiscMessageMgr.h"
#include "liveops/PromoConfig.h"
#include "liveops/SpecialDealMgr.h"
#include "player/PlayerModel.h"
#include "progression/ResearchCompleteWinController.h"
#include "ui/GlobalMessage.h"
#include "ui/HudWinController.h"
#include "ui/UpgradeWinController.h"
#include "ui/WinMgrHiding.h"
#include "ui/WinMgrPopups.h"
#include "world/EntityController.h"

namespace game::WinMgr {

void RefreshUpgradeUI() {
    if (IsActive(WindowId::upgradeWin)) upgradeWin()->UpdateUI(false);
}

void ShowAgeUpDealWarning(AgeUpDealWarning warning) {
    // The lambda keeps its own copy of asksStore and takes over the callback, since warning ends
    // with this function. Whether purchases are possible is read when the lambda runs, and if they
    // aren't, a message replaces the deal and the callback is skipped.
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
    // The hash has to be saved for the player before it is overwritten below.
    if (Main::pm()) Main::pm()->m_lastPurchasedAgeUpDeal = GlobalVars::AgeUpDealHash;
    Main::gameConfig().ageUpDealConfig = nullptr;
    GlobalVars::AgeUpDealHash = "0";
    ReinitPromoWin();
    if (IsActive(WindowId::hudWin)) {
        // Promos and sales share one button: 0 promos and 2 sales still update it, and only a
        // total of 0 turns it off.
        const bool hasOffers = Main::gameConfig().promoConfigs.Count() + Main::gameConfig().saleConfigs.Count() > 0;
        hasOffers ? hudWin()->UpdateSaleButton() : hudWin()->DeactivateSale();
    }
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

void ShowResearchCompleteAge(EntityController& townHall) {
    CloseUIs(true, true);
    // If the window can't be shown, the new age is confirmed directly, so the player isn't held
    // back.
    if (!Show(WindowId::researchCompleteWin)) return ResearchCompleteWinController::ConfirmAgeUp(townHall);
    researchCompleteWin()->SetAgeUp(townHall);
}

}  // namespace game::WinMgr
