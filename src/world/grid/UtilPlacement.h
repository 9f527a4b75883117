#pragma once

#include <optional>
#include <span>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Where an entity may stand.
namespace Util {

using ExpandedSelection = std::span<const engine::Ref<EntityController>>;

struct PlacementAnswer {
    bool isAllowed = false;
    bool roadHere = false, wallHere = false, gateHere = false;  // seen before the answer was clear
};

// Where its body stands now. What moves with it is no obstacle.
PlacementAnswer CheckBuildingPlacement(const EntityController& building, ExpandedSelection expandedSelection = {});
inline bool BuildingPlacementAllowed(const EntityController& building, ExpandedSelection expandedSelection = {}) {
    return CheckBuildingPlacement(building, expandedSelection).isAllowed;
}
bool IsInPlayableArea(float radius, engine::Vector3 origin);
// Whether the cells that one really occupies meet those of the other.
bool EntityInBlockedCoordinates(const EntityController& entity, const EntityController& overlapEntity);
// The nearest place on the grid for its footprint.
engine::Vector3 EntityClamp(const EntityController& entity, engine::Vector3 src);
engine::Color FootprintColor(bool isAllowed);
// The nearest free place for it: less than `radius` cells from the start, else from the middle of the map.
std::optional<engine::Vector3> FindCanPlaceSpot(EntityController& entity, engine::Vector3 start, int radius);
// Where a line from the middle of a square towards the source leaves the square, grown by `pad`. The line is turned by
// chance, by up to so many percent of half a turn.
engine::Vector3 SquareIntersect(engine::Vector3 source, const engine::Bounds& bounds, float pad, float randomPercent);

}  // namespace Util
}  // namespace game
