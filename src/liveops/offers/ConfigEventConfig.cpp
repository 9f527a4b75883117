/*
 * Finds the building levels that config events have made cheaper and lists them for the player.
 * SetAllTargets has each event rebuild its own list through DiscountedLevels, then merges these
 * into one shared list without duplicates, the dearest first. HasShowMe only reads what the last
 * rebuild left, whereas GetShowMeTargets rebuilds first. The lists reflect the player's buildings
 * and costs at that moment and don't follow later changes.
 */
#include "liveops/offers/ConfigEventConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilItemKinds.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {
namespace {

using ConfigEvents = std::vector<std::shared_ptr<ConfigEventConfig>>;

// The iterator goes straight into the config's vector, so it must not be kept across a change to
// the list.
ConfigEvents::iterator FindConfigEvent(std::string_view id) {
    return std::ranges::find_if(Main::gameConfig().configEventConfigs,
                                [id](const auto& event) { return event->id == id; });
}

// One list for the whole program: each rebuild overwrites what earlier callers still refer to.
std::vector<ShowMeItem>& ValidTargets() {
    static std::vector<ShowMeItem> targets;
    return targets;
}

// The cost isn't part of the key, so the same level from two events counts as one target. The
// tuple holds references and must not outlive the item.
auto TargetKey(const ShowMeItem& item) {
    return std::tie(item.key, item.useAlternateResource, item.curLevel);
}

// The levels that the player could reach more cheaply now, each with what it would cost in crowns.
class DiscountedLevels {
  public:
    // The order decides which cost is kept: levels from the inventory go in first at 0 crowns, and
    // Has then keeps the later steps from adding the same level at a price.
    explicit DiscountedLevels(const ShowMeItem& item) : m_item(item) {
        for (const int level : Util::GetInventoryBuildingLevels(item.tag, item.levels)) Add(level, 0);
        for (const auto& building : Main::GetSimulationObjectsUsingTag(item.tag)) AddUpgrade(*building);
        AddNewBuilding();
    }
    const std::vector<ShowMeItem>& Targets() const { return m_targets; }

  private:
    bool Has(int32_t level) const { return std::ranges::count(m_targets, level, &ShowMeItem::curLevel) > 0; }
    void Add(int32_t level, int32_t crowns) {
        m_targets.push_back({.key = m_item.key,
                             .tag = m_item.tag,
                             .useAlternateResource = m_item.useAlternateResource,
                             .costAmount = crowns,
                             .curLevel = level});
    }
    void AddUpgrade(const EntityController& building) {
        // An upgrade is listed under the level it leads to: a building at level 4 is checked and
        // added as 5. Of several buildings at the same level only the first is added.
        const int32_t next = building.GetLevel() + 1;
        if (building.IsEventBuilding() || !m_item.CheckLevel(next) || building.IsUpgrading() ||
            building.AtMaxUpgrades() || Has(next) ||
            !ConfigEventConfig::HasDiscount(building, m_item.useAlternateResource))
            return;
        Add(next, BuyoutCalculator::ConvertResourcesToGems(building.GetUpgradeAmount(), building.GetUpgradeType()));
    }
    void AddNewBuilding() {
        if (!m_item.CheckLevel(1) || Has(1) ||
            !ConfigEventConfig::HasDiscount(m_item.tag, 1, m_item.useAlternateResource) ||
            TagQuery::All(m_item.tag).Count() >= Main::pm()->GetTotalMaxStat(m_item.tag))
            return;
        // HasDiscount has already returned false for a kind without a config, so the pointer isn't
        // null here.
        const EntityConfig& kind = *EntityConfig::Get(m_item.tag);
        Add(1, BuyoutCalculator::ConvertResourcesToGems(kind.GetMarketCostAmount(), kind.GetCostType()));
    }

    // A reference, so the item has to outlive this object; SetValidTargets keeps it within one
    // pass of its loop.
    const ShowMeItem& m_item;
    std::vector<ShowMeItem> m_targets;
};

}  // namespace

ConfigEvents ConfigEventConfig::GetManyByXml(const BXmlNode& node) {
    ConfigEvents events;
    for (const BXmlNode& child : node.FindChildren("configEvent")) {
        const auto& event = events.emplace_back(std::make_shared<ConfigEventConfig>());
        event->id = Util::BXmlString(child, "id", "");
        event->showMeItems = ShowMeItem::GetManyByXml(child.FindChild("entities").FindChildren("entity"));
    }
    return events;
}

bool ConfigEventConfig::IsConfigEventActive(std::string_view id) {
    // An empty id means that no event is required, so it counts as active.
    return id.empty() || FindConfigEvent(id) != Main::gameConfig().configEventConfigs.end();
}

bool ConfigEventConfig::HasShowMe(std::string_view id) {
    const auto event = FindConfigEvent(id);
    return event != Main::gameConfig().configEventConfigs.end() && !(*event)->validItems.empty();
}

void ConfigEventConfig::RemoveConfig(std::string_view id) {
    // An event read without an id has an empty one and would be found by it; an empty argument
    // therefore removes nothing.
    const auto event = id.empty() ? Main::gameConfig().configEventConfigs.end() : FindConfigEvent(id);
    if (event != Main::gameConfig().configEventConfigs.end()) Main::gameConfig().configEventConfigs.erase(event);
}

bool ConfigEventConfig::HasDiscount(const EntityController& building, bool useAlternateResource) {
    // A changed number of citizens is enough, whichever resource is asked about.
    if (building.NumCitizensConsumed() != building.GetOriginalNumCitizens()) return true;
    return useAlternateResource ? building.GetOriginalAlternateUpgradeAmount() != building.GetAlternateUpgradeAmount()
                                : building.GetOriginalCostAmount() != building.GetUpgradeAmount();
}

bool ConfigEventConfig::HasDiscount(TagEnum kind, int32_t level, bool useAlternateResource) {
    const EntityConfig* config = EntityConfig::Get(kind);
    if (!config) return false;
    const auto cost = [&](bool original) {
        // The same calculation runs with and without the discounts, and a difference between the
        // two results marks the level as discounted.
        return Util::GetUpgradeResourceAmount(level, *config, *Main::pm(), original, useAlternateResource);
    };
    return Util::GetNumCitizensConsumed(kind, level) != Util::GetOriginalNumCitizens(kind, level) ||
           cost(true) != cost(false);
}

void ConfigEventConfig::SetValidTargets() {
    validItems.clear();
    for (const ShowMeItem& item : showMeItems) {
        // Entries without a tag, or whose tag isn't a building, yield no targets.
        if (item.tag == TagEnum::NULL_TAG || (!Util::IsBuilding(item.tag) && !Util::NonStoreBuilding(item.tag)))
            continue;
        const DiscountedLevels levels(item);
        validItems.insert(validItems.end(), levels.Targets().begin(), levels.Targets().end());
    }
}

void ConfigEventConfig::SetAllTargets() {
    std::vector<ShowMeItem>& targets = ValidTargets();
    targets.clear();
    for (const auto& event : Main::gameConfig().configEventConfigs) {
        event->SetValidTargets();
        // The first event in the config's order supplies the entry that is kept.
        for (const ShowMeItem& item : event->validItems)
            if (std::ranges::find(targets, TargetKey(item), TargetKey) == targets.end()) targets.push_back(item);
    }
    // Stable, so targets of equal cost keep the order of the events; those from the inventory, at
    // 0 crowns, come after any that cost something.
    std::ranges::stable_sort(targets, std::greater(), &ShowMeItem::costAmount);
}

const std::vector<ShowMeItem>& ConfigEventConfig::GetShowMeTargets() {
    // Each call does the full rebuild, and the returned reference shows the new contents after the
    // next one.
    SetAllTargets();
    return ValidTargets();
}

}  // namespace game
