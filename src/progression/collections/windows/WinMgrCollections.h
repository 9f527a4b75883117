#pragma once

namespace game {

class EntityController;

namespace WinMgr {

void ShowTradeWin(EntityController& th, bool closeWW, bool closeCombatSelect, bool isTempleBattlePrep);
void UpdateTradeWin();  // if it is open
void HideTradeWinInfoBoxes();

}  // namespace WinMgr
}  // namespace game
