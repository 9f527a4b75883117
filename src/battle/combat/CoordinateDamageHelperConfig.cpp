/*
 * Reads gridSize from the config node, with the member's initial 6 handed over as the fallback
 * value.
 */
#include "battle/combat/CoordinateDamageHelperConfig.h"

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

CoordinateDamageHelperConfig::CoordinateDamageHelperConfig(const BXmlNode& node) {
    gridSize = Util::BXmlInt(node, "gridSize", gridSize);
}

REGISTER_HELPER_CONFIG(CoordinateDamageHelperConfig);

}  // namespace game
