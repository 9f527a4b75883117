#pragma once

#include <memory>
#include <string>

#include "config/tags/TagEnum.h"

namespace game {

class UpgradeConfig;
struct DeltaConfig;

// What the market asks for a kind: what building its first level costs.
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
