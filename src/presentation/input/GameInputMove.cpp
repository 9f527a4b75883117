/*
 * Drags the selected entity or run of walls, sends a selected entity along a path, and creates
 * entities for developers. DragSelected accepts a swipe on the selection and leads through DoMove2
 * to DoMove, which starts a move on its first call and continues it on later ones. DoMove leaves
 * m_moveHappened and m_validMoveLocation in the shared state; nothing is entered on the grid here,
 * as unselecting the entity later commits or cancels the move.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/combat/UnitMarkers.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/text/TextFormat.h"
#include "engine/Camera.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/input/GameInputArbitrator.h"
#include "presentation/input/GameInputState.h"
#include "presentation/input/InputHandlerHelper.h"
#include "presentation/input/InputObservers.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/grid/UtilPlacement.h"
#include "world/layout/LayoutEditor.h"
#include "world/upgrades/ExpandSelectionHelper.h"

// Moving the selected entity, and making new ones by taps.
namespace game {
namespace {

constexpr float SWIPE_MINIMUM_DISTANCE = 0.1f;

bool CanBeDragged(const EntityController& entity) {
    return Main::GodMode() || entity.HasTag(TagEnum::moveable);
}

// Needs a single gesture, more than the minimum distance, and a touch that began on the selected
// entity or on a wall of its selected run. A swipe of exactly 0.1 is too short.
bool IsSwipeOnSelection(const Gesture& gesture) {
    const EntityController* selected = GameInputArbitrator::SelectedObject();
    const EntityController* touched = GameInputArbitrator::State().m_touchDownObject.Get();
    if (!selected || !touched || GestureObserver::Count() != 1) return false;
    if (gesture.DeltaSwipe.Length() <= SWIPE_MINIMUM_DISTANCE) return false;
    const ExpandSelectionHelper* selection = ExpandSelectionHelper::OfRun(*selected);
    if (touched != selected && !(selection && selection->IsInExpandedSelection(*touched))) return false;
    // Input that isn't a finger has no such state to check and is accepted; a finger must actually
    // have moved.
    const auto* finger = gesture.Inputs.empty() ? nullptr : dynamic_cast<const Finger*>(gesture.Inputs.front().get());
    return !finger || finger->State == FingerState::Moved;
}

void StartMove(EntityController& entity, bool useOriginalPosition) {
    if (entity.display) entity.display->SetMoveMode(true);
    // Must be read before the body moves: cancelling the move puts the entity back here, and
    // committing it clears this place on the grid.
    if (useOriginalPosition) GameInputArbitrator::State().m_originalPositionBeforeMove = entity.isobody->position();
    if (entity.display) entity.display->OnMoveStart();
    entity.isobody->OnMoveStart();
    entity.OnMoveStart(true);
}

// Returns whether the placement is allowed.
bool MoveTo(EntityController& entity, engine::Vector3 end) {
    if (ExpandSelectionHelper* selection = ExpandSelectionHelper::OfRun(entity)) {
        const EntityController* touched = GameInputArbitrator::State().m_touchDownObject.Get();
        // A run is moved relative to the wall under the finger, so that this wall follows it and
        // the others keep their distance. Without a touched body the selected entity is the
        // reference.
        const IsoBody* from = touched && touched->isobody ? touched->isobody : entity.isobody;
        selection->MoveSelection(from->position(), end);
        return selection->CanPlaceSelection();
    }
    entity.isobody->TweenToPosition(end);
    const bool isAllowed = Util::BuildingPlacementAllowed(entity);
    // An entity without a display still gets a valid answer; only its shadow and footprint are
    // skipped.
    if (!entity.display) return isAllowed;
    if (entity.display->HasShadow()) entity.display->UpdateShadowPosition();
    entity.display->SetFootprintColor(Util::FootprintColor(isAllowed));
    return isAllowed;
}

}  // namespace

// True means that the swipe was meant for the selection, even if nothing moved. For an entity that
// can't be dragged, DoMove2 returns without effect and the swipe moves the camera instead.
bool GameInputArbitrator::DragSelected(Gesture& gesture) {
    if (!IsSwipeOnSelection(gesture)) return false;
    DoMove2(gesture.Position);
    const EntityController* selected = SelectedObject();
    if (selected && !CanBeDragged(*selected)) GetCameraHelper().OnSwipe(gesture);
    return true;
}

// Does nothing without a selected body, for an entity that can't be dragged, or while the guide's
// step disables movement. These checks come before any change to the state, so a refused call
// leaves an earlier move as it was.
void GameInputArbitrator::DoMove(engine::Vector3 newPosition, bool nudge, bool useOriginalPosition) {
    GameInputState& state = State();
    EntityController* selected = SelectedObject();
    const RailStep* step = RailsMgr::IsEnabled() ? RailsMgr::CurrentStep() : nullptr;
    if (!selected || !selected->isobody || !CanBeDragged(*selected)) return;
    if (step && step->HasTags(TagEnum::disable_movement)) return;
    state.m_nudge = nudge;
    state.m_useOriginalPosition = useOriginalPosition;
    const engine::Vector3 end = Util::EntityClamp(*selected, newPosition);
    // The flag separates the first call from the rest: StartMove runs once per move, and its
    // stored starting position isn't overwritten by later steps.
    if (state.m_moveHappened)
        selected->OnMoving(end);
    else
        StartMove(*selected, useOriginalPosition);
    state.m_moveHappened = true;
    // Holds the verdict on the latest position only. Dragging over a blocked place and on to a
    // free one ends as a valid move.
    state.m_validMoveLocation = MoveTo(*selected, end);
    if (GlobalVars::inMapEditorMode) LayoutEditor::OnObjectMove(*selected, state.m_validMoveLocation);
}

void GameInputArbitrator::DoMove2(engine::Vector2 screenPosition) {
    DoMove(getFirstIsoTouchPoint(screenPosition), false, true);
}

engine::Vector3 GameInputArbitrator::getFirstIsoTouchPoint(engine::Vector2 screenPosition) {
    return InputHandlerHelper::GetIsoPos(screenPosition);
}

// Gives the entity a path to the position instead of dragging it, so no move is pending
// afterwards. The arrow needs a main camera to find its place on the screen; the path doesn't.
void GameInputArbitrator::MoveSelected(engine::Vector3 position) {
    EntityController* selected = SelectedObject();
    if (!selected) return;
    selected->PathTo(position, {});
    if (const engine::Camera* camera = engine::Camera::Main())
        MovementArrowAnimation::ShowAt(camera->WorldToScreen(IsoTransform::iso2Screen(position)));
}

void GameInputArbitrator::SetMoveHappened(bool happened) {
    State().m_moveHappened = happened;
}
bool GameInputArbitrator::GetMoveHappened() {
    return State().m_moveHappened;
}
void GameInputArbitrator::SetValidMoveLocation(bool valid) {
    State().m_validMoveLocation = valid;
}

// --- for developers

void GameInputArbitrator::CreateSelectedObject(std::string_view name) {
    if (!Util::HasDeveloperTools()) return;
    State().m_createSelectedMode = true;
    State().m_objectToCreate = Tag::GetTagFromString(name);
    GlobalMessage::Add(TextFormat::Format(MiscMessageMgr::GetWithLoc("input_to_place"), name));
}

void GameInputArbitrator::ToggleCreateSelectedMode(bool on) {
    // Switching off works for everyone, switching on only with developer tools.
    State().m_createSelectedMode = on && Util::HasDeveloperTools();
}

void GameInputArbitrator::SetObjectLevel(int32_t level) {
    State().m_objectToCreateLevel = level;
}

void GameInputArbitrator::CreateObjectAtTap() {
    const GameInputState& state = State();
    // Without a player model there is nobody to create the entity for, and the tap does nothing.
    EntityController* entity =
        Main::pm() ? EntityFactory::CreateEntityByConfig(state.m_objectToCreate, *Main::pm()) : nullptr;
    if (!entity) return;
    if (entity->IsUpgradable()) {
        // Climbs from the entity's own level: from 1 to a wanted 4 it levels up three times, and a
        // wanted level of 0 changes nothing. The display is refreshed once, after the last level.
        for (int level = entity->GetLevel(); level < state.m_objectToCreateLevel; ++level) entity->LevelUp({});
        entity->UpdateDisplay(false);
    }
    Main::AddToSimulation(entity);
    if (entity->isobody) entity->isobody->position(state.m_onTapIsoPos);
    entity->OnMoveComplete({});
}

}  // namespace game
