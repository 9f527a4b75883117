#pragma once

#include "ui/manager/WinMgr.h"

// HideMarketAndCancelPurchases, HideUpgradeWin and so on: one operation for each window, see Hiding.inc. They never
// load a window only to hide it.
namespace game::WinMgr {

#define HIDE(when, operation, window, after) void operation();
#define STEP(when, operation, ...)
#include "ui/manager/Hiding.inc"

void HideMarketAndCancelPurchases(bool unselect);
void HideAchieveGoalsWin();  // a page that plays a claim closes the window afterwards
void HideAttackHistoryWin();
void HideWorldWarReport();
void HideWorldWar();
void CloseInventoryWin();
void HideBattleWin();
void HideReplayHud();
void HideTalkingHeadsWins();
void HideVipWin();
void HidePurchaseCrowns();
void HideEventWin();

}  // namespace game::WinMgr
