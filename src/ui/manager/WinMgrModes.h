#pragma once

#include "ui/manager/WinMgr.h"

// The whole screen for one way of playing. Each closes what is open first.
namespace game {

struct BattleConfig;
class DeployTroopsWinController;

namespace WinMgr {

void PrepareUIForInitialLogin();  // once, after the player's world was loaded
Action AfterOffer(Action usual);  // what follows when an offer is closed: at login the other greetings
// Tells the player, in PrepareUIForInitialLogin, of a battle that was interrupted when the game ended.
void ReportBrokenBattle(int32_t troopsLost, const std::string& loot, const std::string& lootWithoutRoom);
void PrepareUIForDefaultPlay();  // at home
void PrepareUIForVisiting();
void OpenVisitWinForVisit();
void PrepareUIForPVPAttack();
void PrepareUIForCTWAttack();
void OpenBattleWin(bool fromSearch);
DeployTroopsWinController* GetDeployTroopsWinController();  // a part of the battle's window
void PrepareUIForReplay(const BattleConfig& battleConfig);
bool IsWorldWarActive();  // the war's map shows
bool IsInWorldWar();

}  // namespace WinMgr
}  // namespace game
