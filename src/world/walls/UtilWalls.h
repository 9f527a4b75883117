#pragma once

#include <array>
#include <iterator>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "world/walls/WallType.h"

namespace game {

class EntityController;

// The neighbours of a piece of wall.
namespace Util {

engine::Vector3 GetAdjacentPoint(int posX, int posY, const EntityController& ec);  // so many footprints further
// A wall or gate that stands. Of a bastion its own piece of wall there; else, for who checks a gate, the bastion
// itself.
EntityController* GetAdjacentWall(const EntityController& ec, int posX, int posY, bool checkingGate);
struct WallDirection {
    int x, y;
};
inline constexpr WallDirection WALL_DIRECTIONS[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
using AdjacentWalls = std::array<EntityController*, std::size(WALL_DIRECTIONS)>;  // null where there is none
AdjacentWalls GetAdjacentWalls(const EntityController& ec, bool checkingGate);
EntityController* GetWallOrGateOnly(const EntityController& ec, int posX, int posY);  // never a bastion
// The entities with the tag at that place are redrawn: at once, or with the next step.
void UpdateWallAt(engine::Vector3 point, bool forceUpdate, TagEnum tag);
// The same for those on a piece's place and beside it. Nothing for a place that is none.
void UpdateWallsAround(const EntityController& ec, engine::Vector3 position, bool forceUpdate, TagEnum tag);
// Where the group stands that it is a part of; zero for an entity of its own.
engine::Vector3 GetGroupOrigin(const EntityController& ec);

// --- a piece of wall as a thin obstacle inside its cell
// Where a unit on a wall's cell steps to get off it, staying on its side. Elsewhere, the position itself.
engine::Vector3 GetFirstPositionFromWall(engine::Vector3 position, bool gatesAsWalls);
engine::Vector3 GetFirstPositionFromWall(engine::Vector3 position, engine::Vector3 wall, WallType type);
// Whether a step stays on the mover's side of the piece. It may end on the piece's centre line.
bool CanMoveThroughWall(engine::Vector3 position, engine::Vector3 nextLocation, const EntityController& wall,
                        bool gatesAsWalls);
bool CanMoveThroughWall(engine::Vector3 position, engine::Vector3 nextLocation, engine::Vector3 wall, WallType type);

}  // namespace Util
}  // namespace game
