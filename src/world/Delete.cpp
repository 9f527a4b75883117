#include "world/Delete.h"

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "content/MiscMessageMgr.h"
#include "ui/ActionIconData.h"
#include "world/EntityController.h"
#include "world/ExpandSelectionHelper.h"
#include "world/TownHallHelper.h"

namespace game {

void Delete::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!GlobalVars::isToggleDeleteOn) return;
    ActionIconData icon;
    icon.id = "action_delete";
    icon.icon = "remove";
    icon.title = MiscMessageMgr::GetWithLoc("action_delete");
    icon.action = [self = engine::Ref(this)] {
        if (self) self->DeleteSelected();
    };
    list.push_back(std::move(icon));
}

void Delete::DeleteSelected() {
    auto* entity = GetComponent<EntityController>();
    if (!entity) return;
    EntityController::Entities doomed{entity};
    if (auto* selection = entity->Get<ExpandSelectionHelper>(); selection && selection->IsSelectionExpanded()) {
        doomed = selection->GetAllSelected();
        selection->ClearSelection();
    }
    for (auto last = doomed.rbegin(); last != doomed.rend(); ++last) {
        if (!*last) continue;
        Main::DeleteGameObject(**last);
        Main::RemoveFromSimulation(last->Get());
        (*last)->UpdateAllAdjacentTiles();                                     // roads and walls no longer join it
        if ((*last)->HasTag(TagEnum::road)) Main::DelayedUpdateRoadManager();  // it keeps a record of all roads
    }
    TownHallHelper::CheckCurrentTownHall(true);  // what stood there may have been joined to it, or have joined others
}

}  // namespace game
