/*
 * Reads a building's recipes from the "recipe" children of its config node, one for each.
 */
#include "world/trade/TradeHelperConfig.h"

#include "content/gameconfig/FindConfig.h"
#include "world/entity/HelperTypes.h"

namespace game {

TradeHelperConfig::TradeHelperConfig(const BXmlNode& node)
    : recipes(ReadConfigs<RecipeConfig>(node.FindChildren("recipe"))) {}

REGISTER_HELPER_CONFIG(TradeHelperConfig);

}  // namespace game
