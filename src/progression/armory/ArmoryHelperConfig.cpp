/*
 * Fills six lists of researchable kinds and the price of a second slot from one BXml node, all in
 * the constructor.
 */
#include "progression/armory/ArmoryHelperConfig.h"

#include "config/bxml/UtilBXml.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

std::vector<TagEnum> ReadResearchedKinds(const BXmlNode& armory, std::string_view element) {
    std::vector<TagEnum> kinds;
    // A kind that occurs twice in the data is kept twice, in the order the nodes come.
    for (const BXmlNode& node : armory.FindChildren(element)) kinds.push_back(Util::BXmlTagEnumNoEdit(node, "type"));
    return kinds;
}

}  // namespace

// The price falls back to 0 and its type to NULL_TAG; a list without elements of its name stays
// empty.
ArmoryHelperConfig::ArmoryHelperConfig(const BXmlNode& node)
    : secondSlotCost(Util::BXmlInt(node, "secondSlotCost", 0)),
      secondSlotCostType(Util::BXmlTagEnum(node, "secondSlotCostType", TagEnum::NULL_TAG)),
      troopTypes(ReadResearchedKinds(node, "troop")),
      spellTypes(ReadResearchedKinds(node, "spell")),
      generalTypes(ReadResearchedKinds(node, "general")),
      factoryTypes(ReadResearchedKinds(node, "factory")),
      aircraftTypes(ReadResearchedKinds(node, "aircraft")),
      coalitionTypes(ReadResearchedKinds(node, "coalition")) {}

REGISTER_HELPER_CONFIG(ArmoryHelperConfig);

}  // namespace game
