#pragma once

#include "Service.h"

// General Orvane, once deployed, searches each building that her army damages for a trade good of the city's nation.
namespace gameserver {

// A building is searched at its first change in a battle. Returns whether a good was found there.
bool FindsTradeGood(Call& call, int64_t defender, int64_t building);
int64_t CountFoundTradeGoods(Call& call, int64_t attacker, int64_t battle);

}  // namespace gameserver
