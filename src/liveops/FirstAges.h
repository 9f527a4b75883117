#pragma once

#include <cstdint>

namespace game {

// From these ages on the server has expeditions, live events and merchants for a player: data/server says the same.
inline constexpr int32_t FIRST_AGE_OF_DOCKS = 3, FIRST_AGE_OF_EVENTS = 5, FIRST_AGE_OF_MERCHANTS = 5;

}  // namespace game
