/*
 * Reads a kind's size, speeds and touch margins from a config node, with 0 as the fallback for
 * each.
 */
#include "presentation/display/IsoBodyConfig.h"

#include <cmath>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"

namespace game {

namespace {

// Ties go to the even count of halves: 1.3 becomes 1.5, but 1.25 is 2.5 halves and becomes 1.
float ToHalves(float size) {
    return std::nearbyint(size * 2) / 2;
}

}  // namespace

IsoBodyConfig::IsoBodyConfig(const BXmlNode& node)
    : box{ToHalves(Util::BXmlFloat(node, "x", 0)), ToHalves(Util::BXmlFloat(node, "y", 0)),
          ToHalves(Util::BXmlFloat(node, "z", 0))},
      speed(Util::BXmlFloat(node, "speed", 0)),
      fallSpeed(Util::BXmlFloat(node, "fallSpeed", 0)),
      touchExtraPadding(Util::BXmlFloat(node, "touchExtraPadding", 0)),
      touchExtraCornerRadius(Util::BXmlFloat(node, "touchExtraCornerRadius", 0)),
      touchUpOffset(Util::BXmlFloat(node, "touchUpOffset", 0)) {}

}  // namespace game
