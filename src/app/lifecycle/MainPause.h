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
void QueueChanges();                           // everything that the player saw happen
void SaveBeforeLeaving();                      // sends it
void LetRequestsLeave(double seconds = 0.25);  // waits for those that are queued, so long at most
void CoreClose();
void DoMapEditorOnSleepRoutine();
void DoMapEditorOnCloseRoutine();
void DoMapEditResumeCheck();
void ForgetUnsavedLayout();  // its copy: the layout was saved, or given up
void ForceQuitApplication();
void SoftReset(bool languageChange = false);
void SoftResetHelper();
void SetRestartPhase(RestartPhase next);
void AbandonLoading();  // else a restart would find a load or another restart running
void ResetSoftResetBools();
void ResetUI();
void ResetLeagueSprite();
void ResetCampaigns();
void AddToSoftResetCallbackList(EntityController& entity);
void ResetForNewWorldLoad();
void ResetForChanges();
void ResetEverything();

}  // namespace game::Main
