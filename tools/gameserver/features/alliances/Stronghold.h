#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// Removes a tactic that a battle has used from the tray and the inventory. Ignores one that isn't in the tray.
void UseTroopTactic(Call& call, const JsonValue& used);  // {"tactic": name, "level": n}

// Removes a tactic from the inventory, preferably one that isn't in the tray. Returns false if the caller has none.
bool GiveAwayTactic(Call& call, const std::string& item);

}  // namespace gameserver
