/*
 * Passes what the player does to an entity on to its helpers: selecting, double tapping, dragging,
 * buying, and the timed road buff. Most methods hand Tell a list from HelperAnswers and the helper
 * method to call, so the lists decide which kinds hear of an event. Single helpers are looked up
 * with Find, and a missing one is skipped. InSimulation is false from OnMoveStart until
 * OnMoveComplete, so a started move has to be completed.
 */
#include "config/GlobalVars.h"
#include "config/TagQuery.h"
#include "engine/Pending.h"
#include "world/HelperCalls.h"

// What a tap, a double tap and a drag do to an entity.
namespace game {

void EntityController::Select(bool reselect) {
    if (GlobalVars::worldWarLoadingUI) return;
    // On a reselect the dock and the info panel are left out, while the listed helpers and the
    // range circles are refreshed in both cases.
    if (!reselect) {
        PENDING("a league dock first shows its own panel, when a boat waits there");
        if (EntityHelper* dock = Find(HelperKind::LeagueDockHelper)) dock->Select();
        if (EntityHelper* panel = Find(HelperKind::SelectedInfoHelper)) panel->Select();
    }
    Tell(*this, HelperAnswers::SELECT, &EntityHelper::Select);
    PENDING("the overlay shows who works here");
    GrowRangeCircles();
}

void EntityController::Unselect(bool reselect) {
    if (!reselect)
        if (EntityHelper* panel = Find(HelperKind::SelectedInfoHelper)) panel->Unselect();
    Tell(*this, HelperAnswers::UNSELECT, &EntityHelper::Unselect);
    PENDING("the overlay hides who works here");
    HideRangeCircles();
}

bool EntityController::CanBeSelected() const {
    // The first helper from the list decides alone, even if its answer is no; the checks below
    // count just for entities without such a helper.
    if (const EntityHelper* helper = FirstOf(HelperAnswers::CAN_BE_SELECTED)) return helper->CanBeSelected();
    if (Has<ExpansionHelper>() || Has<BoostHelper>() || Has<DebrisHelper>() || Has<GoodyCampHelper>()) return true;
    PENDING("alliance gate, embassy, museum, port and the travelling merchant: by the guided sequence that runs");
    if (Has<ReplaceOnBuiltHelper>()) return true;
    if (const EntityHelper* dock = Find(HelperKind::CrownDockHelper)) return dock->CanBeSelected();
    if (const EntityHelper* boat = Find(HelperKind::CrownPassBoatHelper)) return boat->CanBeSelected();
    PENDING("Main::GodMode");
    return Has<SupplyDropHelper>();
}

void EntityController::DoDoubleTapAction() {
    PENDING("nothing happens while a guided sequence runs: RailsMgr::IsEnabled");
    if (GlobalVars::inMapEditorMode || !CanBeSelected()) return;
    for (HelperKind kind : HelperAnswers::DOUBLE_TAP) {
        EntityHelper* helper = Find(kind);
        // An alliance gate that is not yet constructed is passed over, so a kind later in the list
        // can still act. The first helper that is accepted ends the loop.
        if (!helper || (kind == HelperKind::AllianceGateHelper && !IsConstructed())) continue;
        return helper->DoDoubleTapAction();
    }
}

void EntityController::OnMoveStart(bool showRoadCircuit) {
    InSimulation = false;
    PENDING("the action bar and the overlay change to moving");
    Tell(*this, HelperAnswers::MOVE_START, &EntityHelper::OnMoveStart, showRoadCircuit);
}

void EntityController::OnMoving(engine::Vector3 endPosition) {
    PENDING("Display::OnMoving");
    Tell(*this, HelperAnswers::MOVING, &EntityHelper::OnMoving, endPosition);
}

void EntityController::OnMoveComplete(const MoveEnd& end) {
    PENDING("the sound of placing, if end.playSFX; the action bar, the overlay, the iso body and the display");
    // Set before the helpers are told, so in OnMoveComplete they already find the entity in the
    // simulation; OnMoveStart likewise clears it first.
    InSimulation = true;
    Tell(*this, HelperAnswers::MOVE_COMPLETE, &EntityHelper::OnMoveComplete, end);
    PENDING("guided sequences: the first wall, and the layout editor from the third age on");
}

void EntityController::StartPurchaseMode() {
    Tell(*this, HelperAnswers::START_PURCHASE, &EntityHelper::StartPurchaseMode);
}

void EntityController::CancelPurchase() {
    Tell(*this, HelperAnswers::CANCEL_PURCHASE, &EntityHelper::CancelPurchase);
}

void EntityController::StartRoadBuffMode(float time) {
    const HelperKind builtThing = entityId == TagEnum::road ? HelperKind::RoadHelper : HelperKind::BuildingHelper;
    for (HelperKind kind : {builtThing, HelperKind::GatherableHelper})
        if (EntityHelper* helper = Find(kind)) helper->StartRoadBuffMode(time);
}

void EntityController::EndRoadBuffMode() {
    // Must pick the same kinds as StartRoadBuffMode, or a helper that was started would not be
    // ended.
    const HelperKind builtThing = entityId == TagEnum::road ? HelperKind::RoadHelper : HelperKind::BuildingHelper;
    for (HelperKind kind : {builtThing, HelperKind::GatherableHelper})
        if (EntityHelper* helper = Find(kind)) helper->EndRoadBuffMode();
}

}  // namespace game
