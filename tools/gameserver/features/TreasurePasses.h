#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// What a purchase of a treasure pass brings; docs/protocol/treasure_passes.md. False, and nothing has changed: there is
// no such offer, or the player still has that pass.
bool GrantTreasurePass(Call& call, const std::string& offer);

}  // namespace gameserver
