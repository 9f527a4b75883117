#pragma once

#include <string>

namespace game {

// Where the player is, as the platform has found: some countries have rules of their own for purchases. The last known
// country is used until there is a new answer.
struct CountryMgr {
    static const std::string& Country();  // "US"; empty while it isn't known
    static bool IsJapan();
    static bool IsKorea();
    static void SetCountry(const std::string& code);
};

}  // namespace game
