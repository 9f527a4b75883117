#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// A battle has used one: it leaves the tray and the inventory. Anything that isn't in the tray is ignored.
void UseTroopTactic(Call& call, const JsonValue& used);  // {"tactic": name, "level": n}

// One leaves the inventory, rather one that isn't in the tray. False: the caller has none.
bool GiveAwayTactic(Call& call, const std::string& item);

}  // namespace gameserver
