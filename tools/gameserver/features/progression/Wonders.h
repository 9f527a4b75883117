#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "Service.h"

namespace gameserver {

// Gives what the server holds of a collected power, once, when the wonder's save tells of the collection.
void PayWonderPower(Call& call, const JsonValue& save);
bool HasFinishedWonder(Call& call, int64_t player, std::string_view kind);
// When another wonder last readied all powers, in seconds; 0: never.
int64_t ReadWondersReadied(Call& call);

}  // namespace gameserver
