#include "progression/wonders/WonderHelperConfig.h"

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

WonderHelperConfig::WonderHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& bonus : node.FindChild("bonuses").FindChildren("bonus")) {
        const TagEnum type = Util::BXmlTagEnumNoEdit(bonus, "bonusType");
        wonderBonuses.GetOrAdd(type).push_back({type, Util::BXmlTagEnumNoEdit(bonus, "key")});
    }
}

REGISTER_HELPER_CONFIG(WonderHelperConfig);

}  // namespace game
