#pragma once

#include <vector>

#include "config/bxml/BXmlNode.h"
#include "world/trade/RecipeConfig.h"

namespace game {

// A building that trades goods by recipes.
class TradeHelperConfig {
  public:
    explicit TradeHelperConfig(const BXmlNode& node);
    std::vector<RecipeConfig> recipes;
};

}  // namespace game
