/*
 * Handles taps and holds on the HUD buttons that must decide something before a window opens. Each
 * handler checks what the player is doing, picks a target such as the VIP store or the VIP window,
 * and reports to analytics where offers are concerned. The alliance war is the one that waits: it
 * loads data first and continues in a callback, where the conditions are tested again. The war's
 * notification and the inventory's visibility are kept up to date here too.
 */
#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "liveops/merchant/windows/WinMgrMerchant.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/VipBonusConfig.h"
#include "liveops/store/VipData.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/events/StoreEvents.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/ButtonRepeater.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The HUD's buttons that do more than open a window: offers, the advisor, the alliance war, the inventory.
namespace game {
namespace {

// A player who knows the store is taken straight to its new goods.
bool ShouldGoDirectlyToVipStore() {
    return VipBonusConfig::CurrentLevel() >= 1 && !VipData::HasSeenVipStoreSinceLastRefresh() &&
           Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_VIP_INTRO) > 0;
}

// Asked twice by OnWorldWar, before the load and after it, because a battle, a replay or the map
// editor may start in between.
bool CanLoadWorldWar() {
    return !GlobalVars::inFindingNextMatch && !GlobalVars::inStartPlayerAttack && !GlobalVars::isInBattleCompletion() &&
           !GlobalVars::isInBattle() && !GlobalVars::isInReplayInitialization && !GlobalVars::inMapEditorMode;
}

// Zero covers all cases in which the player can't attack: another day of the war, an observer, the
// grace period. The notification treats zero as nothing to show.
int32_t CountWarAttacksLeft() {
    if (WorldWarMgr::GetState() != WorldWarState::BATTLE_DAY || WorldWarMgr::IsObserver() ||
        WorldWarMgr::InGracePeriod())
        return 0;
    return WorldWarMgr::GetAttacksLeft();
}

bool CanLeaveGoals() {
    // The window is fetched without loading it. One that doesn't exist or is hidden can't hold the
    // player back; an open one must let both of its panels close.
    AchieveGoalsWinController* goals = WinMgr::achieveGoalsWin(Load::Never);
    if (!goals || !goals->Object().IsActiveSelf()) return true;
    return goals->questWin().CanClose() && goals->achievementWin().CanClose();
}

void VisitMerchant(EntityController& merchant) {
    merchant.CanHarvest() ? merchant.DoHarvest({}) : WinMgr::ShowTravelingMerchantWin({});
}

}  // namespace

// --- offers

void HudWinController::OnVip() {
    WinMgr::HideChatWin();
    // The store is tried only for players who qualify, and its result tells whether it opened. If
    // it didn't, the main VIP window is shown, and the event below reports the one that was really
    // opened.
    const bool isInStore = ShouldGoDirectlyToVipStore() && WinMgr::ShowVipStore();
    if (!isInStore) WinMgr::ShowVipWin({});
    Analytics::GetEvent<VipEvent>().OpenWindow(isInStore ? VipEvent::TabGroup::STORE : VipEvent::TabGroup::MAIN,
                                               VipEvent::Source::PLAYER_OPENED);
}

void HudWinController::OnSale() {
    saleFace->OnTapped();
    UpdateSaleButton();
    GlobalVars::HasOpenedMultipopDrawer = true;
    WinMgr::ShowPromoWin({.fromAgeUpDeal = PromoConfig::IsAgeUpDealActive(), .setupFromPopupPriority = true});
    PromoWinController::SendEnterFunnelAnalytics("click_sale_hud");
}

// While the travelling merchant is in the city, the button is his.
void HudWinController::OnSpecialDeal() {
    // The city is searched at the moment of the tap, and a merchant found there takes precedence
    // over any deal whose id is still stored.
    if (const auto merchant = TagQuery::FirstOfKind(TagEnum::traveling_merchant)) return VisitMerchant(*merchant);
    GlobalVars::HasOpenedMultipopDrawer = true;
    WinMgr::ShowPromoWin({.fromSpecialDeal = true, .specialDealID = m_specialDealID});
    // The window opens even if the id has no config; only the event that needs the package key is
    // skipped then.
    if (const SpecialDealConfig* deal = SpecialDealConfig::Get(m_specialDealID))
        Analytics::GetEvent<MultiwinEvent>().Open(MultiwinEvent::TabGroup::sales, MultiwinEvent::Source::player_open,
                                                  "special_deal", ToText(deal->packageKey));
    PromoWinController::SendEnterFunnelAnalytics("click_special_deal_hud");
}

// --- the advisor

void HudWinController::CheckEnableAdvisor(int32_t townHallLevel) {
    // Either condition is enough: a town hall of level 1 still shows the button once the player is
    // in age 2. Before the player is loaded, the level alone decides.
    buildingRecButton->SetActive(townHallLevel >= 2 || (Main::pm() && Main::pm()->GetAge() >= 2));
}

void HudWinController::OnAdvisor() {
    // A tap does nothing while the hold is active, while an open goals panel refuses to close, or
    // while a running rail forbids the advisor.
    if (m_advisorHold->IsActive() || !CanLeaveGoals() || (RailsMgr::IsEnabled() && RailsMgr::NoAdvisor())) return;
    WinMgr::HideAdvisor();
    WinMgr::ShowShowMeWin({.advisor = true});
}

void HudWinController::FollowAdvisorHold() {
    if (!m_advisorHold->IsClickReady() || m_advisorHold->IsActive()) return;
    // Registered before the checks below, so a hold that they turn down counts as handled too.
    m_advisorHold->RegisterClick();
    if (!GlobalVars::AdvisorEnabled || RailsMgr::IsEnabled()) return;
    GameInputArbitrator::OnOpenWindow();  // a selected building's buttons would cover the panel
    WinMgr::Show(WindowId::AdvisorWin);
}

// --- the alliance war

void HudWinController::OnWorldWar() {
    if (!CanLoadWorldWar()) return;
    // While this is set, the side column's buttons ignore taps, so no other window opens from
    // there during the load.
    GlobalVars::worldWarLoadingUI = true;
    WinMgr::ShowSavingAnimation();
    // The HUD may be gone when the data arrives, so it is held by a reference that can be tested
    // instead of a bare this.
    WorldWarMgr::ButtonLoadData([hud = engine::Ref(this)] {
        // Both signs of loading are taken back before any return below. Otherwise the side buttons
        // would stay dead after a load whose result isn't used.
        GlobalVars::worldWarLoadingUI = false;
        WinMgr::HideSavingAnimation();
        if (!Main::IsAtPeacefulHome() || !CanLoadWorldWar()) return;  // the player has begun something else meanwhile
        GameInputArbitrator::OnOpenWindow();
        WinMgr::ShowWorldWar(false);
        if (!hud || WorldWarMgr::GetState() != WorldWarState::PLANNING_DAY) return;
        // Opening the war on planning day counts as having seen the news, so the "!" is taken
        // away.
        hud->m_showPlanningNotif = false;
        hud->UpdateWorldWarNotifPanel();
    });
}

void HudWinController::UpdateWorldWarNotifPanel() {
    const bool isNews = m_showPlanningNotif && WorldWarMgr::GetState() == WorldWarState::PLANNING_DAY;
    const int32_t attacks = CountWarAttacksLeft();
    worldWarNotifPanel->SetActive(isNews || attacks >= 1);
    // A number of attacks takes the place of the mark: two attacks left show "2", while news alone
    // shows "!".
    worldWarNotifLabel->SetText(attacks >= 1 ? std::to_string(attacks) : "!");
}

// --- the inventory

void HudWinController::OnInventory() {
    // The button is a toggle, with the object's active state as the only record of whether the
    // inventory is open.
    if (inventoryWin->Object().IsActiveSelf()) return CloseInventoryWin();
    WinMgr::CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    inventoryWin->Object().SetActive(true);
    inventoryWin->Show();
}

void HudWinController::UpdateInventoryWin() {
    // A closed inventory isn't refreshed; OnInventory calls Show when it opens.
    if (inventoryWin->Object().IsActiveSelf()) inventoryWin->UpdateUI();
}

void HudWinController::CloseInventoryWin() {
    inventoryWin->Object().SetActive(false);
}

void HudWinController::OnHomeTap() {
    ClearDetailWins();
    CloseInventoryWin();
    WinMgr::Hide(WindowId::AdvisorWin);
}

}  // namespace game
