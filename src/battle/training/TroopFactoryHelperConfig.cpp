/*
 * Reads which units a building trains, in the order of its troop nodes, and which room they take,
 * TROOPS if capStat is missing.
 */
#include "battle/training/TroopFactoryHelperConfig.h"

#include "config/bxml/UtilBXml.h"

namespace game {

TroopFactoryHelperConfig::TroopFactoryHelperConfig(const BXmlNode& node)
    : capStat(Util::BXmlTagEnum(node, "capStat", TagEnum::TROOPS)) {
    for (const BXmlNode& troop : node.FindChildren("troop"))
        troopTypes.push_back(Util::BXmlTagEnumNoEdit(troop, "type"));
}

}  // namespace game
