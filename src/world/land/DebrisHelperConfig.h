#pragma once

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Stones and stumps that citizens clear away.
class DebrisHelperConfig {
  public:
    PENDING("debris: the price, time and rewards of clearing it");
    explicit DebrisHelperConfig(const BXmlNode& node)
        : costType(Util::BXmlTagEnum(node, "costType", TagEnum::NULL_TAG)) {}
    TagEnum costType;
};

}  // namespace game
