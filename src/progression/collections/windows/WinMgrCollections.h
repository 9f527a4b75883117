#pragma once

#include "ui/manager/WinMgrClosing.h"

namespace game {

class EntityController;

namespace WinMgr {

void ShowTradeWin(EntityController& th, KeptWindows kept = {}, bool isTempleBattlePrep = false);
void UpdateTradeWin();  // if it is open
void HideTradeWinInfoBoxes();

}  // namespace WinMgr
}  // namespace game
