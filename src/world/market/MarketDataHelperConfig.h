#pragma once

#include <memory>
#include <string>

#include "config/tags/TagEnum.h"

namespace game {

class UpgradeConfig;
struct DeltaConfig;

// A kind's market price, which is the cost of its first level.
class MarketDataHelperConfig {
  public:
    void SetConfig(std::shared_ptr<const UpgradeConfig> config);

    int GetNumRequiredCitizens() const;
    int GetOverrideNumCitizens() const;
    std::string GetDisplayName() const { return "No Title"; }
    std::string GetDescription() const { return {}; }
    TagEnum GetCostType() const;
    float GetBuildTime() const;  // seconds
    int GetPercentFaster() const;
    int GetCostAmount() const;
    int GetOriginalCostAmount() const;  // before a sale
    int GetCostPercentDiscount() const;

  private:
    const DeltaConfig* Cost() const;  // none: it is free

    std::shared_ptr<const UpgradeConfig> m_config;
};

}  // namespace game
