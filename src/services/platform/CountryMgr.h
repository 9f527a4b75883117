#pragma once

#include <string>

namespace game {

// Where the player is, as the platform has found: some countries have rules of their own for purchases. The answer of
// the last run counts until there is a new one.
struct CountryMgr {
    static const std::string& Country();  // "US"; empty while it isn't known
    static bool IsJapan();
    static bool IsKorea();
    static void SetCountry(const std::string& code);
};

}  // namespace game
