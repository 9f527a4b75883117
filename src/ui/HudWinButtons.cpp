#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "engine/Pending.h"
#include "engine/ui/Widgets.h"
#include "liveops/AdMgr.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "presentation/GameInputArbitrator.h"
#include "progression/RailsMgr.h"
#include "social/LeagueMgr.h"
#include "ui/ActionWinController.h"
#include "ui/DetailsWinController.h"
#include "ui/GlobalMessage.h"
#include "ui/HudWinController.h"
#include "ui/MapEditorWinController.h"
#include "ui/MarketWinController.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgr.h"
#include "ui/WinMgrMarket.h"
#include "world/EntityController.h"
#include "world/UtilNames.h"

// What a tap on each of the HUD's buttons does, and the marks on them.
namespace game {
namespace {

void OpenHudWindow(WindowId window) {
    GameInputArbitrator::OnOpenWindow();
    WinMgr::Show(window);
}

// While the alliance war loads its own screens, the buttons do nothing.
bool BeginHudClick(const char* name) {
    if (GlobalVars::worldWarLoadingUI) return false;
    DBG::AddEventHistory(name);
    return true;
}

void OpenMarketCategory(const char* history, const char* category) {
    if (!BeginHudClick(history) || (RailsMgr::IsEnabled() && RailsMgr::NoStore())) return;
    GameInputArbitrator::OnOpenWindow();
    WinMgr::ShowMarketCategory(category);
}

void SetHudMark(engine::SceneObject& panel, bool show, const std::string& text) {
    panel.SetActive(show);
    if (!show) return;
    const engine::SceneObject* label = panel.FindDescendant("notifLabel");
    if (auto* notifLabel = label ? label->GetComponent<engine::Label>() : nullptr) notifLabel->SetText(text);
}

void PlanOfferWall(std::string_view rail) {
    PlayerModel* player = Main::pm();
    if (!player || RailsMgr::IsEnabled() || !AdMgr::CheckForOfferWall()) return;
    if (player->GetTotalStat(TagEnum::STAT_FTUE_OFFERWALL) > 0) return;
    RailsMgr::Go(rail);
    player->SimAdd(TagEnum::STAT_FTUE_OFFERWALL, 1);
    Main::SavePlayerModel();
}

}  // namespace

void HudWinController::Init() {
    const auto bind = [this](engine::SceneObject* button, auto handler) {
        Util::SetOnClick(button, engine::Callback<>(this, handler));
    };
    bind(marketButton, [this] { OnMarket(); });
    bind(attackButton, [this] { OnAttack(); });
    bind(allianceButton, [] {
        DBG::AddEventHistory("hud_alliance_click");
        OpenHudWindow(WindowId::AllianceWin);
    });
    bind(settingsButton, [] {
        if (BeginHudClick("hud_settings_click")) OpenHudWindow(WindowId::settingsWin);
    });
    bind(combatLogButton, [this] { OnCombatLog(); });
    bind(leaderboardButton, [this] { OnLeaderboard(); });
    bind(editorButton, [this] { OnEditor(); });
    bind(addCrownsButton, [this] { OnAddCrowns(); });
    bind(addCitizensButton, [] { OpenMarketCategory("hud_addcits_click", MarketWinController::CITIZENS); });
    bind(shieldButton, [] { OpenMarketCategory("hud_shield_click", MarketWinController::TREATY); });
    bind(playerButton, [this] { OnPlayer(); });
    bind(buildersWin, [this] { OnBuilders(); });
    bind(&gold->Object(), [this] { OnResource(TagEnum::GOLD); });
    bind(&food->Object(), [this] { OnResource(TagEnum::FOOD); });
    bind(&oil->Object(), [this] { OnResource(TagEnum::OIL); });
    bind(crownsWin, [this] { OnResource(TagEnum::GEMS); });
    WinMgr::SetAddButtons(addCitizensButton, addCrownsButton);
    actionWin->Init();
    m_initialized = true;
}

void HudWinController::OnMarket() {
    if (!BeginHudClick("hud_market_click") || (RailsMgr::IsEnabled() && RailsMgr::NoStore())) return;
    WinMgr::ShowMarket();
    PlanOfferWall("offerwall");
}

void HudWinController::OnAttack() {
    if (!BeginHudClick("hud_attack_click")) return;
    GameInputArbitrator::OnOpenWindow();
    if (RailsMgr::IsEnabled() && RailsMgr::NoBattle()) return;
    PENDING("analytics: the way into a battle begins");
    WinMgr::Show(WindowId::combatSelectWin);
    RailsMgr::CheckBattleWinFtue();
}

void HudWinController::OnCombatLog() {
    if (!BeginHudClick("hud_combatlog_click") || (RailsMgr::IsEnabled() && RailsMgr::NoInbox())) return;
    OpenHudWindow(WindowId::attackHistoryWin);
}

void HudWinController::OnLeaderboard() {
    if (!BeginHudClick("hud_leaderboard_click") || (RailsMgr::IsEnabled() && !RailsMgr::IsAtLeaderboard())) return;
    OpenHudWindow(WindowId::leaderboardWin);
    LeagueMgr::ClearLeagueChange();
}

void HudWinController::OnEditor() {
    if (!BeginHudClick("hud_editor_click") || (RailsMgr::IsEnabled() && RailsMgr::NoMapEditor())) return;
    if (GlobalVars::SpeedUpInFlight >= 1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_wait_map_editor"));
    if (GlobalVars::ManualsInFlight >= 1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_wait_map_editor"));
    GameInputArbitrator::OnOpenWindow();
    WinMgr::CloseUIs(true, true);
    MapEditorWinController::StartMapEditorMode(false, false);
}

void HudWinController::OnAddCrowns() {
    DBG::AddEventHistory("hud_addcrowns_click");
    OpenHudWindow(WindowId::purchaseCrownWin);
    PlanOfferWall("offerwall_crownPurchaseWin");
}

// A second tap closes the panel again.
bool HudWinController::ToggleDetails(DetailsWinController& panel) {
    const bool show = !panel.Object().IsActiveSelf();
    ClearDetailWins();
    panel.Object().SetActive(show);
    return show;
}

void HudWinController::OnPlayer() {
    if (ToggleDetails(*playerDetails)) playerDetails->SetLabelTag(TagEnum::XPWin);
}

void HudWinController::OnBuilders() {
    if (ToggleDetails(*builderDetails)) builderDetails->SetLabelTag(TagEnum::BuildersWin);
}

void HudWinController::OnResource(TagEnum resource) {
    if (std::exchange(m_explainedResource, resource) != resource) resourceDetails->Object().SetActive(false);
    if (ToggleDetails(*resourceDetails)) resourceDetails->detailsLabel->SetText(Util::GetHelpInfo(resource));
}

void HudWinController::ShowBarracks() {
    PENDING("army: the window in which the first barracks trains troops");
}

void HudWinController::Update(float seconds) {
    if (!m_initialized || !Main::pm() || !Main::IsAtPeacefulHome()) return;
    for (HudCounter* counter : {gold.Get(), food.Get(), oil.Get()}) counter->Follow(seconds);
    UpdateShieldTimer();
    UpdateNotifications();
    CheckDefenseLogSequence();
    UpdateDealTimer();
    UpdateCrest();
    UpdateClaimSigns();
}

void HudWinController::UpdateNotifications() {
    constexpr int32_t MOST = 99;
    const PlayerModel& player = *Main::pm();
    const Player* account = Main::player();
    const int32_t newGoods = player.AnyTabNotificationActive() ? MarketWinController::GetNotifPanelTotal() : 0;
    SetHudMark(*marketNotifPanel, newGoods > 0, std::to_string(newGoods));
    leaderboardNotifPanel->SetActive(LeagueMgr::GetLeagueChange());
    const int32_t unseen = player.GetUnseenDefenseHistories() + (account ? account->unseenMailCount : 0);
    SetHudMark(*attackNotifPanel, unseen >= 1, "!");
    const int32_t items = account ? account->inventoryCount : 0;
    SetHudMark(*inventoryNotifPanel, items >= 1, std::to_string(std::min(items, MOST)));
    constexpr int32_t MANY_VIDEOS = 10;
    const int32_t videos = PlayerModel::GetRemainingDailyVideoCount();
    SetHudMark(*dailyVideoNotifPanel, videos >= 1, videos >= MANY_VIDEOS ? "9+" : std::to_string(videos));
    PENDING("alliance war: its season's button; friends: the mark that some can be recruited");
    PENDING("offers and accounts at the publisher: what their parts of the HUD show, and do when tapped");
}

// The first attack that a new player has suffered is explained.
void HudWinController::CheckDefenseLogSequence() {
    PlayerModel& player = *Main::pm();
    if (!GlobalVars::isWorldFinishedPopulating || RailsMgr::IsEnabled() || player.GetUnseenDefenseHistories() < 1 ||
        player.GetTotalStat(TagEnum::STAT_FTUE_DEFENSE_LOG) > 0 || !TagQuery::FirstOfKind(TagEnum::town_hall))
        return;
    PENDING("nations: not while the town hall lets the player choose one");
    RailsMgr::Go("defense_log");
    player.SimAdd(TagEnum::STAT_FTUE_DEFENSE_LOG, 1);
    Main::SavePlayerModel();
}

}  // namespace game
