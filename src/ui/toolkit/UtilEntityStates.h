#pragma once

#include <string>

#include "world/entity/EntityController.h"

// The display state of a kind at a level, for its picture in a window. An entity in the city chooses its own.
namespace game::Util {

std::string GetEntityDisplayState(TagEnum entityId, int level);  // empty when it has none to show
EntityController::PartDisplays GetEntityGroupDisplayState(TagEnum entityId, int level);
EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(TagEnum building, int level);
bool IsRotatingShooter(const EntityConfig* config);  // it has a turret, and the player knows what that takes

}  // namespace game::Util
