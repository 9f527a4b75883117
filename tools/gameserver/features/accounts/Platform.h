#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// The user of the account platform whom the number and the token of one of their devices name; -1 for anybody else.
int64_t CheckPlatformUser(Database& database, const std::string& number, const std::string& token);

// A user's city: -1 while there is none.
int64_t CityOfUser(Database& database, int64_t user);
void SetCityOfUser(Database& database, int64_t user, int64_t player);  // nobody else has it afterwards
bool HasUser(Database& database, int64_t player);
bool IsLeftByGuest(Database& database, int64_t player);  // the guest whose city it is isn't on any device now

}  // namespace gameserver
