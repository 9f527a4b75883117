#pragma once

#include "engine/Pending.h"

namespace game {

class JsonValue;

// What the game's configuration holds.
struct GameConfig {
    PENDING("the game's configuration");
    static void PopulateLeagueRatings(const JsonValue&) {}
    static void ClearOffers() {}  // promotions and sales
};

}  // namespace game
