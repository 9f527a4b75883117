#pragma once

#include "app/Main.h"
#include "engine/Pending.h"

namespace game {

// An item that ends at the same moment for all players, whenever they got it.
struct GlobalExpirationData {
    PENDING("rewards: such items, as offers and the inventory describe them");
    double expirationTimeSeconds = 0;

    double GetDurationAsMinutes() const { return (expirationTimeSeconds - Main::getTime()) / 60; }
};

}  // namespace game
