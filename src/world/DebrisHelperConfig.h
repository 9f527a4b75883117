#pragma once

#include "config/BXmlNode.h"
#include "config/TagEnum.h"
#include "config/UtilBXml.h"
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
