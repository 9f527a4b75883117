#pragma once

#include <memory>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class UpgradeConfig;

// What the market asks for a kind: what building its first level costs.
class MarketDataHelperConfig {
  public:
    PENDING("market data from the first level's upgrade");
    void SetConfig(const std::shared_ptr<const UpgradeConfig>&) {}
    int GetCostAmount() const { return 0; }
    int GetOriginalCostAmount() const { return 0; }
    int GetCostPercentDiscount() const { return 0; }
    TagEnum GetCostType() const { return TagEnum::NULL_TAG; }
    float GetBuildTime() const { return 0; }  // seconds
    int GetPercentFaster() const { return 0; }
    int GetNumCitizens() const { return 0; }
    int GetOverrideNumCitizens() const { return 0; }
};

}  // namespace game
