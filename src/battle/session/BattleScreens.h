#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

namespace game {
struct BattleConfig;
}

// All calls from the battle session to the windows. A window that isn't loaded is skipped, so the same battle runs
// without any of them.
namespace game::BattleScreens {

// --- loading
void CancelPurchases();                   // and hides the market
void ShowReplayLoading(bool isWorldWar);  // hides the war map and covers the screen
void OnReplayWorldBuilt();                // speed 4 while nothing happens; the panel of trade goods
void OnStartingStatsGathered();           // the battle window's starting values; the no-troop overlay

// --- the fighting
void ShowCountdown(int32_t secondsLeft);  // called each step while scouting, in a replay too
void OnBattleStart();                     // in a replay: normal speed
void ShowTimeRemaining(float seconds);    // called each step of a live battle with a time limit
void OnReplayStep();
void SetEndBattleButtonGreen();
void RefreshTray();
void FlashUnitSlot(TagEnum kind);
void OnDonatedTroopsDeployed();
void OnMercenaryArmyDeployed();
void StartMissileScan();

// --- the end
void HideBattleWin();
void ShowSendingResults(bool autoClose);
void HideSendingResults();
void ShowBattleResult();
void ShowReplayResult(const BattleConfig& config);  // of a replay or a friendly battle
void HideReplayHud();
void RefreshVictoryStars();  // on the home HUD
void ReleaseOpponents();     // those whom the matchmaker still holds, on the way home
void ShutDownMatchmaker();

}  // namespace game::BattleScreens
