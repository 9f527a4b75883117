#include "world/trade/TradeHelperConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "world/entity/HelperTypes.h"

namespace game {

TradeHelperConfig::TradeHelperConfig(const BXmlNode& node)
    : recipes(ReadConfigs<RecipeConfig>(node.FindChildren("recipe"))) {}

SpellFactoryHelperConfig::SpellFactoryHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& spell : node.FindChildren("spell"))
        spellTypes.push_back(Util::BXmlTagEnumNoEdit(spell, "type"));
}

REGISTER_HELPER_CONFIG(SpellFactoryHelperConfig);

}  // namespace game
