#pragma once

#include "features/war/War.h"

// On planning day, allies strengthen each other's bases.
namespace gameserver {

void AddDonations(Database& database, const WarBase& base, JsonValue& record);
// The room grows with the buildings until the battle day. The caller's game asks for the war every few seconds.
void MeasureRoomOfCaller(Call& call);

}  // namespace gameserver
