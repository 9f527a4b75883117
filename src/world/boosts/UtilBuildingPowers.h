#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

class EntityController;
enum class TagEnum : uint16_t;

// Shared by the buildings that the player pays to charge and that battles use up: the silo, the power plant.
namespace Util {

// Takes the price and returns true. When the player has too little, it offers to buy the rest, calls retry on the
// building after that purchase, and returns false. `action` is the analytics event's action.
bool PayForBuildingPower(EntityController& building, std::string_view action, TagEnum resource, int32_t cost,
                         void (EntityController::*retry)());

bool IsReplayOfRealAttack();

// Shows a secondary display state over the building's main one, or none if it doesn't exist. Scaffolding stays during
// an upgrade.
void ShowSecondaryState(EntityController& building, const std::string& state);
const char* GetFillSuffix(float share);  // display state's suffix for a store that is this full; null: it looks empty
std::string GetLevelStateName(const EntityController& building);  // "level_3", with the prefix of the building's nation

}  // namespace Util
}  // namespace game
