/*
 * Decides what a player sees after a login. PrepareUIForInitialLogin goes through the candidates
 * by priority and stops at the first that applies: a broken battle, the missing name, a deep link,
 * an unsaved layout, then offers or the alliance's daily window. Offers carry a callback that
 * opens the next greeting when they close. The report of a broken battle waits in the shared state
 * until this chain takes it.
 */
#include "app/Main.h"
#include "app/lifecycle/MainPause.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "liveops/events/EventConfig.h"
#include "liveops/offers/OfferSync.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilCamera.h"

// The windows shown after a login: either one only, or several in turn.
namespace game::WinMgr {
namespace {

// A player without a name is asked for one after the first age.
bool IsNameWanted(const PlayerModel& player) {
    // An age of 1 isn't enough, from 2 on the player is asked. The tutorial and running rails put
    // the question off.
    return !player.HasName() && !player.IsInFTUE() && !RailsMgr::IsEnabled() && player.GetAge() > 1;
}

// Needs a promo or a sale, and a player who may see it. A promo window already open as the daily
// popup counts as shown.
bool HasOffersToShow(PlayerModel& player) {
    if (GlobalVars::PromoHashes.empty() && GlobalVars::SaleHashes.empty()) return false;
    const PromoWinController* promo = promoWin(Load::Never);
    return player.CanSeePromo() && !(promo && promo->isOpenAsDailyPopup);
}

void PanToMerchant() {
    constexpr float PAUSE_SECONDS = 0.4f;
    Util::WaitSeconds(PAUSE_SECONDS, [] { Util::VisitTravelingMerchant(ShowEventWin); });
}

// Picks one follower: the merchant if due, else a valid event, else the alliance's daily window.
Action WhatFollowsOffers() {
    if (Util::IsTravelingMerchantDue()) return PanToMerchant;
    return EventConfig::DoesValidEventExist() ? ShowEventWin : ShowDailyAllianceWin;
}

void ShowOffersOfLogin() {
    RailsMgr::Finish();
    // PrepareUIForDefaultPlay would start the storage warning from this flag, so clearing it keeps
    // the warning from following the offers.
    State().showCommandPostOverflowFTUE = false;
    // What follows is chosen now and not when the offers close.
    ShowPromoWin({.fromAgeUpDeal = PromoConfig::IsAgeUpDealActive(),
                  .closeCallBack = WhatFollowsOffers(),
                  .fromTravelingMerchant = GlobalVars::TravelingMerchantIsActive,
                  .fromTreasurePass = GlobalVars::TreasurePassPromoWinActive});
    // Asked after opening, because the tab, splash and package are read from the window. If it
    // didn't load, nothing is reported.
    if (const PromoWinController* promo = promoWin(Load::Never))
        Analytics::GetEvent<MultiwinEvent>().Open(promo->GetCurrentTabGroup(), MultiwinEvent::Source::login,
                                                  promo->GetCurrentSplashURL(), promo->GetCurrentPackageId());
}

}  // namespace

// During the initial login the usual action is dropped in favour of the next greeting.
Action AfterOffer(Action usual) {
    return IsInitialLogin() ? WhatFollowsOffers() : std::move(usual);
}

// Replaces an earlier report. Parts without content are left out: with 3 troops lost, no loot and
// some loot without room, the text has the body, the troops and the loot without room.
void ReportBrokenBattle(int32_t troopsLost, const std::string& loot, const std::string& lootWithoutRoom) {
    std::string& report = State().brokenBattle;
    report = MiscMessageMgr::GetWithLoc("battle_broken_body");
    if (troopsLost > 0) report += "\n" + MiscMessageMgr::GetWithLoc("battle_broken_troops", troopsLost);
    if (!loot.empty()) report += "\n" + MiscMessageMgr::GetWithLoc("battle_broken_loot", loot);
    if (!lootWithoutRoom.empty())
        report += "\n" + MiscMessageMgr::GetWithLoc("battle_loot_no_room") + ": " + lootWithoutRoom;
}

void PrepareUIForInitialLogin() {
    if (HudWinController* hud = IsInWorldWar() ? nullptr : hudWin()) hud->PrepareUIForDefaultPlay();
    PlayerModel* player = Main::pm();
    // Comes before the report is taken, so without a player it stays for a later call.
    if (!player) return;
    // The exchange empties the stored report. Both buttons call this function again, which then
    // finds none and goes on to the next candidate; without the exchange the popup would return
    // forever.
    if (const std::string report = std::exchange(State().brokenBattle, {}); !report.empty())
        return Util::GenericPopup(MiscMessageMgr::GetWithLoc("battle_broken_title"), report, PrepareUIForInitialLogin,
                                  PrepareUIForInitialLogin);
    if (IsNameWanted(*player)) return ShowPickNameWin(false);
    if (DeepLinkHandler::HasDeepLinkAction()) return DeepLinkHandler::ProcessDeepLink();
    if (Main::HasUnsavedLayout()) return;  // its question comes next, and its editor would open below the offers
    if (!OfferSync::isTakingPart) return ShowDailyAllianceWin();
    // Either check ends the chain when it gives true, and the sale isn't checked after a daily
    // popup.
    if (player->CheckShowDailyPopup() || player->CheckConditionalSaleStatus(false)) return;
    if (!HasOffersToShow(*player)) return ShowDailyAllianceWin();
    ShowOffersOfLogin();
}

}  // namespace game::WinMgr
