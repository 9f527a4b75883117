#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "Service.h"

namespace gameserver {

// Gives what the server holds of a collected power, once, when the wonder's save tells of the collection.
void PayWonderPower(Call& call, const JsonValue& save);
bool HasFinishedWonder(Call& call, int64_t player, std::string_view kind);
// The amount "lastPaid" holds when the power last paid, in seconds. The client's technologies may shorten a cooldown,
// but not to less than half.
bool IsWonderPowerReady(Call& call, const std::string& lastPaid, int64_t cooldown);

}  // namespace gameserver
