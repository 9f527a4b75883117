#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

class EntityController;

namespace Util {

// The name of a facing: of the four diagonals of the grid, with the points between them that the pictures have, or of
// all sixteen. The game's x runs to the north-east, y to the north-west.
TagEnum GetDirectionFromV3(engine::Vector3 facing, bool northSouth, bool eastWest, bool sixteen);

// The local player's side is always shown as the friendly one.
engine::Color GetAttackerColor();
engine::Color GetDefenderColor();
bool IsVehicle(const EntityController& entity);

}  // namespace Util
}  // namespace game
