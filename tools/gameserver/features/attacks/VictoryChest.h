#pragma once

#include "Service.h"

namespace gameserver {

// Adds the stars of a counted attack to a player's victory chest, unless it is cooling down.
void AddVictoryStars(Call& call, int64_t player, int64_t stars);

}  // namespace gameserver
