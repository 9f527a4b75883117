/*
 * Refreshes an entity's looks by passing the call on to its helpers. Roads, walls and gates, and
 * the air ambush trap, have short lists of their own and return early, so their other helpers are
 * left out. ChangeDisplayState stores the action before it calls UpdateDisplayState.
 */
#include "config/GlobalVars.h"
#include "engine/Pending.h"
#include "world/HelperCalls.h"

// What an entity looks like.
namespace game {

void EntityController::UpdateDisplay(bool forceSimulation) {
    const auto update = [this, forceSimulation](HelperKind kind) {
        EntityHelper* helper = Find(kind);
        if (helper) helper->UpdateDisplay(forceSimulation);
        return helper != nullptr;
    };
    if (Has<WallHelper>() || Has<RoadHelper>() || Has<GateHelper>()) {
        for (HelperKind kind : {HelperKind::RoadHelper, HelperKind::WallHelper, HelperKind::GateHelper}) update(kind);
        return;
    }
    if (entityId == TagEnum::trap_ambush_air) {
        for (HelperKind kind : {HelperKind::RotatingShooterHelper, HelperKind::TrapHelper}) update(kind);
        return;
    }
    // Only the first main helper that the entity has is updated; the secondary ones then all
    // follow, and the group comes last.
    for (HelperKind kind : HelperAnswers::MAIN_DISPLAY)
        if (update(kind)) break;
    for (HelperKind kind : HelperAnswers::DISPLAY) update(kind);
    update(HelperKind::GroupHelper);
}

void EntityController::UpdateSecondaryDisplay() {
    Tell(*this, HelperAnswers::SECONDARY_DISPLAY, &EntityHelper::UpdateSecondaryDisplay);
}

void EntityController::ChangeDisplayState(TagEnum action, TagEnum) {
    currentDisplayAction = action;
    UpdateDisplayState();
}

void EntityController::UpdateDisplayState() {
    PENDING("the display shows the action, each sort of unit in its own way");
}

}  // namespace game
