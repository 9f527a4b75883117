#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

// What others see of a player, and what protects the player from them.
class PlayerStatusModel {
  public:
    PENDING("the rest of a player's status record");
    double rating = 0;  // trophies
    double shieldEndTime = 0;
    bool shieldHidden = false;
};

}  // namespace game
