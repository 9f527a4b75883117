#pragma once

#include <string>

#include "Service.h"

// Loot tables, and the boxes and chests that are opened by them; see docs/protocol/rewards.md.
// Loot is paid into what the server holds, so it arrives exactly once, whatever becomes of the reply.
namespace gameserver {

// Returns the guaranteed items of a table, followed by the drawn ones, in the amounts of the player's age. Null for an
// unknown table.
JsonValue RollLoot(Call& call, const std::string& table);
// Currencies go to the player's amounts, everything else to the inventory.
void GrantLoot(Call& call, const JsonValue& items);
// Grants the items and answers with them and with the new inventory.
Reply PayLoot(Call& call, JsonValue items);

// The description that a box or a legendary artifact brings along; empty for everything else.
std::string PayloadOf(const std::string& item);

bool IsServerCurrency(std::string_view name);
// How the inventory lists so many of an item: a count, or the record of a box.
JsonValue InventoryValueOf(const std::string& item, int64_t count);

// From the player's last save.
int32_t ReadAge(Call& call, int64_t player);
int32_t ReadStartedAge(Call& call, int64_t player);  // also an age whose upgrade is still running
bool OwnsKind(Call& call, std::string_view kind);
// The highest level among them; 0 without any.
int64_t ReadLevelOfKind(Call& call, int64_t player, std::string_view kind);

}  // namespace gameserver
