#pragma once

#include <string>

#include "Service.h"

namespace gameserver {

// Returns the platform's user with this number and a token of one of their devices, or -1.
int64_t CheckPlatformUser(Database& database, const std::string& number, const std::string& token);

int64_t UserOfToken(Database& database, const std::string& token);  // -1: none
int64_t UserOfName(Database& database, const std::string& name);    // the same; capitals don't count

// A user's city: -1 while there is none. Several may have the same one.
int64_t CityOfUser(Database& database, int64_t user);
void SetCityOfUser(Database& database, int64_t user, int64_t player);
bool HasUser(Database& database, int64_t player);

// The city that another device's code has offered to the device with this token: -1 if there is none, or if it belongs
// to an account by now. The device stays its own user's until the player takes the offer, which makes it that of the
// other one's guest.
int64_t OfferedCity(Database& database, const std::string& token);
bool IsOfferOutdated(Database& database, const std::string& token, int64_t city);  // it belongs to an account by now
void ForgetOffer(Database& database, const std::string& token);
bool TakeOfferedCity(Database& database, const std::string& token, int64_t city);  // false: another one, or none

// Earlier versions made a device that had entered a code another one's guest before its player had chosen. If that is
// so, it becomes the guest who has the player's own city, and the other city an offer.
bool ReturnToOwnGuest(Database& database, const std::string& token, int64_t city);

}  // namespace gameserver
