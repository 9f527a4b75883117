#pragma once

#include <string>

#include "ui/manager/WinMgr.h"

// The windows before and after a battle. The whole screens of battles, visits and replays are in WinMgrModes.h.
namespace game {

class SpyData;

namespace WinMgr {

// The action runs when the player taps the attack button. A regular battle is one outside wars and challenges.
void ShowBattlePrepWin(Action onAttack, const std::string& description, bool isRegularBattle, bool isRevengeAttack);
void PrepareOpponentSearch();  // by way of the preparation window, where that is switched on
void UpdateBattlePrepWin();    // if it is open
void SetBattlePrepScrollLock(bool isLocked);
inline bool IsBattlePrepWinActive() {
    return IsActive(WindowId::battlePrep);
}

void ShowSendingBattleResultsWin(bool autoCloseOnQueueEmpty);  // while it shows, only that setting changes
void HideSendingBattleResultsWin();

void ShowAttackHistoryWin();
void ShowInventoryWin(int32_t category);  // a sub-tab of the attack history's inventory
bool IsAttackHistoryOpen();
void ToggleAttackHistoryLoginWin();  // these two are for developers
void ToggleReplays();

void ShowSpyWin(const SpyData* spyData, const std::string& playerName);
void HideSpyWin(bool hideFullReportWins);
inline bool IsSpyWinActive() {
    return IsActive(WindowId::spyWinController);
}

}  // namespace WinMgr
}  // namespace game
