#pragma once

#include "Service.h"

namespace gameserver {

// A battle has used one: it leaves the tray and the inventory. Anything that isn't in the tray is ignored.
void UseTroopTactic(Call& call, const JsonValue& used);  // {"tactic": name, "level": n}

}  // namespace gameserver
