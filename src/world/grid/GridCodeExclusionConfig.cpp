/*
 * Reads one cell from each "coordinate" child of a config node, with 0 for an absent x or y, and
 * registers the class as a helper config.
 */
#include "world/grid/GridCodeExclusionConfig.h"

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

GridCodeExclusionConfig::GridCodeExclusionConfig(const BXmlNode& node) {
    for (const BXmlNode& cell : node.FindChildren("coordinate")) {
        coordinates.push_back(
            {static_cast<float>(Util::BXmlInt(cell, "x", 0)), static_cast<float>(Util::BXmlInt(cell, "y", 0))});
    }
}

REGISTER_HELPER_CONFIG(GridCodeExclusionConfig);

}  // namespace game
