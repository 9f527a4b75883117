#pragma once

#include "ui/manager/WindowIds.h"

namespace game {

class DisplayTroopsWinController;
class EntityController;
class TrainingWinController;

// Opens the army's windows. Hiding them is in WinMgrHiding.h.
namespace WinMgr {

// The training windows stand in a common frame. `cycle` is true when the frame switches from one to the next; otherwise
// all other windows close and the city is no longer drawn.
void ShowTrainTroops(EntityController& troopFactory, bool cycle);
void ShowTrainGeneral(EntityController& troopFactory, bool cycle);
void ShowTrainSpells(EntityController& spellFactory, bool cycle);
void ShowTrainTroopSpells(EntityController& troopSpellContainer, bool cycle);
inline void ShowTrainTroopSpellsAction(EntityController& troopSpellContainer) {
    ShowTrainTroopSpells(troopSpellContainer, false);
}
void ShowMercWin(EntityController& mercFactory, bool cycle);
TrainingWinController* ShowTrainingWin(WindowId id, EntityController& building,
                                       bool cycle);  // null: it can't be loaded
TrainingWinController* GetActiveTrainingWin();

void ShowRetrainArmyWin(bool shouldCheckConditionals);
void ShowAddGeneralOnDefenseWin(EntityController& generalDefender);
void SetBarracksScrollLock(bool locked);

// Troops, tactics or generals came or went: the windows that show the army redraw it.
void OnArmyChanged();

}  // namespace WinMgr
}  // namespace game
