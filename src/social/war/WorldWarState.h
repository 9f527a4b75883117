#pragma once

#include <cstdint>

namespace game {

// Where the player's alliance stands. NONE is for windows that haven't shown any state yet.
enum class WorldWarState : uint8_t { NOT_IN_ALLIANCE, IDLE, SEARCHING, PLANNING_DAY, BATTLE_DAY, RESULTS, NONE };

// The size of the map, by its territories.
enum class WorldWarMap : uint8_t { TWENTY, FIFTY, HUNDRED, NONE };

}  // namespace game
