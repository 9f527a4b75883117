#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

std::string NewToken();  // that nobody can guess

// Creates the account on the first login of a device.
Reply LogIn(Call& call);

enum class SessionState { Good, Unknown, Replaced };  // replaced: somebody has logged in since
SessionState CheckSession(Database& database, int64_t player, const std::string& token);
int64_t PlayerOfSession(Database& database, const std::string& token);  // -1: none that is good

}  // namespace gameserver
