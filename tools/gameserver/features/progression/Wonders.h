#pragma once

#include <cstdint>
#include <string_view>

#include "Service.h"

namespace gameserver {

// Gives what the server holds of a collected power, once, when the wonder's save tells of the collection.
void PayWonderPower(Call& call, const JsonValue& save);
bool HasFinishedWonder(Call& call, int64_t player, std::string_view kind);
// False if the chest isn't ready; else its cooldown begins.
bool UseWonderChest(Call& call, std::string_view kind, int64_t cooldown);

}  // namespace gameserver
