#include "world/items/ItemHelperConfig.h"

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

ItemHelperConfig::ItemHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& effect : node.FindChildren("effect"))
        effects.push_back({Util::BXmlTagEnum(effect, "tag", TagEnum::NULL_TAG),
                           Util::BXmlTagEnum(effect, "extra", TagEnum::NULL_TAG), Util::BXmlInt(effect, "amount", 0)});
}

REGISTER_HELPER_CONFIG(ItemHelperConfig);

}  // namespace game
