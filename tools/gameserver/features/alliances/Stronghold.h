#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// Removes a tactic that a battle has used from the tray and the inventory. Ignores one that isn't in the tray.
void UseTroopTactic(Call& call, const JsonValue& used);  // {"tactic": name, "level": n}

// Removes a tactic from the inventory. Returns false if the caller has none but in the tray.
bool GiveAwayTactic(Call& call, const std::string& item);

}  // namespace gameserver
