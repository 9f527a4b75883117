#include "world/trade/TradeHelperConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "world/entity/HelperTypes.h"

namespace game {

RecipeConfig RecipeConfig::GetByXml(const BXmlNode& node) {
    return {std::string(node.FindAttributeValue("name")),
            DeltaConfig::GetManyByXml(node.FindChild("outputs").FindChildren("output")),
            Util::BXmlLocID(node, "displayName", "displayNameID", true)};
}

TradeHelperConfig::TradeHelperConfig(const BXmlNode& node)
    : recipes(ReadConfigs<RecipeConfig>(node.FindChildren("recipe"))) {}

ActivationHelperConfig::ActivationHelperConfig(const BXmlNode& node)
    : minLevel(Util::BXmlInt(node, "minLevel", 0)), spell(Util::BXmlTagEnumNoEdit(node, "spell")) {}

REGISTER_HELPER_CONFIG(ActivationHelperConfig);

REGISTER_HELPER_CONFIG(TradeHelperConfig);

}  // namespace game
