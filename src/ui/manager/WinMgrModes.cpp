/*
 * Sets up the whole screen for home, a visit, an attack or a replay. Each mode first closes all
 * windows with CloseUIsAndBattleScreen, then lays out the HUD through a member function passed to
 * LayOutHud, and prepares its own window. Visits and attacks share PrepareBattleScreen and differ
 * in what they open afterwards. Windows that appear during loading are moved behind the loading
 * screens.
 */
#include "ui/manager/WinMgrModes.h"

#include "app/Main.h"
#include "battle/replay/windows/ReplayHudController.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/BattleWinController.h"
#include "battle/session/windows/DeployTroopsWinController.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "engine/ui/Label.h"
#include "liveops/rails/RailsMgr.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/manager/WinMgrState.h"
#include "ui/toolkit/UIMarkup.h"

namespace game::WinMgr {
namespace {

using HudLayout = void (HudWinController::*)();

void LayOutHud(HudLayout layout) {
    if (HudWinController* hud = hudWin()) (hud->*layout)();
}

// The screens of a battle and of the war open while their world is still covered.
void MoveBehindLoadingScreens(engine::SceneObject& window) {
    // Takes the smaller index, so a window is moved back but never forward: with the globe at 4,
    // one at 7 goes to 4 and one at 2 stays.
    for (const WindowId id : {WindowId::loadinGlobeWin, WindowId::loadingWin})
        if (IsActive(id)) window.SetSiblingIndex(std::min(window.SiblingIndex(), GetWindow(id)->SiblingIndex()));
}

void PrepareBattleScreen(HudLayout layout) {
    CloseUIsAndBattleScreen();
    if (BattleWinController* window = battleWin()) {
        // A window that is still active gets Prepare directly, an inactive one is activated
        // instead.
        window->Object().IsActiveSelf() ? window->Prepare() : window->Object().SetActive(true);
        MoveBehindLoadingScreens(window->Object());
    }
    LayOutHud(layout);
}

// The player comes back from a battle of the war, or was on its map.
bool ReturnsToWar() {
    const BattleConfig* battle = BattleMgr::GetBattleConfig();
    const bool wasInWar = (battle && !battle->challengeMessage && battle->isWorldWar) || State().m_inWorldWar;
    return wasInWar && WorldWarMgr::GetGoodAlliance() && WorldWarMgr::GetBadAlliance();
}

}  // namespace

void PrepareUIForDefaultPlay() {
    CloseUIsAndBattleScreen();
    LayOutHud(&HudWinController::PrepareUIForDefaultPlay);
    if (!ReturnsToWar()) return;
    ShowWorldWar(true);
    // Which of these ShowWorldWar has opened may vary, so each is checked.
    for (const WindowId id :
         {WindowId::worldWarWin, WindowId::worldWarHud, WindowId::worldWarReport, WindowId::worldWarPostScreen})
        if (IsActive(id)) MoveBehindLoadingScreens(*GetWindow(id));
    WinMgrState& state = State();
    // While rails run the flag stays set, so a later return can still give the warning. It is
    // cleared once the warning has started.
    if (!state.showCommandPostOverflowFTUE || RailsMgr::IsEnabled()) return;
    RailsMgr::Go("command_post_storage_warning");
    state.showCommandPostOverflowFTUE = false;
}

void PrepareUIForVisiting() {
    PrepareBattleScreen(&HudWinController::PrepareUIForVisit);
    OpenVisitWinForVisit();
}

void PrepareUIForPVPAttack() {
    PrepareBattleScreen(&HudWinController::PrepareUIForPVPAttack);
    OpenBattleWin(true);
}

void PrepareUIForCTWAttack() {
    PrepareBattleScreen(&HudWinController::PrepareUIForCTWAttack);
    OpenBattleWin(false);
}

void OpenVisitWinForVisit() {
    BattleWinController* window = battleWin();
    if (!window) return;
    window->Reset();
    window->PrepVisit();
}

// fromSearch means that the opponent came from matchmaking. Without the window the function
// returns early, and BattleMgr::isSearching keeps its value.
void OpenBattleWin(bool fromSearch) {
    BattleWinController* window = battleWin();
    if (!window) return;
    // Another opponent can be asked for only in a plain search. A revenge attack opened with
    // fromSearch true shows the start timer but not this button.
    window->nextMatchButton->SetActive(fromSearch && !BattleMgr::IsWorldWar() && !BattleMgr::IsRevengeAttack() &&
                                       !Main::IsInFriendlyBattle());
    window->battleStartTimerWin->SetActive(fromSearch);
    window->timerLabel->SetText(UIMarkup::GetTimeString(GlobalVars::MAX_SEARCH_TIME));
    window->DamagePanel().OnOpen();
    window->damagePercentWin->SetActive(false);
    window->defenderWin->SetActive(true);
    window->deployTroopsWin->SetActive(true);
    window->Tray().OnOpen();
    window->battleTimeRemainingWin->SetActive(false);
    BattleMgr::isSearching = fromSearch;
}

// Gives null without the battle's window, so callers have to check.
DeployTroopsWinController* GetDeployTroopsWinController() {
    BattleWinController* window = battleWin();
    return window ? &window->Tray() : nullptr;
}

void PrepareUIForReplay(const BattleConfig& battleConfig) {
    CloseUIsAndBattleScreen();
    LayOutHud(&HudWinController::PrepareUIForReplay);
    if (ReplayHudController* replay = replayHud()) {
        replay->Show(battleConfig);
        MoveBehindLoadingScreens(replay->Object());
    }
    // Set even if the replay's window is missing.
    GlobalVars::FIGHT_SPEEDUP_ENABLED = true;
}

bool IsWorldWarActive() {
    return IsActive(WindowId::worldWarWin);
}

// Reads a flag in the state, not a window, so it can differ from IsWorldWarActive.
bool IsInWorldWar() {
    return State().m_inWorldWar;
}

}  // namespace game::WinMgr
