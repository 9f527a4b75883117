/*
 * Opens, updates and closes the windows around a battle: preparation, sending of results, attack
 * history, replays and spying. The usual order is to show a window by its id, stop if that fails,
 * and only then reach its controller to fill it. Functions that merely adjust a window first make
 * sure that it is there.
 */
#include "battle/session/windows/WinMgrBattle.h"

#include "app/Main.h"
#include "battle/replay/windows/AttackHistoryLoginWinController.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/replay/windows/SpyWinController.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/windows/BattlePrepWinController.h"
#include "battle/session/windows/SendingBattleResultsController.h"
#include "config/settings/BattleSettings.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrState.h"

namespace game::WinMgr {
namespace {

// Returns whether the window shows now.
bool ToggleDeveloperWindow(WindowId id) {
    // Only opening asks for developer tools. A window that is already active gets hidden without
    // that check.
    if (!IsActive(id)) return Util::HasDeveloperTools() && Show(id);
    Hide(id);
    return false;
}

}  // namespace

void ShowBattlePrepWin(Action onAttack, const std::string& description, bool isRegularBattle, bool isRevengeAttack) {
    if (!Show(WindowId::battlePrep)) return;
    battlePrep()->Open(std::move(onAttack), description, isRegularBattle, isRevengeAttack);
    const PlayerModel& player = *Main::pm();
    // The rail starts only after the window is open, and not while rails are already enabled. The
    // stat must still be below 1, and the player must have reached the first age of matchmaking.
    if (isRegularBattle && !RailsMgr::IsEnabled() && player.GetTotalStat(TagEnum::STAT_FTUE_BATTLE_PREP) < 1 &&
        player.GetAge() >= BattleMatchmaker::FIRST_AGE)
        RailsMgr::Go("battle_prep_ftue");
}

void PrepareOpponentSearch() {
    // With the preparation window switched off, the search starts at once. Otherwise refusal is
    // checked before the window opens, so that nobody prepares for a search that can't start, and
    // the search becomes the window's attack action.
    if (!GlobalVars::battlePrepScreenForNormalBattleEnabled) return BattleMatchmaker::FindNextMatchButtonPress();
    if (!BattleMatchmaker::RefuseWhenUnavailable())
        ShowBattlePrepWin(&BattleMatchmaker::FindNextMatchButtonPress, {}, true, false);
}

void UpdateBattlePrepWin() {
    // Sets a flag and rebuilds nothing here, so several calls in a row cost no more than one.
    if (IsBattlePrepWinActive()) battlePrep()->isDirty = true;
}

void SetBattlePrepScrollLock(bool isLocked) {
    // Load::Never keeps this call from loading the window just to lock its scrolling; null means
    // there is nothing to lock.
    if (BattlePrepWinController* window = battlePrep(Load::Never)) window->SetScrollLock(isLocked);
}

void ShowSendingBattleResultsWin(bool autoCloseOnQueueEmpty) {
    if (IsActive(WindowId::sendingBattleResultsWin))
        sendingBattleResultsWin()->AutoCloseOnQueueEmpty = autoCloseOnQueueEmpty;
    else if (Show(WindowId::sendingBattleResultsWin))
        sendingBattleResultsWin()->Show(autoCloseOnQueueEmpty);
}

void HideSendingBattleResultsWin() {
    Hide(WindowId::sendingBattleResultsWin);
}

void ShowAttackHistoryWin() {
    AttackHistoryWinController* window = attackHistoryWin();
    if (!window) return;
    window->Show();
    // IsAttackHistoryOpen answers from this flag and not from the window, so code that opens or
    // closes the window another way has to keep the flag in step.
    State().isAttackHistoryShown = true;
}

bool IsAttackHistoryOpen() {
    return State().isAttackHistoryShown;
}

void ToggleAttackHistoryLoginWin() {
    // The contents are refreshed only when the toggle opened the window.
    if (ToggleDeveloperWindow(WindowId::attackHistoryLoginWin)) attackHistoryLoginWin()->UpdateUI();
}

void ToggleReplays() {
    ToggleDeveloperWindow(WindowId::replaysWin);
}

void ShowSpyWin(const SpyData* spyData, const std::string& playerName) {
    if (!spyData) return DBG::Log("[SPY]: WinMgr.ShowSpyWin: spyData is null", DBG::ERROR);
    // The chat is hidden before the window is tried, so it stays hidden even if Show fails. With
    // null data the function has already returned and the chat is untouched.
    HideChatWin();
    if (!Show(WindowId::spyWinController)) return;
    spyWinController()->UpdateUI(*spyData, playerName);
    Main::TrySpyWinFTUE();
}

void HideSpyWin(bool hideFullReportWins) {
    // A spy window that isn't loaded ends the call here, so the full report windows then stay as
    // they are, whatever the argument says.
    if (!IsLoaded(WindowId::spyWinController)) return;
    HideSpyWin();
    if (!hideFullReportWins) return;
    if (IsActive(WindowId::libraryWin)) HideLibraryWin();
    if (IsActive(WindowId::masteryWin)) HideMasteryWin();
    if (IsActive(WindowId::museumWin)) HideMuseumWin();
}

}  // namespace game::WinMgr
