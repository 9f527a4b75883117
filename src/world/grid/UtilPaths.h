#pragma once

#include <vector>

#include "engine/Math.h"

namespace game {

class EntityController;

// Lines over the grid, and paths after they were found.
namespace Util {

using Waypoints = std::vector<engine::Vector3>;

// --- the cells along a line; those at its two ends don't count
bool HasLineOfSight(engine::Vector3 startPos, engine::Vector3 endPos);          // all are completely open
bool HasLineOfSight(engine::Vector3 startPos, const EntityController& target);  // up to its edge
bool HasWallBlockingLineOfSight(engine::Vector3 startPos, engine::Vector3 endPos);
// Rims of buildings are no obstacle here. Draws from the battle stream.
bool DoesTroopHaveClearPath(const EntityController& troop, const EntityController& target);

// --- points on the edge of a square target
engine::Vector3 GetPointOnEdgeOfTarget(engine::Vector3 startPos, const EntityController& target);
// Returns where a line from the square's centre towards the source leaves the square, which is first enlarged by `pad`.
// The line is rotated by a random angle of up to `randomPercent` percent of 180 degrees.
engine::Vector3 SquareIntersect(engine::Vector3 source, const engine::Bounds& bounds, float pad, float randomPercent);
engine::Vector3 SquareIntersectForBattle(engine::Vector3 source, const engine::Bounds& bounds, float pad,
                                         float randomPercent);

// --- paths
// Makes a found path fit for a unit in battle: it starts at the unit, ends at a place of its own beside the target,
// and differs a little from those of the others.
void PostProcessWaypoints(const EntityController& unit, const EntityController* target, Waypoints& waypoints);
Waypoints AddNoiseToPath(Waypoints waypoints, bool forBattle);  // moves the inner points within their cells
Waypoints SmoothWaypoints(const Waypoints& waypoints);          // skips waypoints by walking straight to later ones

// Of the four cells beside a cell, the one nearest to the entity; both in world coordinates.
engine::Vector3 FindClosestNonDiagonalGridSquare(const EntityController& entity, engine::Vector3 worldPos);
engine::Vector3 GetCurrentIsoPositionForPathfinding(const EntityController& entity);  // moved off a wall on its cell
engine::Vector3 GetPlaneDestination(engine::Vector3 position, bool exit);  // where a plane enters or leaves the map
inline engine::Vector3 CalcDirection(engine::Vector3 srcPos, engine::Vector3 targetPos) {
    return (targetPos - srcPos).Normalized();
}

}  // namespace Util
}  // namespace game
