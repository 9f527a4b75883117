#pragma once

#include <optional>
#include <span>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// Where an entity may stand.
namespace Util {

using ExpandedSelection = std::span<const engine::Ref<EntityController>>;

struct PlacementAnswer {
    bool isAllowed = false;
    bool roadHere = false, wallHere = false, gateHere = false;  // found before the check ended
};

// Checks the building's current position. Entities of expandedSelection move with it, so they are no obstacle.
PlacementAnswer CheckBuildingPlacement(const EntityController& building, ExpandedSelection expandedSelection = {});
inline bool BuildingPlacementAllowed(const EntityController& building, ExpandedSelection expandedSelection = {}) {
    return CheckBuildingPlacement(building, expandedSelection).isAllowed;
}
bool IsInPlayableArea(float radius, engine::Vector3 origin);
// Whether the two entities block a common cell.
bool EntityInBlockedCoordinates(const EntityController& entity, const EntityController& overlapEntity);
// The nearest place on the grid for its footprint.
engine::Vector3 EntityClamp(const EntityController& entity, engine::Vector3 src);
engine::Color FootprintColor(bool isAllowed);
// The nearest free place for it: less than `radius` cells from the start, else from the middle of the map.
std::optional<engine::Vector3> FindCanPlaceSpot(EntityController& entity, engine::Vector3 start, int radius);
// The first free place on ever wider rings beside the middle of the map. The entity is left at the last one tried.
std::optional<engine::Vector3> FindCanPlaceSpotSpecial(EntityController& entity);
bool IsPlacementAllowed(engine::Vector3 location);  // of something that takes one cell
// Puts it on the nearest place of the grid, and colours its footprint by whether it may stand there.
void DoDirectMove(EntityController& entity, engine::Vector3 position, ExpandedSelection expandedSelection = {});

// --- a random matching cell around an entity, from the nearest ring that has one. Ring 1 touches its footprint.
// A cell matches if none of its entities has a tag of `filterOuts`, and each tag of `filterIns` is on one of them.
using TagFilter = std::span<const TagEnum>;
bool CheckPositionByTags(engine::Vector3 position, TagFilter filterOuts, TagFilter filterIns);
std::optional<engine::Vector3> FindSpotAround(const EntityController& entity, TagFilter filterOuts,
                                              TagFilter filterIns);
std::optional<engine::Vector3> FindSpotAroundForBattle(const EntityController& entity, int ring, TagFilter filterOuts,
                                                       TagFilter filterIns);
std::optional<engine::Vector3> FindNSpotsAroundForBattle(const EntityController& entity, TagFilter filterOuts,
                                                         TagFilter filterIns, int rings);
// Here a cell fits when it is completely open.
std::optional<engine::Vector3> FindVacantAround(const EntityController& entity);
std::optional<engine::Vector3> FindVacantAroundForBattle(const EntityController& entity, int rings = 4);

// --- destinations for spawned entities: a random place at the inner edge of locked land, else on the map's edge
std::optional<engine::Vector3> TryToGetDestination();
std::optional<engine::Vector3> TryToGetDestinationArea();  // snapped for a footprint of even size
bool CheckIfPosIsBlocked(engine::Vector3 position);
bool CheckIfAreaIsBlocked(engine::Vector3 position, int footprintSize);

}  // namespace Util
}  // namespace game
