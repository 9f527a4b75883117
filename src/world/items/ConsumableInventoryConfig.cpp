/*
 * Builds the tabs of a window layout from config nodes: the constructor reads each "tab" child, a
 * tab reads its "group" children, and a group collects the tags of its "type" children. A group
 * then tells through Lists whether a consumable belongs in it, given only whether it is held and
 * usable. A tab keeps the ID of its title and looks the text up on each call.
 */
#include "world/items/ConsumableInventoryConfig.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/texts/LocMgr.h"
#include "world/entity/HelperTypes.h"

namespace game {

using ArchiveGroup = ConsumableInventoryConfig::GroupConfig;
using ArchiveTab = ConsumableInventoryConfig::TabConfig;

ArchiveGroup ArchiveGroup::GetByXml(const BXmlNode& node) {
    // The order must match Sorting, because the index found here is cast to it: "ELIGIBLE" is at
    // index 3, which is Sorting::ELIGIBLE.
    static constexpr std::string_view SORTINGS[] = {"ALL", "OWN", "OWN_NOT_ELIGIBLE", "ELIGIBLE", "NOT_ELIGIBLE"};
    GroupConfig group;
    // A value that isn't in the table leaves the group at ALL, so it lists everything.
    if (const auto name = std::ranges::find(SORTINGS, node.FindAttributeValue("sort")); name != std::end(SORTINGS))
        group.SortingType = static_cast<Sorting>(name - std::begin(SORTINGS));
    for (const BXmlNode& type : node.FindChildren("type")) group.Types.push_back(Util::BXmlTagEnumNoEdit(type, "type"));
    return group;
}

bool ArchiveGroup::Lists(bool isHeld, bool isUsable) const {
    // The four named sortings split the combinations of held and usable, so a consumable falls
    // into exactly one of them.
    switch (SortingType) {
        case Sorting::OWN:
            return isHeld && isUsable;
        case Sorting::OWN_NOT_ELIGIBLE:
            return isHeld && !isUsable;
        case Sorting::ELIGIBLE:
            return !isHeld && isUsable;
        case Sorting::NOT_ELIGIBLE:
            return !isHeld && !isUsable;
        default:
            return true;
    }
}

ArchiveTab ArchiveTab::GetByXml(const BXmlNode& node) {
    return {.titleID = Util::BXmlLocID(node, "title", "titleID", true),
            .Icon = std::string(node.FindAttributeValue("icon")),
            .Category = Util::BXmlTagEnumNoEdit(node, "category"),
            .Groups = ReadConfigs<GroupConfig>(node.FindChildren("group"))};
}

std::string ArchiveTab::Title() const {
    return LocMgr::Get(titleID);
}

ConsumableInventoryConfig::ConsumableInventoryConfig(const BXmlNode& node)
    : Tabs(ReadConfigs<TabConfig>(node.FindChildren("tab"))) {}

REGISTER_HELPER_CONFIG(ConsumableInventoryConfig);

}  // namespace game
