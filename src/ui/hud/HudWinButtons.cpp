/*
 * Connects the HUD's buttons to their actions. Init has BindTaps wrap the handlers through
 * SetHudTap, whose checks run at the moment of the tap: is the player at home, and is the war
 * still loading. A handler may then be stopped by a guided sequence that RailsMgr runs, and those
 * for the market and the crowns may go on to the offer wall. The panels that explain a figure
 * exclude one another, because opening one first closes them all. The account button goes through
 * ShowAccountButton, which keeps its visibility and the input filter in step.
 */
#include "app/Main.h"
#include "app/loading/RetryPopup.h"
#include "app/saving/MainSaving.h"
#include "battle/campaign/windows/CombatSelectWinController.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/InputFilter.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/settings/windows/WinMgrSettings.h"
#include "social/leagues/LeagueMgr.h"
#include "social/leagues/windows/LeaderboardWinController.h"
#include "social/war/windows/WarSeasonButton.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ButtonRepeater.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/layout/LayoutEditor.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/rules/UtilNames.h"

// The HUD's button handlers.
namespace game {
namespace {

void OpenMarketCategory(std::string_view category) {
    GameInputArbitrator::OnOpenWindow();
    WinMgr::ShowMarketCategory(category);
}

// The offer wall is shown to each player once.
void PlanOfferWall(std::string_view rail) {
    PlayerModel* player = Main::pm();
    // The local conditions come first: without a player, during a guided sequence or after an
    // earlier showing, neither the market nor AdMgr is asked.
    if (!player || RailsMgr::IsEnabled() || player->GetTotalStat(TagEnum::STAT_FTUE_OFFERWALL) > 0) return;
    if (!MarketWinController::IsOfferWallEnabled() || !AdMgr::CheckForOfferWall()) return;
    RailsMgr::Go(rail);
    // This count is what prevents a second showing: at 0 the check above lets the wall through, at
    // 1 it does not. It is saved at once, so that it does not depend on a later save.
    player->SimAdd(TagEnum::STAT_FTUE_OFFERWALL, 1);
    Main::SavePlayerModel();
}

void TapMarket() {
    // Only a running guided sequence that also forbids the store blocks the tap. The offer wall is
    // planned after the market has been shown.
    if (RailsMgr::IsEnabled() && RailsMgr::NoStore()) return;
    WinMgr::ShowMarket();
    PlanOfferWall("offerwall");
}

void TapAttack() {
    GameInputArbitrator::OnOpenWindow();
    if (RailsMgr::IsEnabled() && RailsMgr::NoBattle()) return;
    Analytics::BattleFunnelPvpEvent("battle", -1, 0);
    Analytics::BattleFunnelPveEvent("battle", {});
    // The window can be null. The funnel events have been sent by then, and the conditions of the
    // guided sequence are checked in either case.
    if (CombatSelectWinController* window = WinMgr::combatSelectWin()) window->Show();
    RailsMgr::CheckBattleWinFtueConditions();
}

void TapAlliance() {
    GameInputArbitrator::OnOpenWindow();
    if (WinMgr::IsActive(WindowId::AllianceWin))
        WinMgr::Hide(WindowId::AllianceWin);
    else
        WinMgr::Show(WindowId::AllianceWin);
}

void TapSettings() {
    WinMgr::ShowSettingsWin();
}

void TapCombatLog() {
    if (!RailsMgr::IsEnabled() || !RailsMgr::NoInbox()) WinMgr::ShowAttackHistoryWin();
}

void TapLeaderboard() {
    // The opposite of the other guards: a guided sequence blocks this button unless its current
    // step is the leaderboard.
    if (RailsMgr::IsEnabled() && !RailsMgr::IsLeaderboardStep()) return;
    GameInputArbitrator::OnOpenWindow();
    WinMgr::ShowLeaderboard(LeaderboardWinController::Tab::Last);
    // UpdateNotifications draws the leaderboard's mark from the league change, so opening the
    // leaderboard is what clears it.
    LeagueMgr::ClearLeagueChange();
}

void TapAddCrowns() {
    Analytics::GetEvent<PaymentEvent>().EnterFunnel("plus", "click_plus");
    GameInputArbitrator::OnOpenWindow();
    WinMgr::ShowPurchaseCrowns({});
    PlanOfferWall("offerwall_crownPurchaseWin");
}

void TapAddCitizens() {
    OpenMarketCategory(MarketWinController::CITIZENS);
}

void TapShield() {
    OpenMarketCategory(MarketWinController::TREATY);
    // The event is tied to the market's window, which is therefore looked up after the category
    // has been opened.
    Analytics::GetEvent<DialogEvent>(WinMgr::GetWindow(WindowId::marketWin)).ChangeTab(MarketWinController::TREATY);
}

void TapEditor() {
    if (RailsMgr::IsEnabled() && RailsMgr::NoMapEditor()) return;
    // A speed-up or a manual still in flight keeps the editor closed and tells the player to wait.
    // Both checks stand before CloseUIs, so a refused tap leaves the open windows as they are.
    if (GlobalVars::SpeedUpInFlight >= 1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_wait_map_editor"));
    if (GlobalVars::ManualsInFlight >= 1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_wait_map_editor"));
    GameInputArbitrator::OnOpenWindow();
    WinMgr::CloseUIs();
    LayoutEditor::StartMapEditorMode(false, false);
}

// While the alliance war loads its own screens, most buttons do nothing.
enum class WhileWarLoads : uint8_t { Waits, Works };

// The city's buttons stay visible while the player leaves for a battle, so taps are ignored away from home.
void SetHudTap(engine::SceneObject* button, std::string_view history, WhileWarLoads whileWarLoads,
               std::function<void()> action, bool worksInBattles = false) {
    // The closure outlives this call, so it holds copies. The copy of history is still only a
    // view: callers must pass text that lives as long as the button, as the literals in BindTaps
    // do.
    Util::SetOnClick(button, engine::Callback<>([=, action = std::move(action)] {
                         // Both conditions are read on every tap, not when the button is bound, so
                         // a change of mode needs no new binding. An ignored tap returns before
                         // the event history is written.
                         if (!worksInBattles && !Main::IsAtPeacefulHome()) return;
                         if (GlobalVars::worldWarLoadingUI && whileWarLoads == WhileWarLoads::Waits) return;
                         if (!history.empty()) DBG::AddEventHistory(history);
                         action();
                     }));
}

}  // namespace

void HudWinController::Init() {
    laypWin->Init();
    BindTaps();
    WinMgr::SetAddButtons(addCitizensButton, addCrownsButton);
    actionWin->Init();
    m_advisorHold = buildingRecButton->AddComponent<ButtonRepeater>();
    m_advisorHold->SetRate(0.1);
    // Update returns at once until this is set, so it stays last, after the panels are initialized
    // and the advisor's repeater exists.
    m_initialized = true;
}

// The buttons are parts of the HUD, so none outlives it.
void HudWinController::BindTaps() {
    using enum WhileWarLoads;
    SetHudTap(marketButton, "hud_market_click", Waits, TapMarket);
    SetHudTap(attackButton, "hud_attack_click", Waits, TapAttack);
    SetHudTap(allianceButton, "hud_alliance_click", Works, TapAlliance);
    // The one binding that passes true: ShowSettingsOnly leaves this button visible in visits,
    // attacks and replays, where it has to react.
    SetHudTap(settingsButton, "hud_settings_click", Waits, TapSettings, true);
    SetHudTap(combatLogButton, "hud_combatlog_click", Waits, TapCombatLog);
    SetHudTap(leaderboardButton, "hud_leaderboard_click", Waits, TapLeaderboard);
    SetHudTap(addCrownsButton, "hud_addcrowns_click", Works, TapAddCrowns);
    SetHudTap(addCitizensButton, "hud_addcits_click", Works, TapAddCitizens);
    SetHudTap(shieldButton, "hud_shield_click", Waits, TapShield);
    SetHudTap(editorButton, "hud_editor_click", Waits, TapEditor);
    SetHudTap(vipButton, "hud_vip_click", Works, [this] { OnVip(); });
    SetHudTap(inventoryButton, "hud_inventory_click", Waits, [this] { OnInventory(); });
    SetHudTap(specialDealButton, "hud_specialDealButton_click", Waits, [this] { OnSpecialDeal(); });
    SetHudTap(saleButton, "hud_saleButton_click", Waits, [this] { OnSale(); });
    // With an empty name the tap leaves no entry in the event history; the action runs all the
    // same.
    SetHudTap(buildingRecButton, {}, Waits, [this] { OnAdvisor(); });
    SetHudTap(worldWarButton, {}, Works, [this] { OnWorldWar(); });
    SetHudTap(warSeasonButton, {}, Works, [this] { warSeasonButton->GetComponent<WarSeasonButton>()->OnClick(); });
    SetHudTap(googlePlayButton, {}, Works, [this] { OnAccount(); });
    SetHudTap(playerButton, {}, Works, [this] { ToggleDetails(*playerDetails, TagEnum::XPWin); });
    SetHudTap(buildersWin, {}, Works, [this] { ToggleDetails(*builderDetails, TagEnum::BuildersWin); });
    SetHudTap(&gold->Object(), {}, Works, [this] { OnResource(TagEnum::GOLD); });
    SetHudTap(&food->Object(), {}, Works, [this] { OnResource(TagEnum::FOOD); });
    SetHudTap(&oil->Object(), {}, Works, [this] { OnResource(TagEnum::OIL); });
    SetHudTap(crownsWin, {}, Works, [this] { OnResource(TagEnum::GEMS); });
}

void HudWinController::ShowBarracks() {
    // Without a barracks the call does nothing.
    if (const auto barracks = TagQuery::First(TagEnum::barracks)) WinMgr::ShowTrainTroops(*barracks, false);
}

// --- the panels that explain a figure; a second tap closes them again

void HudWinController::ToggleDetails(DetailsWinController& panel, TagEnum content) {
    // Has to be read before ClearDetailWins, which hides this panel along with the others;
    // afterwards it would be false each time and a second tap would reopen the panel.
    const bool wasShown = panel.Object().IsActiveSelf();
    WinMgr::Hide(WindowId::AdvisorWin);  // it would cover a part
    ClearDetailWins();
    if (wasShown) return;
    panel.Object().SetActive(true);
    panel.SetLabelTag(content);
}

void HudWinController::OnResource(TagEnum resource) {
    // One panel serves all four resources, so being open is not enough to count as a second tap.
    // With gold explained, a tap on food finds GOLD as the former value and shows food instead;
    // another tap on food finds FOOD and closes the panel. The exchange stands on the left of the
    // && so that the new resource is remembered even while the panel is hidden.
    const bool wasShown =
        std::exchange(m_explainedResource, resource) == resource && resourceDetails->Object().IsActiveSelf();
    WinMgr::Hide(WindowId::AdvisorWin);
    ClearDetailWins();
    if (wasShown) return;
    resourceDetails->Object().SetActive(true);
    resourceDetails->detailsLabel->SetText(Util::GetHelpInfo(resource));
}

// --- the publisher's account: a player with a city on another device can skip the tutorial

bool HudWinController::CanConnectAccount() {
    return SocialNetworkMgr::IsAvailable(SocialNetwork::HVKITE) &&
           !SocialNetworkMgr::IsConnectedTo(SocialNetwork::HVKITE);
}

// It can be tapped also while a guided sequence waits for something else.
void HudWinController::ShowAccountButton(bool show) {
    // Update calls this every frame; the early return limits changes of the input filter to real
    // changes of visibility.
    if (googlePlayButton->IsActiveSelf() == show) return;
    auto* area = googlePlayButton->GetComponent<engine::TouchArea>();
    show ? InputFilter::Whitelist(area) : InputFilter::Blacklist(area);
    googlePlayButton->SetActive(show);
}

void HudWinController::OnAccount() {
    if (SocialNetworkMgr::IsConnectedTo(SocialNetwork::HVKITE)) return;
    ShowAccountButton(false);
    // The answer may arrive after the HUD is gone, so the callback holds a Ref and tests it before
    // use. The error popup does not need the HUD and appears regardless.
    SocialNetworkMgr::ConnectTo(SocialNetwork::HVKITE, [hud = engine::Ref(this)](bool success, int32_t errorCode) {
        constexpr int32_t CANCELLED_BY_PLAYER = 10006;
        if (success) return;
        // A player who cancelled gets no error message, but the button returns as after any other
        // failure.
        if (errorCode != CANCELLED_BY_PLAYER)
            ShowRetryPopup("error_connection_title", "error_connection_body", Main::pid(), [] {});
        if (hud) hud->ShowAccountButton(true);
    });
}

}  // namespace game
