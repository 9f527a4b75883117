#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "Service.h"

namespace gameserver {

// The server-held currencies and inventory of a player.
int64_t ReadAmount(Database& database, int64_t player, std::string_view name);
void SetAmount(Database& database, int64_t player, std::string_view name, int64_t amount);
void AddAmount(Database& database, int64_t player, std::string_view name, int64_t change);

void GiveItem(Call& call, const std::string& item, int64_t count);
// Takes all of the items, or none if any is missing.
bool TakeItems(Call& call, const JsonValue& items);

// Things that are kept as they were sent, by kind and key. The newest of a key counts.
JsonValue ReadRecord(Database& database, int64_t player, std::string_view kind, std::string_view key);
void AddRecord(Database& database, int64_t player, std::string_view kind, std::string_view key, const JsonValue& data);
void SetRecord(Database& database, int64_t player, std::string_view kind, std::string_view key, const JsonValue& data);

// Returns a random number from 0 to below 1.
double DrawShare();
// For runs that have to go the same way again.
void SeedDraws(uint32_t seed);

}  // namespace gameserver
