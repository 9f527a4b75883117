/*
 * Reads from XML which kinds and levels an event makes cheaper, and looks up in the upgrade
 * configs what those levels cost. GetManyByXml parses each node with GetByXml and, for gates and
 * walls, adds a second entry narrowed to the levels that have a second price.
 * CanUseAlternateResource and GetUpgradeType both go through CostsAfterLevel, where entry 0 is the
 * usual price and entry 1 the alternative one.
 */
#include "ui/speedups/ShowMeItem.h"

#include <algorithm>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilNames.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {
namespace {

// Returns the prices of the upgrade that follows a level; past the end, those of the last upgrade. The levels of roads
// start one lower.
const std::vector<DeltaConfig>& CostsAfterLevel(TagEnum kind, int32_t level) {
    static const std::vector<DeltaConfig> none;
    const auto& levels = UpgradeConfigsOf(kind);
    if (levels.empty()) return none;
    // Level 0 gives index 0 for a road and 1 for other kinds. A negative result becomes 0, and one
    // past the end becomes the last index.
    const auto index = static_cast<size_t>(std::max(0, level + (Util::KindHasTag(kind, TagEnum::road) ? 0 : 1)));
    return levels[std::min(index, levels.size() - 1)].persistentCostDeltas;
}

std::vector<int32_t> LevelsWithAlternateCost(const ShowMeItem& item) {
    std::vector<int32_t> levels = item.levels;
    // The condition tests the item's own list, not the copy that grows here. An empty list stands
    // for all levels, so each configured level becomes a candidate.
    for (int32_t level = 0; item.levels.empty() && level < std::ssize(UpgradeConfigsOf(item.tag)); ++level)
        levels.push_back(level);
    std::erase_if(levels, [&](int32_t level) { return !ShowMeItem::CanUseAlternateResource(item.tag, level); });
    return levels;
}

}  // namespace

ShowMeItem ShowMeItem::GetByXml(const BXmlNode& node) {
    ShowMeItem item{.key = std::string(node.FindAttributeValue("id")), .tag = Util::BXmlTagEnumNoEdit(node, "id")};
    std::string_view list = item.tag == TagEnum::NULL_TAG ? "" : node.FindAttributeValue("level");
    while (!list.empty()) {
        const std::string_view piece = list.substr(0, list.find(','));
        if (const auto level = JsonValue(std::string(piece)).To<int32_t>()) item.levels.push_back(*level);
        // The last piece has no comma after it, hence the minimum: "1,2" loses two characters,
        // then one.
        list.remove_prefix(std::min(list.size(), piece.size() + 1));
    }
    return item;
}

std::vector<ShowMeItem> ShowMeItem::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<ShowMeItem> items;
    for (const BXmlNode& node : nodes) {
        // This is a copy, not a reference, because the push_back below may move the vector's
        // elements.
        ShowMeItem alternate = items.emplace_back(GetByXml(node));
        if (alternate.tag != TagEnum::gate_base && alternate.tag != TagEnum::wall) continue;
        alternate.levels = LevelsWithAlternateCost(alternate);
        alternate.useAlternateResource = true;
        if (!alternate.levels.empty()) items.push_back(std::move(alternate));
    }
    return items;
}

bool ShowMeItem::CanUseAlternateResource(TagEnum tag, int32_t level) {
    return CostsAfterLevel(tag, level).size() > 1;
}

bool ShowMeItem::CheckLevel(int32_t level) const {
    return levels.empty() || std::ranges::count(levels, level) > 0;
}

std::string ShowMeItem::GetDisplayName() const {
    return Util::GetDisplayName(tag, curLevel);
}

TagEnum ShowMeItem::GetUpgradeType() const {
    const auto& costs = CostsAfterLevel(tag, curLevel);
    const size_t index = useAlternateResource ? 1 : 0;
    return index < costs.size() ? costs[index].tag : TagEnum::NULL_TAG;
}

}  // namespace game
