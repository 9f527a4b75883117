#pragma once

#include <optional>
#include <string>

#include "Service.h"

namespace gameserver {

// The newest answers to each player's requests that have changed something. By them a repeated request runs only once.
std::string WriteAnswer(const Reply& reply, int64_t now);
std::optional<std::string> FindAnswer(Database& database, int64_t player, const std::string& request);
void KeepAnswer(Database& database, int64_t player, const std::string& request, const std::string& answer);

}  // namespace gameserver
