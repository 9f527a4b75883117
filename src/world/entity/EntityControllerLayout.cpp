/*
 * Works out which grid cells an entity covers, and hands position, direction and layout work on to
 * its isobody. Cell lists come from the config relative to the entity, are turned by the
 * RotatableHelper if there is one, and may then be shifted to the footprint's start corner. The
 * isobody is optional: without it, queries here answer zero, false or empty bounds, and position
 * and layout changes do nothing. Orientation lives in the RotatableHelper instead, so copying a
 * layout has to update both.
 */
#include <algorithm>

#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/buildings/RotatableHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperCalls.h"
#include "world/grid/GridCodeExclusionConfig.h"
#include "world/grid/WorldGrid.h"

// Where an entity stands, and which cells it covers.
namespace game {

bool EntityController::HasGridCodeExclusions() const {
    return static_cast<bool>(c->gridCodeExclusionConfig);
}

// An entity without an exclusion config gives nullopt, which a caller can tell apart from a config
// whose list is empty.
std::optional<EntityController::Cells> EntityController::GetGridCodeExclusions(bool addEntityOffset) const {
    if (!HasGridCodeExclusions()) return std::nullopt;
    return GetCoordinates(c->gridCodeExclusionConfig->GetCoordinates(), addEntityOffset);
}

// Rotation has to come before the shift, because the helper is given cells relative to the entity.
// With a footprint that starts at (10, 20), a cell that is (1, 0) after rotation becomes (11, 20).
EntityController::Cells EntityController::GetCoordinates(const Cells& coordinates, bool addEntityOffset) const {
    Cells cells = RotateCoordinates(coordinates);
    if (addEntityOffset) {
        const CellRange footprint = World::GetEntityExtents(*this);
        for (engine::Vector2& cell : cells)
            cell = {cell.x + static_cast<float>(footprint.startx), cell.y + static_cast<float>(footprint.starty)};
    }
    return cells;
}

// Exclusions are requested with the entity offset, since they are compared with world cells. Both
// ends of the footprint are inclusive: startx 10 and endx 12 give three columns. Without
// exclusions the whole footprint is blocked.
EntityController::Cells EntityController::GetBlockedCoordinates() const {
    const Cells exclusions = GetGridCodeExclusions(true).value_or(Cells());
    const CellRange footprint = World::GetEntityExtents(*this);
    Cells blocked;
    for (int y = footprint.starty; y <= footprint.endy; ++y) {
        for (int x = footprint.startx; x <= footprint.endx; ++x) {
            const engine::Vector2 cell{static_cast<float>(x), static_cast<float>(y)};
            if (std::find(exclusions.begin(), exclusions.end(), cell) == exclusions.end()) blocked.push_back(cell);
        }
    }
    return blocked;
}

EntityController::Cells EntityController::RotateCoordinates(const Cells& coordinates) const {
    const auto* rotatable = Get<RotatableHelper>();
    return rotatable ? rotatable->RotateCoordinates(coordinates) : coordinates;
}

TagEnum EntityController::GetOrientation() const {
    const auto* rotatable = Get<RotatableHelper>();
    return rotatable ? rotatable->GetOrientation() : TagEnum::NULL_TAG;
}

void EntityController::SetOrientation(TagEnum orientation) {
    if (auto* rotatable = Get<RotatableHelper>()) rotatable->SetOrientation(orientation);
}

// The x side of the box stands for the whole footprint, and a fraction is cut off: 2.9 gives 2.
int EntityController::GetFootprintSize() const {
    return isobody ? engine::RoundTowardZero(isobody->box().x) : 0;
}

engine::Bounds EntityController::GetBounds() const {
    return isobody ? isobody->GetBounds() : engine::Bounds();
}

engine::Bounds EntityController::GetAttackBounds() const {
    return isobody ? isobody->GetAttackBounds() : engine::Bounds();
}

bool EntityController::Moves() const {
    return isobody && isobody->speed > 0;
}

// The limit is inclusive: an entity at z -3 can still be hit, one at -3.5 cannot.
bool EntityController::IsVulnerable() const {
    return isobody && isobody->position().z >= -3;
}

void EntityController::UpdatePositionAndWorldGrid(engine::Vector3 position) {
    if (isobody) isobody->UpdatePositionAndWorldGrid(position);
}

void EntityController::ForcePosition(engine::Vector3 position) {
    if (!isobody) return;
    // The world grid receives the new position before the isobody is forced to it; keep both
    // calls, or grid and body would disagree about where the entity stands.
    isobody->UpdateWorldGrid(position);
    isobody->ForcePosition2(position);
}

void EntityController::ForceDirection(engine::Vector3 direction) {
    if (!isobody) return;
    isobody->direction(direction);
    // The previous direction is overwritten too, here and in the display, so that nothing is left
    // of the old heading to turn from.
    isobody->lastDirection = direction;
    if (!display) return;
    display->interpolatedDirection(direction);
    display->ForceLastDirectionNameToCurrent();
}

void EntityController::ResetPosition() {
    if (isobody) isobody->ResetPosition();
}

bool EntityController::IsPositionValid() const {
    return isobody && isobody->IsPositionValid();
}

bool EntityController::UpdateActiveLayout() {
    return isobody && isobody->UpdateActiveLayout();
}

bool EntityController::IsValidMultiLayout() const {
    return isobody && isobody->IsValidMultiLayout();
}

void EntityController::SyncLayouts() {
    if (isobody) isobody->SyncLayouts();
}

void EntityController::CopyLayout(int fromIndex, int toIndex, bool fromIsWorldWar, bool toIsWorldWar) {
    if (!isobody) return;
    // Trees, mines and blessings stay out of a war.
    if (toIsWorldWar && IsNonCritical() && IsValidMultiLayout()) return InvalidateLayout(toIndex, true);
    // The early return above skips the orientation as well. Otherwise position and orientation are
    // copied with the same indices and war flags, so that the two stay matched.
    isobody->CopyLayout(fromIndex, toIndex, fromIsWorldWar, toIsWorldWar);
    if (auto* rotatable = Get<RotatableHelper>())
        rotatable->CopyOrientation(fromIndex, toIndex, fromIsWorldWar, toIsWorldWar);
}

void EntityController::InvalidateLayout(int layout, bool isToWorldWar) {
    if (isobody) isobody->InvalidateLayout(layout, isToWorldWar);
}

void EntityController::SetInvalidLayouts() {
    if (isobody) isobody->SetInvalidLayouts();
}

bool EntityController::IsLayoutValid(int layout) const {
    return isobody && isobody->IsLayoutValid(layout);
}

bool EntityController::IsWarLayoutValid(int layout) const {
    return isobody && isobody->IsWarLayoutValid(layout);
}

void EntityController::UpdateAllAdjacentTiles() {
    Tell(*this, HelperAnswers::WALLS_AND_ROADS, &EntityHelper::UpdateAllAdjacentTiles);
}

void EntityController::ForceUpdateAdjacentTiles() {
    // A hidden display stops the refresh, but an entity with no display at all still passes the
    // call to its road and wall helpers.
    if (display && display->IsHidden()) return;
    for (HelperKind kind : {HelperKind::RoadHelper, HelperKind::WallHelper})
        if (EntityHelper* helper = Find(kind)) helper->ForcedUpdateDisplay(true);
}

}  // namespace game
