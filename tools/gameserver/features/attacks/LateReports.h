#pragma once

#include <string_view>

#include "Service.h"

namespace gameserver {

// A save that an attack on the player's city has overtaken can't be carried out any more. It may still report battles
// of the player's own, which change no city: leaves only that in the call's body. Returns false if there is nothing.
bool KeepOnlyBattleReports(Call& call, std::string_view path);

}  // namespace gameserver
