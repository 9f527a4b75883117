/*
 * Switches two buttons of the HUD: the one for sales, and the one shared by special deals and the
 * traveling merchant. Most switches first look at the button's own active state, so a repeated
 * call doesn't refresh the sale button again. Showing the sale button may start a one-time
 * tutorial rail, and hiding it ends that rail. The current deal's id is kept in a member, with 0
 * standing for none, and is read when the player taps the button.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/ui/Widgets.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/toolkit/ExtensionsWidgets.h"

// The HUD's buttons of sales and special deals. The manager of the deals switches them.
namespace game {
namespace {

constexpr const char *SALE_RAIL = "sale_ftue", *SALE_WINDOW_RAIL = "sale_win_ftue";

// Starts the sale's tutorial once per player. It needs a quiet moment: no other rail, no war, and
// a fully populated home city at peace.
void TrySaleFTUE() {
    PlayerModel& player = *Main::pm();
    if (player.GetTotalStat(TagEnum::SALE_FTUE) > 0 || RailsMgr::IsEnabled() || WinMgr::IsWorldWarActive() ||
        !Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating || WorldWarMgr::IsAwayAtWar())
        return;
    // Tried again once the player has closed it, or has placed the building.
    if (WinMgr::IsAnyWindowActive() || GlobalVars::isPurchasingBuilding) return;
    RailsMgr::Go(SALE_RAIL);
    // Counted and saved as soon as the rail starts, so the first test above stops a second run.
    player.SimAdd(TagEnum::SALE_FTUE, 1);
    Main::SavePlayerModel();
}

}  // namespace

// --- sales

void HudWinController::ActivateSale() {
    if (!Main::pm() || Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    // An activation with no sales left turns into a deactivation, so the caller needn't check
    // first.
    if (!SpecialDealMgr::HasSales()) return DeactivateSale();
    if (!saleButton->IsActiveSelf()) {
        saleButton->SetActive(true);
        UpdateSaleButton();
    }
    // Outside the block above on purpose: a tutorial held back by a window gets another chance on
    // later calls, when the button is already visible.
    TrySaleFTUE();
}

void HudWinController::DeactivateSale() {
    if (!saleButton->IsActiveSelf()) return;
    // Only the two sale rails are ended here, so an unrelated tutorial goes on undisturbed.
    if (RailsMgr::IsEnabled() && (RailsMgr::RailId() == SALE_RAIL || RailsMgr::RailId() == SALE_WINDOW_RAIL))
        RailsMgr::Finish();
    saleButton->SetActive(false);
}

// --- the special deal, or the traveling merchant

void HudWinController::StartSpecialDeal(int32_t id) {
    const SpecialDealConfig* deal = SpecialDealConfig::Get(id);
    // An unknown id leaves the current deal, its icon and its button untouched.
    if (!deal) return;
    m_specialDealID = id;
    Extensions::SetUISpriteNameUsingXmlId(specialDealIcon, deal->hudIcon);
    ShowSpecialDealButton();
}

void HudWinController::StopSpecialDeal() {
    m_specialDealID = 0;
    HideSpecialDealButton();
}

void HudWinController::ShowSpecialDealButton() {
    if (specialDealButton->IsActiveSelf()) return;
    specialDealButton->SetActive(true);
    // The merchant has no countdown on this button, so the timer stays off while he is active.
    specialDealTimer->Object().SetActive(!GlobalVars::TravelingMerchantIsActive);
    UpdateSaleButton();
}

void HudWinController::HideSpecialDealButton() {
    if (!specialDealButton->IsActiveSelf()) return;
    specialDealButton->SetActive(false);
    UpdateSaleButton();
}

void HudWinController::ShowTravelingMerchantButton() {
    specialDealButton->SetActive(true);
    specialDealTimer->Object().SetActive(false);
    Extensions::SetUISpriteNameUsingXmlId(specialDealIcon, "traveling_merchant_hud");
    UpdateSaleButton();
}

// --- what moves beside the buttons

void HudWinController::SetParticlesActive(bool active) {
    saleFace->SetParticlesActive(active);
    // Remembered before the line below switches the glow off, so that resuming doesn't light a
    // glow that wasn't there. The plus follows the same flag because CheckForCrownSale switches
    // both together.
    if (!active) m_hadCrownSaleGlow = crownSaleGlow->IsActiveSelf();
    crownSaleGlow->SetActive(active && m_hadCrownSaleGlow);
    crownSalePlus->SetActive(active && m_hadCrownSaleGlow);
    specialDealGleam->SetActive(active);
    laypWin->SetParticlesActive(active);
}

}  // namespace game
