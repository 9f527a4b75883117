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
bool IsNewcomer(Database& database, int64_t player);                    // has played for less than an hour

}  // namespace gameserver
