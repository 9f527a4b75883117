/*
 * Declares the steps, tasks and ticks through which Main starts and keeps running. Control goes
 * from StartInit through StartRepeatInit and CheckConnection to RepeatInit, which starts the other
 * tasks; these share their progress through the context, not through arguments.
 */
#pragma once

#include <functional>

#include "app/Main.h"
#include "engine/Task.h"

namespace game {
// A declaration is enough here, because InitIAP takes the node by reference.
struct BXmlNode;
}  // namespace game

namespace game::Main {

// Start-up (MainStart.cpp).
void StartInit();
void InitDebug();
void InitCore();
void LoadLocalProfile();
void SetLanguage();
void PrepareToInitConfigs();
void InitializeReportingSetting();
void RememberReportingSetting();
void InitScalabilitySystem();
void InitServer();
void InitPathing();
void LoadUserId();
void InitEarlyUI();
void StartRepeatInit(bool withSplash = true);
// Asks whether the server answers; a game that runs by itself needs none.
void CheckConnection(std::function<void(bool isConnected)> OnComplete);
void RegisterCommands();
void CreateOtherGameSystems();
void SharedInitOtherGameSystems();
void InitPlayer();
void InitIAP(const BXmlNode& root);
void InitAdjust();

// Start-up tasks and ticks (MainTasks.cpp, MainTicks.cpp).
engine::Task RepeatInit();
engine::Task InitChat();
engine::Task InitOtherGameSystemsOnApplicationStart();
// Sets systems up again without creating them, so the variant for the application's start must
// have run before.
engine::Task InitOtherGameSystemsOnSoftReset();
engine::Task InitWinControllerTemplates();
engine::Task InitAutoLoginDetect();
engine::Task InitWinMgr();
engine::Task InitSimulation();
engine::Task InitPurchasing();
engine::Task MiscTick();
engine::Task RestartDetectionTick();
engine::Task FlushPersistenceBatchTick();
engine::Task GameBehindDetectionTick();
engine::Task FlushSplunkBatchTick();
engine::Task FlushAnalyticsTick();
void OnPurchasingInitSuccess();
void OnPurchasingInitFailure();
void ResetScreenTimeout();
// Clears the flag that InitChat keeps polling, which makes that task start the chat again.
void RestartChat();

}  // namespace game::Main
