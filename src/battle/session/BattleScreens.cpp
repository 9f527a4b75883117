#include "battle/session/BattleScreens.h"

#include "engine/Pending.h"

namespace game::BattleScreens {

PENDING("the windows of a battle");

void ShowReplayLoading(bool isWorldWar) {}
void OnReplayWorldBuilt() {}
void OnStartingStatsGathered() {}
void ShowCountdown(int32_t secondsLeft) {}
void OnBattleStart() {}
void ShowTimeRemaining(float seconds) {}
void OnReplayStep() {}
void SetEndBattleButtonGreen() {}
void RefreshTray() {}
void FlashUnitSlot(TagEnum kind) {}
void OnDonatedTroopsDeployed() {}
void OnMercenaryArmyDeployed() {}
void StartMissileScan() {}
void HideBattleWin() {}
void ShowSendingResults(bool autoClose) {}
void HideSendingResults() {}
void ShowBattleResult() {}
void ShowReplayResult(const BattleConfig& config) {}
void HideReplayHud() {}
void RefreshVictoryStars() {}
void ReleaseOpponents() {}
void ShutDownMatchmaker() {}

}  // namespace game::BattleScreens
