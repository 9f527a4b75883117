#include "world/market/PurchasedCollectibleHelper.h"

#include "config/bxml/UtilBXml.h"

namespace game {

PurchasedCollectibleHelperConfig::PurchasedCollectibleHelperConfig(const BXmlNode& node)
    : costType(Util::BXmlTagEnumNoEdit(node.FindChild("resource"), "costType")),
      costAmount(Util::BXmlInt(node.FindChild("resource"), "costAmount", 0)) {}

}  // namespace game
