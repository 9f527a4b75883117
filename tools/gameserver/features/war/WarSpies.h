#pragma once

#include "features/war/War.h"

namespace gameserver {

// What the enemy's spies have found out about the base.
void AddSpyReport(Database& database, const WarBase& base, JsonValue& record);

}  // namespace gameserver
