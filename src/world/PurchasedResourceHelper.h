#pragma once

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// A package of a resource, from the store or the market.
class PurchasedResourceHelperConfig {
  public:
    PENDING("resource packages");
    TagEnum resourceKey{};
    int amount = 0;
    float fillPercent = 0;
    bool isFill = false;  // fills the storages by fillPercent instead
    int storeId = -1;
    TagEnum GetCostType() const { return TagEnum::NULL_TAG; }
    int GetCostAmount() const { return 0; }
    double GetStoreCostAmount() const { return 0; }  // real money
};

}  // namespace game
