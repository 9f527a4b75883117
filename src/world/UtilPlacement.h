#pragma once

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

}  // namespace Util
}  // namespace game
