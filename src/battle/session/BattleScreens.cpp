/*
 * Passes the battle session's events on to whichever interface is up: the battle window during a
 * fight, the replay panel during a replay. BattleWin and ReplayHud make that choice, and at most
 * one of them returns a window, so a function that addresses both reaches a single interface.
 * Nothing is kept here between calls; the windows are looked up anew each time, and no result goes
 * back to the battle.
 */
#include "battle/session/BattleScreens.h"

#include "app/Main.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/replay/windows/ReplayHudController.h"
#include "battle/replay/windows/ReplayResultWinController.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/session/windows/BattleWinController.h"
#include "battle/session/windows/DeployTroopsWinController.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/UIMarkup.h"

namespace game::BattleScreens {
namespace {

// Set by OnReplayWorldBuilt and in force until OnBattleStart puts the speed back to 1.
constexpr float SPEED_BEFORE_THE_FIGHT = 4;

// Null in a replay as well as when the window isn't loaded, so callers must test the result on
// each call.
BattleWinController* BattleWin() {
    return Main::IsInReplay() ? nullptr : WinMgr::battleWin(Load::Never);
}

ReplayHudController* ReplayHud() {
    return Main::IsInReplay() ? WinMgr::replayHud(Load::Never) : nullptr;
}

}  // namespace

void CancelPurchases() {
    WinMgr::HideMarketAndCancelPurchases(true);
}

// The bar is registered before either kind of loading screen is switched on.
void ShowReplayLoading(bool isWorldWar) {
    constexpr float SECONDS_TO_LOAD = 5;
    if (isWorldWar) WinMgr::HideWorldWar();
    WinMgr::RegisterLoadingBar(SECONDS_TO_LOAD);
    LoadingGlobeWinController* globe = isWorldWar ? nullptr : WinMgr::loadinGlobeWin();
    // Reached in a war, where no globe is asked for, and also when the globe window can't be had.
    // The plain loading window then covers the screen, and the globe's steps below are skipped.
    if (!globe) return WinMgr::SetLoadingWinActive(true);
    WinMgr::SetLoadingWinActiveGameStart(true);
    globe->LeaveWorld(0);
}

void OnReplayWorldBuilt() {
    if (ReplayHudController* hud = ReplayHud()) {
        hud->UpdateReplaySpeed(SPEED_BEFORE_THE_FIGHT, true);
        hud->UpdateTradeGoodWin();
    }
}

// The overlay doesn't depend on the battle window, so a replay gets it too. The mesh is rebuilt
// before it is shown.
void OnStartingStatsGathered() {
    if (BattleWinController* window = BattleWin()) window->GatherStartingInfo();
    NoTroopsZoneManager::RebuildMesh();
    NoTroopsZoneManager::Show();
}

// The battle window has one text for this countdown and another for the remaining time. The replay
// panel has a single text for both.
void ShowCountdown(int32_t secondsLeft) {
    if (BattleWinController* window = BattleWin()) window->SetTimerLabelText(UIMarkup::GetTimeString(secondsLeft));
    if (ReplayHudController* hud = ReplayHud()) hud->SetTimeRemainingText(UIMarkup::GetTimeString(secondsLeft));
}

void OnBattleStart() {
    if (BattleWinController* window = BattleWin()) window->SignalBattleStart();
    if (ReplayHudController* hud = ReplayHud()) hud->UpdateReplaySpeed(1, false);
}

void ShowTimeRemaining(float seconds) {
    if (BattleWinController* window = BattleWin()) window->SetTimeRemainingText(UIMarkup::GetTimeString(seconds));
    if (ReplayHudController* hud = ReplayHud()) hud->SetTimeRemainingText(UIMarkup::GetTimeString(seconds));
}

void OnReplayStep() {
    if (ReplayHudController* hud = ReplayHud()) hud->OnStep();
}

void SetEndBattleButtonGreen() {
    if (BattleWinController* window = BattleWin()) window->SetEndBattleButtonGreen(true);
}

void RefreshTray() {
    if (BattleWinController* window = BattleWin()) window->Tray().UpdateAllTroopUI();
}

void FlashUnitSlot(TagEnum kind) {
    if (BattleWinController* window = BattleWin()) window->Tray().FlashUnitSlot(kind);
}

void OnDonatedTroopsDeployed() {
    if (BattleWinController* window = BattleWin()) window->Tray().OnDonatedTroopsDeployed();
}

void OnMercenaryArmyDeployed() {
    if (BattleWinController* window = BattleWin()) window->Tray().OnMercenaryArmyDeployed();
}

void StartMissileScan() {
    if (BattleWinController* window = BattleWin()) window->StartMissileScan();
}

void HideBattleWin() {
    WinMgr::HidePopups();  // an open question about ending the battle would act on its result
    WinMgr::HideBattleWin();
}

void ShowSendingResults(bool autoClose) {
    WinMgr::ShowSendingBattleResultsWin(autoClose);
}

void HideSendingResults() {
    WinMgr::HideSendingBattleResultsWin();
}

void ShowBattleResult() {
    WinMgr::Show(WindowId::battleResultWin);
}

// Unlike the calls made during the fighting, this one asks for its window without Load::Never, but
// it still does nothing if it gets none.
void ShowReplayResult(const BattleConfig& config) {
    if (ReplayResultWinController* window = WinMgr::replayResultWin()) window->Show(config);
}

void HideReplayHud() {
    WinMgr::HideReplayHud();
}

// Without a loaded home HUD this does nothing and doesn't bring one up.
void RefreshVictoryStars() {
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->UpdateVictoryStarDisplay();
}

void ReleaseOpponents() {
    BattleMatchmaker::UnlockRemainingPlayers(true);
}

void ShutDownMatchmaker() {
    BattleMatchmaker::Shutdown();
}

}  // namespace game::BattleScreens
