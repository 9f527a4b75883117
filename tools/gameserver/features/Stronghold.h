#pragma once

#include <cstdint>
#include <string>

#include "Service.h"

namespace gameserver {

// A battle has used one: it leaves the tray and the inventory. Anything that isn't in the tray is ignored.
void UseTroopTactic(Call& call, const std::string& kind, int32_t level);

}  // namespace gameserver
