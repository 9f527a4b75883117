#include "world/market/PurchasedCollectibleHelper.h"

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

PurchasedCollectibleHelperConfig::PurchasedCollectibleHelperConfig(const BXmlNode& node)
    : costType(Util::BXmlTagEnumNoEdit(node.FindChild("resource"), "costType")),
      costAmount(Util::BXmlInt(node.FindChild("resource"), "costAmount", 0)) {}

REGISTER_HELPER_CONFIG(PurchasedCollectibleHelperConfig);

}  // namespace game
