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

engine::Vector3 GetAdjacentPoint(int posX, int posY, const EntityController& ec);  // posX and posY count footprints
// Returns the standing wall or gate at that place. For a bastion, returns its wall piece there; if there is none,
// returns the bastion itself when checkingGate is set, else null.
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
// The same for the entities at and beside the position. Does nothing for an invalid one.
void UpdateWallsAround(const EntityController& ec, engine::Vector3 position, bool forceUpdate, TagEnum tag);
// The position of the group that the entity is a part of; zero if it isn't part of one.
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
