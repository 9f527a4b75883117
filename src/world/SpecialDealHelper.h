#pragma once

#include "engine/Pending.h"

namespace game {

// What a special deal puts into the player's hands.
class SpecialDealHelperConfig {
  public:
    PENDING("packages of special deals");
    int storeId = -1;
    double GetStoreCostAmount() const { return 0; }  // real money
};

}  // namespace game
