#pragma once

#include <cstdint>

#include "app/Main.h"

namespace game {
class EntityController;
enum class RestartPhase : uint8_t;
}  // namespace game

namespace game::Main {

// Pause, quit, soft reset (MainPause.cpp, MainMapEditor.cpp, MainReset.cpp, MainClearing.cpp).
void OnApplicationResume();
void QueueChanges();                           // queues all changes that the player has seen
void SaveBeforeLeaving();                      // queues and sends them
void LetRequestsLeave(double seconds = 0.25);  // waits at most this long for queued requests
void CoreClose();
void DoMapEditorOnSleepRoutine();
void DoMapEditorOnCloseRoutine();
void DoMapEditResumeCheck();
bool HasUnsavedLayout();     // that the player will be asked about
void ForgetUnsavedLayout();  // call it when the layout was saved or discarded
void ForceQuitApplication();
void SoftReset(bool languageChange = false);
void CloseAtRestart(int alert);  // a native alert; others stay until they are read
void CloseAlertsOfStart();
void SoftResetHelper();
void SetRestartPhase(RestartPhase next);
void AbandonLoading();  // resets the flags that would keep a restart from loading the city
void ResetSoftResetBools();
void ResetUI();
void ResetLeagueSprite();
void ResetCampaigns();
void AddToSoftResetCallbackList(EntityController& entity);
void ResetForNewWorldLoad();
void ResetForChanges();
void ResetEverything();

}  // namespace game::Main
