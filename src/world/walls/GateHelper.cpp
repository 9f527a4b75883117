/*
 * Keeps a gate's direction, its doors and the grid in step with each other. Moves and changes next
 * to the gate set the dirty flag, and the next SimTick picks the direction from the neighbouring
 * walls. Turn then swaps the two groups of parts and redraws the doors from the open count, which
 * the units passing through share.
 */
#include "world/walls/GateHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/paths/FloodSearchManager.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/WorldGrid.h"
#include "world/walls/UtilWalls.h"

namespace game {

namespace {

constexpr const char *GROUP_ALONG_X = "group1", *GROUP_ALONG_Y = "group2";

}  // namespace

void GateHelper::OnAddedToSimulation() {
    if (ec.display) ec.display->display->SetActive(true);
    m_openCount = 0;  // the pooled object may still count units from its last use
    // The count has to be zero before this, since Turn redraws the doors from it. The direction is
    // provisional: the dirty flag makes the next step choose it from the neighbours.
    Turn(WallType::NW);
    m_dirty = true;
}

void GateHelper::OnNewWorldWakeup() {
    m_openCount = 0;
    UpdateGateDisplays();
}

void GateHelper::SimTick() {
    // The flag is cleared before the drawing, so a request that comes in meanwhile is kept for the
    // next step.
    if (std::exchange(m_dirty, false)) _UpdateDisplayWall();
}

void GateHelper::OnDeath() {
    UpdateAllAdjacentTiles();
    m_dirty = true;
    Main::RemoveFromSimulation(&ec);
    FloodSearchManager::DirtyAllLandmarks();
}

// --- display

void GateHelper::Turn(WallType type) {
    m_wallType = type;
    const bool alongX = type == WallType::NE;
    ec.HideGroupObjects(alongX ? GROUP_ALONG_Y : GROUP_ALONG_X);
    ec.ShowGroupObjects(alongX ? GROUP_ALONG_X : GROUP_ALONG_Y);
    UpdateGateDisplays();
}

void GateHelper::UpdateGateDisplays() {
    if (IsGateOpen())
        ec.ChangeGateDisplaysToOpen();
    else
        ec.ChangeGateDisplaysToClose();
}

void GateHelper::_UpdateDisplayWall() {
    if (ec.IsDead() || !ec.IsPositionValid()) return;
    const Util::AdjacentWalls neighbours = Util::GetAdjacentWalls(ec, false);
    // Only the neighbours at +x and -x decide. With walls at +y and -y, or with none, the gate
    // runs along y.
    Turn(neighbours[0] || neighbours[2] ? WallType::NE : WallType::NW);
    ec.UpdateGroupPositions();
}

void GateHelper::RotateGate() {
    Turn(m_wallType == WallType::NE ? WallType::NW : WallType::NE);
    ec.UpdateGroupPositions();
}

void GateHelper::UpdateAllAdjacentTiles() {
    Util::UpdateWallsAround(ec, ec.isobody->position(), false, TagEnum::wall);
}

// --- open and closed

void GateHelper::OpenGate(bool onOff) {
    const bool wasOpen = IsGateOpen();
    // With two units the count goes 1, 2, 1, 0, and only the first and the last change reach the
    // display and the grid. A surplus close stays at 0, so it can't cancel a later open.
    m_openCount = onOff ? m_openCount + 1 : std::max(m_openCount - 1, 0);
    if (onOff && wasOpen) return;
    if (!onOff && IsGateOpen()) return;
    UpdateGateDisplays();
    World::SetCode(ec.isobody->position(), World::GridCode::OpenGate, onOff);
}

bool GateHelper::PlacementAllowed() const {
    // Here a bastion counts even where it has no wall piece, so that the loop below can refuse it.
    const Util::AdjacentWalls neighbours = Util::GetAdjacentWalls(ec, true);
    const auto isThere = [&](size_t i) { return neighbours[i] && neighbours[i] != &ec; };
    for (size_t i = 0; i < neighbours.size(); ++i)
        if (isThere(i) && neighbours[i]->IsBastion()) return false;
    // Neighbours at +x and -x form a straight run and pass; +x together with +y would put a corner
    // at the gate and fails.
    return !((isThere(0) || isThere(2)) && (isThere(1) || isThere(3)));
}

// --- moves

void GateHelper::OnMoveStart(bool) {
    if (ec.display) ec.display->display->SetActive(true);
    Turn(WallType::NW);
    m_moveStartLocation = ec.isobody->position();
}

void GateHelper::CancelPurchase() {
    ec.HideGroupObjects(GROUP_ALONG_Y);
}

void GateHelper::OnMoveComplete(const MoveEnd& end) {
    // The pieces around the old place have to be redrawn without the gate, and those around the
    // new place with it.
    Util::UpdateWallsAround(ec, m_moveStartLocation, false, TagEnum::wall);
    UpdateAllAdjacentTiles();
    m_dirty = true;
    if (end.saveEntity) Main::UpdateEntity(ec);
}

REGISTER_HELPER(GateHelper, GateHelperConfig);

}  // namespace game
