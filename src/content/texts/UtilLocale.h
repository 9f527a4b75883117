#pragma once

#include <string>
#include <string_view>

// Which culture formats the prices of a store, and which picture of a web address suits this device.
namespace game::Util {

// "CA" gives "en-CA". Empty when no culture fits.
std::string GetCultureNameFromISO3166(std::string_view countryCode);
// By symbol ("€") or by code ("EUR"). Empty when no culture fits.
std::string GetCultureNameFromCurrencyCode(std::string_view code);

// ".../Bundles/promo.png" becomes "Bundles/promo_ETC_HD.png". Empty when the address names no such picture.
std::string GetSpecificSplashUrl(std::string_view url);

}  // namespace game::Util
