/*
 * Connects the HUD's buttons to what they do. Init binds them all: those in HUD_TAPS go through
 * RunHudTap, which may refuse the tap while the alliance war loads, notes it in the event history
 * and then calls the row's function. Several of these functions ask RailsMgr first, so that a
 * guided sequence can block them. The other buttons are bound directly, to the panels that explain
 * a figure, to the account or to the war season.
 */
#include "app/Main.h"
#include "app/RetryPopup.h"
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "engine/Pending.h"
#include "engine/ui/Widgets.h"
#include "liveops/AdMgr.h"
#include "player/PlayerModel.h"
#include "presentation/GameInputArbitrator.h"
#include "presentation/InputFilter.h"
#include "progression/RailsMgr.h"
#include "services/Analytics.h"
#include "services/SocialNetworkMgr.h"
#include "social/LeagueMgr.h"
#include "social/WarSeasonButton.h"
#include "ui/GlobalMessage.h"
#include "ui/HudWinController.h"
#include "ui/MapEditorWinController.h"
#include "ui/MarketWinController.h"
#include "ui/UtilWidgets.h"
#include "ui/WinMgrMarket.h"
#include "ui/WinMgrShowing.h"
#include "world/EntityController.h"
#include "world/UtilNames.h"

// What a tap on each of the HUD's buttons does.
namespace game {
namespace {

void OpenHudWindow(WindowId window) {
    GameInputArbitrator::OnOpenWindow();
    WinMgr::Show(window);
}

void OpenMarketCategory(std::string_view category) {
    GameInputArbitrator::OnOpenWindow();
    WinMgr::ShowMarketCategory(category);
}

// The offer wall is shown to each player once.
void PlanOfferWall(std::string_view rail) {
    PlayerModel* player = Main::pm();
    // The stat is what makes this happen once: it is raised below, so any later call stops here. A
    // running guided sequence also stops it, so the new one can't replace it.
    if (!player || RailsMgr::IsEnabled() || player->GetTotalStat(TagEnum::STAT_FTUE_OFFERWALL) > 0) return;
    if (!MarketWinController::IsOfferWallEnabled() || !AdMgr::CheckForOfferWall()) return;
    RailsMgr::Go(rail);
    player->SimAdd(TagEnum::STAT_FTUE_OFFERWALL, 1);
    // Saved at once, so that the raised stat is not left to a later save.
    Main::SavePlayerModel();
}

void TapMarket() {
    if (RailsMgr::IsEnabled() && RailsMgr::NoStore()) return;
    WinMgr::ShowMarket();
    PlanOfferWall("offerwall");
}

void TapAttack() {
    GameInputArbitrator::OnOpenWindow();
    if (RailsMgr::IsEnabled() && RailsMgr::NoBattle()) return;
    Analytics::BattleFunnelPvpEvent("battle", -1, 0);
    Analytics::BattleFunnelPveEvent("battle", {});
    WinMgr::Show(WindowId::combatSelectWin);
    RailsMgr::CheckBattleWinFtueConditions();
}

void TapAlliance() {
    // The button is a switch: it opens the window when that is closed and hides it when it is
    // open.
    if (!WinMgr::IsActive(WindowId::AllianceWin)) return OpenHudWindow(WindowId::AllianceWin);
    GameInputArbitrator::OnOpenWindow();
    WinMgr::Hide(WindowId::AllianceWin);
}

void TapSettings() {
    WinMgr::Show(WindowId::settingsWin);
}

void TapCombatLog() {
    if (!RailsMgr::IsEnabled() || !RailsMgr::NoInbox()) OpenHudWindow(WindowId::attackHistoryWin);
}

void TapLeaderboard() {
    // During a guided sequence the button works only in the step that is about the leaderboard.
    if (RailsMgr::IsEnabled() && !RailsMgr::IsLeaderboardStep()) return;
    OpenHudWindow(WindowId::leaderboardWin);
    LeagueMgr::ClearLeagueChange();
}

void TapAddCrowns() {
    Analytics::EnterFunnel("plus", "click_plus", {});
    OpenHudWindow(WindowId::purchaseCrownWin);
    PlanOfferWall("offerwall_crownPurchaseWin");
}

void TapAddCitizens() {
    OpenMarketCategory(MarketWinController::CITIZENS);
}

void TapShield() {
    OpenMarketCategory(MarketWinController::TREATY);
    Analytics::ChangeTab("MarketWin", MarketWinController::TREATY);
}

void TapEditor() {
    if (RailsMgr::IsEnabled() && RailsMgr::NoMapEditor()) return;
    // Both counters must be below 1 before the editor starts. The checks stand before CloseUIs, so
    // a refused tap shows its message and leaves open windows as they are.
    if (GlobalVars::SpeedUpInFlight >= 1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_wait_map_editor"));
    if (GlobalVars::ManualsInFlight >= 1)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_wait_map_editor"));
    GameInputArbitrator::OnOpenWindow();
    WinMgr::CloseUIs(true, true);
    MapEditorWinController::StartMapEditorMode(false, false);
}

// While the alliance war loads its own screens, most buttons do nothing.
enum class WhileWarLoads : uint8_t { Waits, Works };

// One row for each button: the member that holds it, the text for the event history, whether it
// works while the war loads, and what it does.
struct HudTap {
    HudWinController::Part HudWinController::*button;
    const char* history;
    WhileWarLoads whileWarLoads;
    void (*action)();
};
constexpr HudTap HUD_TAPS[] = {
    {&HudWinController::marketButton, "hud_market_click", WhileWarLoads::Waits, TapMarket},
    {&HudWinController::attackButton, "hud_attack_click", WhileWarLoads::Waits, TapAttack},
    {&HudWinController::allianceButton, "hud_alliance_click", WhileWarLoads::Works, TapAlliance},
    {&HudWinController::settingsButton, "hud_settings_click", WhileWarLoads::Waits, TapSettings},
    {&HudWinController::combatLogButton, "hud_combatlog_click", WhileWarLoads::Waits, TapCombatLog},
    {&HudWinController::leaderboardButton, "hud_leaderboard_click", WhileWarLoads::Waits, TapLeaderboard},
    {&HudWinController::addCrownsButton, "hud_addcrowns_click", WhileWarLoads::Works, TapAddCrowns},
    {&HudWinController::addCitizensButton, "hud_addcits_click", WhileWarLoads::Works, TapAddCitizens},
    {&HudWinController::shieldButton, "hud_shield_click", WhileWarLoads::Waits, TapShield},
    {&HudWinController::editorButton, "hud_editor_click", WhileWarLoads::Waits, TapEditor},
};

void RunHudTap(const HudTap& tap) {
    // A tap refused here leaves no trace in the event history, since the entry is made after this
    // check.
    if (GlobalVars::worldWarLoadingUI && tap.whileWarLoads == WhileWarLoads::Waits) return;
    DBG::AddEventHistory(tap.history);
    tap.action();
}

}  // namespace

void HudWinController::Init() {
    const auto bind = [this](engine::SceneObject* button, auto handler) {
        Util::SetOnClick(button, engine::Callback<>(this, handler));
    };
    // The handlers keep a reference to their row. That holds because HUD_TAPS has static storage
    // and outlives them; a local table would leave them dangling.
    for (const HudTap& tap : HUD_TAPS) bind(this->*tap.button, [&tap] { RunHudTap(tap); });
    bind(playerButton, [this] { ToggleDetails(*playerDetails, TagEnum::XPWin); });
    bind(buildersWin, [this] { ToggleDetails(*builderDetails, TagEnum::BuildersWin); });
    bind(&gold->Object(), [this] { OnResource(TagEnum::GOLD); });
    bind(&food->Object(), [this] { OnResource(TagEnum::FOOD); });
    bind(&oil->Object(), [this] { OnResource(TagEnum::OIL); });
    bind(crownsWin, [this] { OnResource(TagEnum::GEMS); });
    bind(googlePlayButton, [this] { OnAccount(); });
    bind(warSeasonButton, [] { WarSeasonButton::OnClick(); });
    PENDING("offers, valued customers, the alliance war, the inventory, the side panel: their buttons and set-up");
    WinMgr::SetAddButtons(addCitizensButton, addCrownsButton);
    actionWin->Init();
    m_initialized = true;
}

void HudWinController::ShowBarracks() {
    // Without barracks in the city nothing opens.
    if (const auto barracks = TagQuery::First(TagEnum::barracks)) WinMgr::ShowTrainTroops(*barracks, false);
}

// --- the panels that explain a figure; a second tap closes them again

void HudWinController::ToggleDetails(DetailsWinController& panel, TagEnum content) {
    // Must be read before ClearDetailWins, which hides this panel too; read later it would always
    // be false, and a second tap could not close it.
    const bool wasShown = panel.Object().IsActiveSelf();
    ClearDetailWins();
    if (wasShown) return;
    panel.Object().SetActive(true);
    panel.SetLabelTag(content);
}

void HudWinController::OnResource(TagEnum resource) {
    // All resources share one panel, so being visible isn't enough to close it. If gold is shown
    // and food is tapped, the exchange returns GOLD, wasShown is false, and the panel opens again
    // with the text for food. A second tap on food finds FOOD and closes it.
    const bool wasShown =
        std::exchange(m_explainedResource, resource) == resource && resourceDetails->Object().IsActiveSelf();
    ClearDetailWins();
    if (wasShown) return;
    resourceDetails->Object().SetActive(true);
    resourceDetails->detailsLabel->SetText(Util::GetHelpInfo(resource));
}

// --- the account at the publisher: who has a city elsewhere needn't go through the first steps again

bool HudWinController::CanConnectAccount() {
    return SocialNetworkMgr::IsAvailable(SocialNetwork::HVKITE) &&
           !SocialNetworkMgr::IsConnectedTo(SocialNetwork::HVKITE);
}

// It can be tapped also while a guided sequence waits for something else.
void HudWinController::ShowAccountButton(bool show) {
    // The input filter is touched only when the button really changes between shown and hidden.
    if (googlePlayButton->IsActiveSelf() == show) return;
    auto* area = googlePlayButton->GetComponent<engine::TouchArea>();
    show ? InputFilter::Whitelist(area) : InputFilter::Blacklist(area);
    googlePlayButton->SetActive(show);
}

void HudWinController::OnAccount() {
    if (!CanConnectAccount()) return;
    // Hidden while the request runs, so it can't be tapped twice; the callback brings it back if
    // connecting fails.
    ShowAccountButton(false);
    // The callback holds a Ref and tests it before use, since the answer may come when the HUD is
    // gone.
    SocialNetworkMgr::ConnectTo(SocialNetwork::HVKITE, [hud = engine::Ref(this)](bool success, int32_t errorCode) {
        constexpr int32_t CANCELLED_BY_PLAYER = 10006;
        if (success) return;
        // A player who cancelled gets no error popup, but does get the button back, as after any
        // other failure.
        if (errorCode != CANCELLED_BY_PLAYER)
            ShowRetryPopup("error_connection_title", "error_connection_body", Main::pid(), [] {});
        if (hud) hud->ShowAccountButton(true);
    });
}

}  // namespace game
