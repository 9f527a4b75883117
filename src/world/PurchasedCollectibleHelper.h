#pragma once

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// A package of trade goods.
class PurchasedCollectibleHelperConfig {
  public:
    PENDING("packages of trade goods");
    TagEnum GetCostType() const { return TagEnum::NULL_TAG; }
    int GetCostAmount() const { return 0; }
};

}  // namespace game
