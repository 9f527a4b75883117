#pragma once

#include "engine/Pending.h"

namespace game {

// Where the player is: some countries have rules of their own for purchases.
struct CountryMgr {
    PENDING("the player's country");
    static bool IsJapan() { return false; }
    static bool IsKorea() { return false; }
};

}  // namespace game
