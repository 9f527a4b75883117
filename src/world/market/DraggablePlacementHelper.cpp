/*
 * Lets the player place a number of equal objects in rows, with the entity ec as the dragger. The
 * first confirmation sets the anchor; from then on OnMoving draws a line of ghosts from it, and
 * each further confirmation hands the line to m_OnOkClick and goes on from its end. Ghosts move
 * between m_objectsToPlace, the line shown now, and m_objectPool, which keeps hidden ones for the
 * next redraw. When enough objects are placed or the player cancels, ExitDraggablePlacementMode
 * gives back the ghosts and the dragger.
 */
#include "world/market/DraggablePlacementHelper.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionWinController.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/SelectedInfoWinController.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilPlacement.h"
#include "world/market/DragLine.h"
#include "world/market/windows/ConfirmationOverlay.h"

namespace game {

namespace {

constexpr engine::Color GHOST_COLOR{0, 1, 0, 1};
// Line ends lie on whole cells, so anything under half a cell means the same end.
constexpr float REDRAW_DISTANCE = 0.5f;

}  // namespace

void DraggablePlacementHelper::Init(int numDraggables, Callback OnOkClick, Callback OnCancelClick) {
    m_OnOkClick = std::move(OnOkClick);
    m_OnCancelClick = std::move(OnCancelClick);
    m_numDraggables = numDraggables;
    m_enabled = true;
    ec.Object().SetActive(true);
    ec.StartPurchaseMode();
    // The dragger may still have an overlay from an earlier use, which is then set up again
    // instead of adding a second one.
    auto* overlay = ec.GetComponent<SimpleConfirmationOverlay>();
    if (!overlay) overlay = ec.Object().AddComponent<SimpleConfirmationOverlay>();
    overlay->Init(&ec, {});
    overlay->SetConfirmationAction([this] { InternalOnConfirmationClick(); });
    overlay->SetCancelAction([this] { InternalOnCancelClick(); });
    GameInputArbitrator::LockSelection(ec);
    // The helper can be used again, so the state of the last placement has to go, including the
    // anchor: without this, moves would draw lines before the first confirmation.
    m_objectsToPlace.clear();
    m_objectPool.clear();
    m_lastClampedPositon = {};
    m_totalObjectsPlaced = 0;
    m_anchorPositionReady = false;
    SetLabel(MiscMessageMgr::GetWithLoc("placement_moveto"));
}

void DraggablePlacementHelper::SetLabel(const std::string& text) {
    const Overlay* overlay = ec.GetOverlayComponent();
    if (auto* panel = overlay ? overlay->GetSelectedInfoWin() : nullptr) panel->levelLabel->SetText(text);
}

void DraggablePlacementHelper::OnMoving(engine::Vector3 endPosition) {
    // Before the first confirmation the move only carries the dragger, as there is no anchor to
    // draw from.
    if (!m_anchorPositionReady || !m_enabled) return;
    if (endPosition == m_anchorPosition) return ClearLine();
    const DragLine line = DragLine::Make(m_anchorPosition, endPosition);
    // Moves come in far more often than the line changes, and each redraw releases and places
    // every ghost. So it is skipped until the end reaches another cell.
    if (engine::Vector3::Distance(m_lastClampedPositon, line.end) < REDRAW_DISTANCE) return;
    DrawObjects(line.points);
    m_lastClampedPositon = line.end;
}

void DraggablePlacementHelper::DrawObjects(const std::vector<engine::Vector3>& points) {
    ReleaseLine();
    for (engine::Vector3 point : points) {
        // What is left overall, less the ghosts already in this line. With 5 left and 2 in the
        // line this is 3, and once the third stands the label reads [x]2.
        const int left = GetNumObjectsLeftToPlace() - static_cast<int>(m_objectsToPlace.size());
        if (left <= 0) return;
        // Set before the check below, so the next anchor follows the line across cells where
        // nothing may stand.
        m_nextAnchorPosition = point;
        EntityController* ghost = TakeGhost(point);
        if (!ghost) return;
        // The check needs an entity at its place, so the ghost is taken first and given back if
        // the cell is blocked. The line then goes on behind the obstacle, and the blocked cell
        // doesn't count.
        if (!Util::BuildingPlacementAllowed(*ghost)) {
            ReleaseGhost(*ghost);
            continue;
        }
        if (ghost->display) ghost->display->StartTintMode(GHOST_COLOR);
        m_objectsToPlace.emplace_back(ghost);
        SetLabel("[x]" + std::to_string(left - 1));
    }
}

// Never a part of the simulation.
EntityController* DraggablePlacementHelper::TakeGhost(engine::Vector3 position) {
    EntityController* ghost = nullptr;
    if (!m_objectPool.empty()) {
        ghost = m_objectPool.front().Get();
        m_objectPool.erase(m_objectPool.begin());
    }
    // Reached with an empty pool, or when the pooled entity no longer exists.
    if (!ghost) {
        ghost = EntityFactory::CreateEntityByConfig(ec.entityId, *Main::pm());
        if (!ghost) return nullptr;
        // Pooled ghosts have been through this already, so only a new one gets the dragger's level
        // and the purchase mode.
        ghost->SetLevel(ec.GetLevel());
        ghost->StartPurchaseMode();
    }
    ghost->Object().SetActive(true);
    ghost->ForcePosition(position);
    return ghost;
}

void DraggablePlacementHelper::ReleaseGhost(EntityController& ghost) {
    // Only hidden, not dismissed, as the next redraw will probably need it again. The exit
    // dismisses the whole pool.
    ghost.Object().SetActive(false);
    m_objectPool.emplace_back(&ghost);
}

void DraggablePlacementHelper::ReleaseLine() {
    // The list is emptied before the ghosts go to the pool, so none of them is in both at once.
    for (const engine::Ref<EntityController>& ghost : std::exchange(m_objectsToPlace, {}))
        if (ghost) ReleaseGhost(*ghost);
}

// Resets the last position, so that the next drag draws a line even if it ends at the same place as the last one.
void DraggablePlacementHelper::ClearLine() {
    ReleaseLine();
    m_lastClampedPositon = m_nextAnchorPosition = m_anchorPosition;
}

void DraggablePlacementHelper::EndRoadBuffMode() {
    ec.EndRoadBuffMode();
}

void DraggablePlacementHelper::InternalOnConfirmationClick() {
    const bool isAllowed = Util::BuildingPlacementAllowed(ec);
    if (!isAllowed && !m_anchorPositionReady) return;  // there is no anchor to start a line from
    // With an anchor and a free spot, the next line starts at the end of this one. On a blocked
    // spot the anchor stays where it is, while the confirmation goes on with the line as drawn.
    if (isAllowed && m_anchorPositionReady) {
        m_anchorPosition = m_nextAnchorPosition;
    } else if (isAllowed) {
        // The first confirmation sets the anchor under the dragger and places one object there, so
        // it already counts towards the total.
        m_anchorPosition = m_nextAnchorPosition = ec.isobody->position();
        if (EntityController* ghost = TakeGhost(m_anchorPosition)) m_objectsToPlace.emplace_back(ghost);
    }
    m_anchorPositionReady = true;
    // The callback must come before ClearLine, which empties m_objectsToPlace.
    if (m_OnOkClick) m_OnOkClick(*this);
    // With m_numDraggables at 5, the first confirmation makes 1, and a line of 4 then ends the
    // mode.
    m_totalObjectsPlaced += static_cast<int>(m_objectsToPlace.size());
    // This returns the dragger to its pool, so it must come last.
    if (m_totalObjectsPlaced >= m_numDraggables) return ExitDraggablePlacementMode();
    ClearLine();
    // The dragger moves to the new anchor before ShowDragger, which colours the footprint by
    // whether that place is free.
    ec.ForcePosition(m_anchorPosition);
    ShowDragger();
    SetLabel(MiscMessageMgr::GetWithLoc("placement_drag"));
}

void DraggablePlacementHelper::ShowDragger() {
    if (!ec.display) return;
    ec.display->Show();
    ec.display->SetMoveMode(true);
    ec.display->SetFootprintColor(Util::FootprintColor(Util::BuildingPlacementAllowed(ec)));
}

void DraggablePlacementHelper::InternalOnCancelClick() {
    // Copied because the exit gives up the dragger, and the call below shouldn't depend on the
    // member after that.
    const Callback OnCancelClick = m_OnCancelClick;
    ExitDraggablePlacementMode();
    if (OnCancelClick) OnCancelClick(*this);
}

void DraggablePlacementHelper::ExitDraggablePlacementMode() {
    // Clearing the flag first makes a second call do nothing, so nothing is dismissed twice.
    if (!std::exchange(m_enabled, false)) return;
    GameInputArbitrator::UnlockSelection(true);
    GameInputArbitrator::SetMoveHappened(false);
    ActionWinController::SetOnMove(false);
    // This puts the ghosts of the line into the pool, so that the loop below dismisses them along
    // with the hidden ones.
    ReleaseLine();
    for (const engine::Ref<EntityController>& ghost : std::exchange(m_objectPool, {}))
        if (ghost) EntityFactory::DismissObject(*ghost);
    ec.DestroySimpleConfirmationOverlay();
    EntityFactory::DismissObject(ec);
}

REGISTER_HELPER(DraggablePlacementHelper, DraggablePlacementHelperConfig);

}  // namespace game
