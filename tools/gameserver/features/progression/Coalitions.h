#pragma once

#include <string>
#include <string_view>

#include "Service.h"

namespace gameserver {

// The player's coalitions as the client reads them: JSON text.
std::string DescribeCoalitions(Call& call, int64_t player);
JsonValue ReadCoalitions(Database& database, int64_t player);  // the active ones, by name
void RemoveCoalition(Database& database, int64_t player, std::string_view name);
void RemoveAllCoalitions(Database& database, int64_t player);

}  // namespace gameserver
