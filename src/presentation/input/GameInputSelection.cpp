/*
 * Keeps track of the selected entity and finishes a pending move when its selection ends. DoSelect
 * and DoUnselect take one path at peaceful home and a simpler one elsewhere; ChangeSelection runs
 * the second, then the first. At home DoUnselect works from m_lastSelectedObject, away from
 * SelectedObject, so both must be kept in step. FinishMove reads the verdict that the last move
 * left in m_validMoveLocation and commits or cancels. Two separate locks hold a selection: the
 * plain one stops DoUnselect at once, the FTUE one only after a move is finished.
 */
#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/combat/UnitMarkers.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "engine/Camera.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/GameInputState.h"
#include "presentation/input/GameInputWindows.h"
#include "presentation/input/InputHandlerHelper.h"
#include "presentation/input/TapEffect.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/overlays/MovableArrows.h"
#include "world/buildings/RotatableHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/WorldGrid.h"
#include "world/layout/LayoutEditor.h"
#include "world/upgrades/ExpandSelectionHelper.h"

// The selected entity, and what ends with its selection.
namespace game {
namespace {

constexpr float SWIPE_SELECTED_RADIUS = 0.5f;  // small things are easier to get hold of

// The guide restricts selection only in a world step without allow_freedom; then just entities
// with the step's target tag may be selected.
bool IsAllowedByGuide(const EntityController& entity) {
    const RailStep* step = RailsMgr::IsEnabled() ? RailsMgr::CurrentStep() : nullptr;
    if (!step || !step->HasTags(TagEnum::world) || step->HasTags(TagEnum::allow_freedom)) return true;
    return entity.HasTag(step->GetTargetTag());
}

void SelectAtHome(EntityController& entity, bool reselect) {
    GameInputState& state = GameInputArbitrator::State();
    state.SelectedObject = &entity;
    state.m_moveHappened = false;  // another entity may have gone in the middle of its move
    if (entity.display) {
        entity.display->SetSelectMode(true);
        entity.display->SetFootprintColor(Util::FootprintColor(Util::BuildingPlacementAllowed(entity)));
    }
    // The entity is told after its display has changed and before the arrows and the action window
    // appear.
    entity.Select(reselect);
    if (entity.IsMovable() && !entity.IsPurchaseMode() && !RailsMgr::StepHas(TagEnum::disable_movement))
        MovableArrows::ShowArrows(entity);
    ActionWinController::SetEntity(entity);
    state.m_lastSelectedObject = &entity;
    ParticleEffectsMgr::Play(TapEffectOf(entity), entity);
    state.currentlySelectedObject = state.SelectedObject;
}

void UnselectAway() {
    GameInputState& state = GameInputArbitrator::State();
    // Cleared before the entity is told, so if Unselect leads back here, the second call finds
    // nothing to do. The local reference is what the rest works with.
    const engine::Ref<EntityController> entity = std::exchange(state.SelectedObject, nullptr);
    if (!entity) return;
    entity->Unselect(false);
    if (auto* circle = entity->GetComponent<SelectedUnitCircle>()) entity->Object().DestroyComponent(circle);
}

// Clears all three references together. If m_lastSelectedObject stayed behind, DoSelect would
// refuse to select the same entity again.
void ForgetSelection(EntityController& entity, bool reselect) {
    GameInputState& state = GameInputArbitrator::State();
    entity.Unselect(reselect);
    MovableArrows::HideArrows(entity);
    state.SelectedObject = state.m_lastSelectedObject = state.currentlySelectedObject = nullptr;
    ActionWinController::HideActionWin();
}

// Puts the entity on the grid at its new place.
void CommitMove(EntityController& entity, engine::Vector3 place) {
    GameInputState& state = GameInputArbitrator::State();
    const engine::Vector3 before = state.m_originalPositionBeforeMove, size = entity.isobody->box();
    if (ExpandSelectionHelper* selection = ExpandSelectionHelper::OfRun(entity)) {
        selection->UpdateSelectedWorldLocations(size);
    } else if (!GlobalVars::isPurchasingBuilding) {
        // The old place is cleared before the new one is taken, as the two overlap after a short
        // move: a building two tiles wide that moves by one still covers half of its old ground.
        if (state.m_useOriginalPosition) World::RemoveObjectBuildingFromLocation(&entity, before);
        World::StartObjectBuilding(entity);
        World::CompleteObjectBuilding(entity);
        // Both places need an update: the one left is free to walk through again, the one taken is
        // not.
        Main::RequestDelayedNavGridUpdate({before, size * 0.5f});
        Main::RequestDelayedNavGridUpdate({place, size * 0.5f});
    }
}

void CancelMove(EntityController& entity) {
    const engine::Vector3 before = GameInputArbitrator::State().m_originalPositionBeforeMove;
    // A single entity has its running tween stopped first, or the tween could carry it away from
    // the restored position. A run is put back as a whole by its selection helper below.
    if (!ExpandSelectionHelper::OfRun(entity)) {
        entity.isobody->KillTweens();
        entity.isobody->position(before);
    }
    if (auto* selection = entity.Get<ExpandSelectionHelper>()) selection->MoveSelectionBack();
    if (auto* rotatable = entity.Get<RotatableHelper>()) rotatable->MoveSelectionBack();
    // Only a bastion is entered on the grid again at its old place; for the others the cancelled
    // move ends here.
    if (!entity.IsBastion()) return;
    World::StartObjectBuilding(entity, before);
    World::CompleteObjectBuilding(entity, before);
}

// Returns true for a run of walls, whose selection is handled here: it stays after a valid move, and ends after an
// invalid one.
bool FinishMove(EntityController& entity, bool reselect) {
    GameInputState& state = GameInputArbitrator::State();
    const bool isValid = state.m_validMoveLocation;
    if (!isValid) AudioMgr::Play(TagEnum::building, AudioClipAction::Invalid);
    if (isValid)
        CommitMove(entity, entity.isobody->position());
    else
        CancelMove(entity);
    // Cleared before OnMoveComplete, so that code reached from there no longer sees a pending
    // move. DoUnselect therefore keeps its own copy of the flag.
    state.m_moveHappened = state.m_nudge = false;
    if (entity.display) {
        entity.display->EndFullFrontal();
        entity.display->Blip();
    }
    // Also notifies its body and display. An unpaid entity must not be saved: it would exist at the next start.
    entity.OnMoveComplete({.saveEntity = !GlobalVars::isPurchasingBuilding});
    ParticleEffectsMgr::Play(TagEnum::moveComplete, entity);
    // Rebuilt after the entity has reached its final place, then pulsed to show the new border.
    NoTroopsZoneManager::RebuildMesh();
    NoTroopsZoneManager::Pulse();
    if (!ExpandSelectionHelper::OfRun(entity)) return false;
    if (entity.display) entity.display->SetMoveMode(false);
    if (!isValid) ForgetSelection(entity, reselect);
    return true;
}

// m_validMoveLocation describes the last move. An entity that wasn't moved always has a valid position.
void ReportToMapEditor(EntityController& entity, bool wasMoved) {
    const GameInputState& state = GameInputArbitrator::State();
    if (!wasMoved || state.m_validMoveLocation)
        LayoutEditor::OnValidPlacement(entity);
    else
        LayoutEditor::OnInvalidPlacement(entity);
}

}  // namespace

// The order matters: an entity tagged both building and huntable gets the building effect, which
// is also the fallback for entities with none of these tags.
TagEnum TapEffectOf(const EntityController& entity) {
    if (entity.HasTag(TagEnum::building)) return TagEnum::buildingTap;
    if (entity.HasTag(TagEnum::huntable)) return TagEnum::animalTap;
    return entity.HasTag(TagEnum::citizen) ? TagEnum::citizenTap : TagEnum::buildingTap;
}

EntityController* GameInputArbitrator::SelectedObject() {
    return State().SelectedObject.Get();
}
void GameInputArbitrator::SelectedObject(EntityController* entity) {
    State().SelectedObject = entity;
}
EntityController* GameInputArbitrator::currentlySelectedObject() {
    return State().currentlySelectedObject.Get();
}

void GameInputArbitrator::DoSelect(EntityController& entity, bool reselect) {
    GameInputState& state = State();
    // An entity that is still the last selected one isn't selected twice, so it must be unselected
    // before it can go through selection again.
    if (!IsAllowedByGuide(entity) || state.m_lastSelectedObject == &entity || !entity.CanBeSelected()) return;
    if (!Main::IsAtPeacefulHome()) {
        // Away from home m_lastSelectedObject isn't set, and neither the lock nor the home display
        // and windows play a part.
        state.SelectedObject = &entity;
        entity.Select(false);
    } else if (!entity.HasTag(TagEnum::away_selectable) && !state.m_isSelectionLocked) {
        SelectAtHome(entity, reselect);
    }
}

// At home this ends a move as well as a selection. The plain lock or a missing last object stops
// it before the move is touched.
void GameInputArbitrator::DoUnselect(bool reselect) {
    if (!Main::IsAtPeacefulHome()) return UnselectAway();
    GameInputState& state = State();
    const engine::Ref<EntityController> entity = state.m_lastSelectedObject;
    if (state.m_isSelectionLocked || !entity) return;
    // Read first, because FinishMove resets the flag and the map editor still needs to know.
    const bool wasMoved = state.m_moveHappened;
    const bool isFinished = wasMoved && entity->isobody && FinishMove(*entity, reselect);
    // Finishing the move runs the entity's own callbacks, so the reference is checked again before
    // further use.
    if (!entity) return;
    if (GlobalVars::inMapEditorMode) ReportToMapEditor(*entity, wasMoved);
    // FinishMove has already settled the selection of a run: kept after a valid move, forgotten
    // after an invalid one.
    if (isFinished) return;
    if (entity->display) entity->display->SetMoveMode(false);
    MovableArrows::HideArrows(*entity);
    // Under the FTUE lock the move has been finished and the arrows are gone, but the entity
    // remains selected.
    if (state.IsFTUESelectionLocked) return;
    if (entity->display) entity->display->SetSelectMode(false);
    ForgetSelection(*entity, reselect);
}

void GameInputArbitrator::ChangeSelection(EntityController* entity, bool reselect) {
    DoUnselect(reselect);
    if (entity) DoSelect(*entity, reselect);
}

// The selection changes before the lock is set, since at home the lock would block both
// unselecting the old entity and selecting the new one.
void GameInputArbitrator::LockSelection(EntityController& entity) {
    ChangeSelection(&entity, false);
    State().m_isSelectionLocked = true;
}

// Does nothing unless the selection was locked. It empties SelectedObject without unselecting; by
// keeping the entity as the last selected one, the caller can let DoUnselect do the rest.
void GameInputArbitrator::UnlockSelection(bool forgetLastSelectedObject) {
    GameInputState& state = State();
    if (!std::exchange(state.m_isSelectionLocked, false)) return;
    const engine::Ref<EntityController> selected = std::exchange(state.SelectedObject, nullptr);
    if (selected && selected->display) selected->display->EndFullFrontal();
    state.m_lastSelectedObject = forgetLastSelectedObject ? nullptr : selected;
}

bool GameInputArbitrator::IsSelectionLocked() {
    return State().m_isSelectionLocked;
}

void GameInputArbitrator::FTUELockSelection(EntityController& entity) {
    ChangeSelection(&entity, false);
    State().IsFTUESelectionLocked = true;
}

void GameInputArbitrator::FTUEUnlockSelection() {
    // Lifted before DoUnselect, which would otherwise stop halfway and leave the entity selected.
    State().IsFTUESelectionLocked = false;
    if (State().m_moveHappened) DoUnselect(false);  // a building over a bad place returns to where it stood
    State().m_moveHappened = false;
}

bool GameInputArbitrator::IsFTUESelectionLocked() {
    return State().IsFTUESelectionLocked;
}
void GameInputArbitrator::IsFTUESelectionLocked(bool locked) {
    State().IsFTUESelectionLocked = locked;
}

void GameInputArbitrator::OnOpenWindow() {
    // Unlocking comes first, or DoUnselect would return at the lock. Passing false keeps the
    // entity known, so that its selection can be ended properly.
    UnlockSelection(false);
    DoUnselect(false);
    GameInputWindows::CancelPurchases();
}

void GameInputArbitrator::OnStartAttack() {
    DoUnselect(false);
}

void GameInputArbitrator::OnEndAttack() {
    Reset();
}

void GameInputArbitrator::Reset() {
    DoUnselect(false);
    // At home a lock can make DoUnselect leave the references in place, so they are cleared here
    // in any case. The locks themselves stay.
    if (Main::IsAtPeacefulHome()) {
        State().m_lastSelectedObject = State().SelectedObject = nullptr;
        State().m_nudge = false;
    }
    EnableCameraDampening();
}

// Keeps the cameras and the position of the last tap.
void GameInputArbitrator::ResetEverything() {
    // Clears the state directly and not through DoUnselect: entities aren't told, and a pending
    // move is neither committed nor cancelled.
    GameInputState& state = State();
    state.currentlySelectedObject = state.m_lastSelectedObject = state.SelectedObject = state.m_touchDownObject =
        nullptr;
    state.m_moveHappened = state.m_nudge = state.m_validMoveLocation = false;
    state.m_objectToCreateLevel = 0;
    state.m_selectedDonatedTroops = state.m_selectedMercenaryArmy = state.m_spellSelectedMode = false;
    state.IsFTUESelectionLocked = state.m_isSelectionLocked = false;
    state.m_createSelectedMode = state.m_enableRepeatHoldTap = false;
    UnlockCamera();
    GlobalVars::lastInputTime = Main::GetLocalTime();
}

bool GameInputArbitrator::IsFingerTouchingSelected(engine::Vector2 screenPosition) {
    const EntityController* selected = SelectedObject();
    if (!selected || !selected->isobody) return false;
    const engine::Bounds body = selected->isobody->GetBounds();
    const engine::Vector3 touched = InputHandlerHelper::GetIsoPos(screenPosition);
    // Bodies up to the radius get it added, larger ones keep their own size: an extent of 0.4
    // reaches 0.9 and one of 0.5 reaches 1, while 0.6 stays 0.6. The x extent sets the reach on
    // both axes, so the touch area is a square.
    const float reach =
        body.extents.x <= SWIPE_SELECTED_RADIUS ? body.extents.x + SWIPE_SELECTED_RADIUS : body.extents.x;
    return std::abs(body.center.x - touched.x) <= reach && std::abs(body.center.y - touched.y) <= reach;
}

EntityController* GameInputArbitrator::PickObject(engine::Vector2 screenPosition, EntityController* currentSelection) {
    return InputHandlerHelper::pickObject(screenPosition, currentSelection);
}

}  // namespace game
