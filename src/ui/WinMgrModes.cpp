/*
 * Brings the screen into the state for a mode of play: the city, a visit, an attack or a replay.
 * Apart from the first login, each mode closes the open windows, then lets the HUD arrange itself
 * through a member function passed to LayOutHud. Visits and attacks also switch on the battle
 * window, loading it if needed.
 */
#include "ui/WinMgrModes.h"

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "progression/RailsMgr.h"
#include "services/DeepLinkHandler.h"
#include "ui/HudWinController.h"
#include "ui/WinMgrShowing.h"
#include "ui/WinMgrState.h"

namespace game::WinMgr {
namespace {

using HudLayout = void (HudWinController::*)();

void LayOutHud(HudLayout layout) {
    if (HudWinController* hud = hudWin()) (hud->*layout)();
}

void PrepareBattleScreen(HudLayout layout) {
    // Closing comes first, so that it can't affect the battle window switched on next.
    CloseUIs(true, true);
    if (engine::SceneObject* window = GetWindow(WindowId::battleWin, Load::IfNeeded)) window->SetActive(true);
    LayOutHud(layout);
}

// Who began without a name is asked for it after the first age.
bool IsNameWanted() {
    // All conditions must hold: no name yet, not in the first tutorial, no rails running, and an
    // age of 2 or more. Without a player there is nobody to ask.
    const PlayerModel* player = Main::pm();
    return player && !player->HasName() && !player->IsInFTUE() && !RailsMgr::IsEnabled() && player->GetAge() > 1;
}

}  // namespace

void PrepareUIForInitialLogin() {
    if (!State().m_inWorldWar) LayOutHud(&HudWinController::PrepareUIForDefaultPlay);
    // At most one of the two follows a login: while a name is wanted, the deep link isn't
    // processed here.
    if (IsNameWanted()) return ShowPickNameWin(false);
    if (DeepLinkHandler::HasDeepLinkAction()) return DeepLinkHandler::ProcessDeepLink();
    PENDING("offers: the daily popup, sales and the merchant's visit after a login");
}

void PrepareUIForDefaultPlay() {
    CloseUIs(true, true);
    LayOutHud(&HudWinController::PrepareUIForDefaultPlay);
    PENDING("alliance war: its screens open again after one of its battles");
    WinMgrState& state = State();
    // The flag is cleared only after the warning has started. If rails are running, it stays set,
    // and a later return to the city tries again.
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

PENDING("battles: the parts of their window for a visit, an attack and a replay");

void OpenVisitWinForVisit() {}
void OpenBattleWin(bool) {}

void PrepareUIForReplay(const BattleConfig&) {
    CloseUIs(true, true);
    LayOutHud(&HudWinController::PrepareUIForReplay);
    // Set for the replay after the HUD's layout; nothing in these functions turns it off again.
    GlobalVars::FIGHT_SPEEDUP_ENABLED = true;
}

bool IsWorldWarActive() {
    return IsActive(WindowId::worldWarWin);
}

bool IsInWorldWar() {
    return State().m_inWorldWar;
}

}  // namespace game::WinMgr
