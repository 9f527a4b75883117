/*
 * Opens the windows for training and for managing the army, and passes on changes of the army to
 * the windows that show it. The functions for the single buildings all go through ShowTrainingWin,
 * which shows the frame, then the window on top of it, and then hands the building to the window.
 * GetActiveTrainingWin finds the open one through the same table that lists the tabs.
 */
#include "battle/training/windows/WinMgrTraining.h"

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "battle/training/windows/AddGeneralOnDefenseWinController.h"
#include "battle/training/windows/RetrainArmyWinController.h"
#include "battle/training/windows/TrainNavWinController.h"
#include "battle/training/windows/TrainTroopsWinController.h"
#include "config/settings/GlobalVars.h"
#include "liveops/rails/RailsMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarDonateTroopsWinController.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"

namespace game::WinMgr {
namespace {

// Gives null both when the window is not there and when it has no TrainingWinController.
TrainingWinController* TrainingWinOf(WindowId id, Load load) {
    engine::SceneObject* window = GetWindow(id, load);
    return window ? window->GetComponent<TrainingWinController>() : nullptr;
}

}  // namespace

// The frame opens first, because the window that opens last lies on top.
TrainingWinController* ShowTrainingWin(WindowId id, EntityController& building, bool cycle) {
    TrainingWinController* window = TrainingWinOf(id, Load::IfNeeded);
    TrainNavWinController* frame = trainNavWin();
    // Checked before anything is closed, so that a failed load leaves the current screen as it
    // was.
    if (!window || !frame) return nullptr;
    // With cycle set, the other windows and the main camera are left as they are, as suits a move
    // from one building to the next inside the frame.
    if (!cycle) {
        CloseUIs();
        Main::SetMainCameraRender(false);
    }
    frame->Show(building);
    SetActiveAnimated(&window->Object(), true);
    window->SetBuilding(building);
    return window;
}

void ShowTrainTroops(EntityController& troopFactory, bool cycle) {
    ShowTrainingWin(WindowId::trainTroopsWin, troopFactory, cycle);
}

void ShowTrainGeneral(EntityController& troopFactory, bool cycle) {
    ShowTrainingWin(WindowId::trainGeneralWin, troopFactory, cycle);
}

void ShowTrainSpells(EntityController& spellFactory, bool cycle) {
    ShowTrainingWin(WindowId::trainSpellsWin, spellFactory, cycle);
}

void ShowTrainTroopSpells(EntityController& troopSpellContainer, bool cycle) {
    ShowTrainingWin(WindowId::trainTroopSpellsWin, troopSpellContainer, cycle);
}

void ShowMercWin(EntityController& mercFactory, bool cycle) {
    ShowTrainingWin(WindowId::mercWin, mercFactory, cycle);
}

TrainingWinController* GetActiveTrainingWin() {
    // Several buildings share the troops window, so the first match tells which window is open but
    // not which building it shows.
    for (const ArmyBuilding& building : ARMY_BUILDINGS)
        if (IsActive(building.window)) return TrainingWinOf(building.window, Load::Never);
    return nullptr;
}

void ShowRetrainArmyWin(bool shouldCheckConditionals) {
    // Returns before the pending flag is cleared, so a request made during this rail stays
    // pending.
    if (RailsMgr::RailId() == "spy_skill") return;
    // Cleared before the window is fetched, so the request is used up even if there is no window
    // to show.
    GlobalVars::PendingRetrainWin = false;
    RetrainArmyWinController* window = RetrainArmyWin();
    if (!window) return;
    SetActiveAnimated(&window->Object(), true);
    window->OnShow(shouldCheckConditionals);
}

void ShowAddGeneralOnDefenseWin(EntityController& generalDefender) {
    AddGeneralOnDefenseWinController* window = addGeneralOnDefenseWin();
    if (!window) return;
    SetActiveAnimated(&window->Object(), true);
    window->OnShow(generalDefender);
}

void SetBarracksScrollLock(bool locked) {
    if (TrainTroopsWinController* window = trainTroopsWin()) window->SetScrollLock(locked);
}

// The army is marked as changed before the windows below are updated. Training windows are not
// called here, because they compare the army's version in their own Update.
void OnArmyChanged() {
    TroopMgr::SetDirty();
    UpdateBattlePrepWin();
    // Asks whether the window is active first, so that it is fetched only when it is on screen.
    if (IsWorldWarDonateTroopsWinActive()) worldWarDonateTroopsWin()->OnArmyChanged();
    UpdateWorldWarHudRetrainButton();
}

}  // namespace game::WinMgr
