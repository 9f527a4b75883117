#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

class EntityController;

// The neighbours of a piece of wall.
namespace Util {

engine::Vector3 GetAdjacentPoint(int posX, int posY, const EntityController& ec);  // so many footprints further
// A wall or gate that stands. Of a bastion its own piece of wall there; else, for who checks a gate, the bastion
// itself.
EntityController* GetAdjacentWall(const EntityController& ec, int posX, int posY, bool checkingGate);
// Whatever has the tag there is drawn anew: at once, or with the next step.
void UpdateWallAt(engine::Vector3 point, bool forceUpdate, TagEnum tag);
// Where the group stands that it is a part of; zero for an entity of its own.
engine::Vector3 GetGroupOrigin(const EntityController& ec);

}  // namespace Util
}  // namespace game
