#pragma once

#include "Service.h"

namespace gameserver {

// The age in a player's saved model; 1 without one.
int64_t ReadAge(Database& database, int64_t player);

}  // namespace gameserver
