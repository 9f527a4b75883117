#pragma once

#include <string>

#include <span>

#include "world/entity/EntityController.h"
#include "world/entity/EntityPosition.h"

// The display state of a kind at a level, for its picture in a window. An entity in the city chooses its own.
namespace game::Util {

inline constexpr const char* GATE_GROUP = "group1";  // the only group of a gate that its picture shows

std::string GetEntityDisplayState(TagEnum entityId, int level);  // empty when it has none to show
EntityController::PartDisplays GetEntityGroupDisplayState(TagEnum entityId, int level);
EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(TagEnum building, int level);
// Places for generals take the given ones in turn; without any, the game's first general stands there.
EntityController::SoldierDisplays GetGarrisonedSoldierDisplays(std::span<const EntityPlacementConfig> places, int level,
                                                               TagEnum artset, std::span<const TagEnum> generals);
bool IsRotatingShooter(const EntityConfig* config);  // it has a turret, and the player has researched what it needs

}  // namespace game::Util
