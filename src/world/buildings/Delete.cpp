/*
 * Offers a delete icon while the delete mode is on and removes the selected entity, or a whole
 * selected run of them, from the game. The town hall is checked once at the end, after all are
 * gone.
 */
#include "world/buildings/Delete.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/ExpandSelectionHelper.h"

namespace game {

void Delete::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!GlobalVars::isToggleDeleteOn) return;
    ActionIconData icon = ActionIconData::Make("action_delete", "remove");
    // The icon can outlast this component, so the reference is tested when the icon is used.
    icon.action = [self = engine::Ref(this)] {
        if (self) self->DeleteSelected();
    };
    list.push_back(std::move(icon));
}

void Delete::DeleteSelected() {
    auto* entity = GetComponent<EntityController>();
    if (!entity) return;
    EntityController::Entities doomed{entity};
    if (auto* run = ExpandSelectionHelper::OfRun(*entity)) {
        // The selection is copied before it is cleared; otherwise nothing would be left to delete.
        doomed = run->GetAllSelected();
        run->ClearSelection();
    }
    // Goes from the last selected entity back to the first, skipping empty references.
    for (auto last = doomed.rbegin(); last != doomed.rend(); ++last) {
        if (!*last) continue;
        Main::DeleteGameObject(**last);
        Main::RemoveFromSimulation(last->Get());
        (*last)->UpdateAllAdjacentTiles();                                     // roads and walls no longer join it
        if ((*last)->HasTag(TagEnum::road)) Main::DelayedUpdateRoadManager();  // it keeps a record of all roads
    }
    TownHallHelper::CheckCurrentTownHall(true);  // the deleted entities may have connected buildings to the town hall
}

}  // namespace game
