#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/grid/WorldGrid.h"

// Small questions about the grid, and about places on it. Positions are game positions unless called world coordinates.
namespace game::Util {

// --- rounding that every build agrees on
float FixedPoint(float num, float amount);  // down to a multiple of 1 / amount
float Clamp(float num, float amount);       // to the nearest multiple of amount, halves to even ones
engine::Vector3 ClampV3(engine::Vector3 v, float amount);
engine::Vector3 FixedPointV3(engine::Vector3 v, float amount);
engine::Vector3 FloorV3(engine::Vector3 v);
inline engine::Vector3 V2D(engine::Vector3 v) {
    return {v.x, v.y};
}

// --- positions and cells
engine::Vector3 GetWorldCoordinatesOfPosition(engine::Vector3 position);
engine::Vector3 GetWorldCoordinatesOfEntity(const EntityController& entity);
engine::Vector3 GetGameCoordinatesOfPosition(engine::Vector3 worldPosition);
engine::Vector3 WorldToGame(int32_t x, int32_t y);
// A unit on the rim of a footprint stands slightly off the cell's centre.
engine::Vector2 GetPositionOffset(int32_t worldX, int32_t worldY);
engine::Vector2 GetPositionOffset(engine::Vector3 position);
engine::Vector3 IsoPositionWithoutPartialOffset(const EntityController& entity);

// --- what a cell is
bool ValidPosInWorld(engine::Vector2 worldPosition);
bool IsValidGridCoordinate(int32_t x, int32_t y);  // row and column 0 are none
bool IsCompletelyOpenGridSquare(engine::Vector3 position);
bool IsOpenOrPartialBlockedGridSquare(engine::Vector3 position);
bool HasGridCode(engine::Vector3 position, int32_t code);
bool ExistsAdjacentCellWithGridCode(int32_t x, int32_t y, int32_t code, bool checkDiagonals);
bool IsPlayable(engine::Vector2 coordinate, engine::Vector2 offset);
bool IsExpansion(engine::Vector2 coordinate, engine::Vector2 offset);
bool IsCoordinateOpen(engine::Vector2 coordinate, engine::Vector2 offset);

enum class ExpansionSide : int32_t { Up = 0, Left = 1, Down = 2, Right = 3 };
std::vector<ExpansionSide> GetOpenExpansionSides(const EntityController& expansion);  // that border open land

// --- who stands where
World::EntityList GetBuildsByTagByLocation(TagEnum tag, engine::Vector3 position);
EntityController* GetFirstBuildingByTagByLocation(TagEnum tag, engine::Vector3 position,
                                                  TagEnum excludedTag = TagEnum::NULL_TAG);
World::EntityList GetUnitsByTagByLocation(TagEnum tag, engine::Vector3 position, float radius);
World::EntityList GetEntitiesInIsoAreaOfType(engine::Vector3 position, float radius, TagEnum tag);
// On the cells that touch a side of the footprint; each once.
World::Entities GetAdjacentEntities(const EntityController& entity);

// --- shapes
// The cosine or the sine of a direction, whichever is larger in size. Dividing a square's half size by it gives the
// distance from its centre to its edge in that direction. 1 for the zero vector.
float DominantComponent(engine::Vector2 direction);
// Distance to the edge of a square; negative inside it.
float GetDistanceFromObjectBoundry(float targetExtents, engine::Vector3 targetPos, engine::Vector3 sourcePos);
float GetDistanceFromObjectBoundry(const EntityController& target, engine::Vector3 fromPosition);
float GetDistanceFromObjectBoundry(const EntityController& target, const EntityController& source, bool air = false);
engine::Vector2 GetCenterOfMass(const World::Entities& entities);
// Rotates a cell of a square footprint to the direction.
engine::Vector2 RotatePointWithinGridSpace(TagEnum direction, float x, float y, float gridSize);

// --- roads (UtilRoadCircuit.cpp). Buildings that a chain of roads joins to the town hall earn more.
struct RoadCircuit {
    World::Entities buildings, roads;
};
RoadCircuit GetBuildingsConnectedByRoad(EntityController& entity);
int32_t GetNumberOfBuildingsConnectedByRoad(EntityController& entity);
void ShowRoadCircuit();
void HideRoadCircuit();

}  // namespace game::Util
