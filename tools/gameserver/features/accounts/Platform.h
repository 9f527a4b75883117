#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// Returns the platform's user with this number and a token of one of their devices, or -1.
int64_t CheckPlatformUser(Database& database, const std::string& number, const std::string& token);

int64_t UserOfToken(Database& database, const std::string& token);  // -1: none
int64_t UserOfName(Database& database, const std::string& name);    // the same; capitals don't count

// A user's city: -1 while there is none.
int64_t CityOfUser(Database& database, int64_t user);
void SetCityOfUser(Database& database, int64_t user, int64_t player);  // nobody else has it afterwards
bool HasUser(Database& database, int64_t player);
bool IsLeftByGuest(Database& database, int64_t player);  // whether the guest who owns it isn't on any device now

}  // namespace gameserver
