#pragma once

#include <string>
#include <string_view>

#include "Service.h"

namespace gameserver {

std::string NewToken();  // that nobody can guess
// The hash that stands for a secret of this kind: the secret itself is never stored.
std::string Recognise(std::string_view kind, const std::string& secret);
void ForgetDevice(Database& database, const std::string& device);  // it opens no city any more

enum class SessionState { Good, Unknown, Replaced };  // replaced: somebody has logged in since
SessionState CheckSession(Database& database, int64_t player, const std::string& token);
int64_t PlayerOfSession(Database& database, const std::string& token);  // -1: none that is good
// The player whose city opens for the device or the platform's user that an open request names; -1: none.
int64_t PlayerOfDevice(Database& database, const JsonValue& body);

// Accounts cost nothing, so one counts little until it has been played: its requests wait behind those of players, and
// it shares its turns with all others like it. An hour is enough for the first twenty accounts that are founded within
// an hour, a second one for the next twenty, and so on up to a day.
bool IsNewcomer(Database& database, int64_t player);
void AddNewcomer(Call& call, int64_t player);
void CountPlay(Call& call);  // the player has saved

}  // namespace gameserver
