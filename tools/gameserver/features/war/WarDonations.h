#pragma once

#include "features/war/War.h"

// On planning day, allies strengthen each other's bases.
namespace gameserver {

void AddDonations(Database& database, const WarBase& base, JsonValue& record);

}  // namespace gameserver
