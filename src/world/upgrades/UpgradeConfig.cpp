/*
 * Reads the levels of a kind from its XML and answers questions about them. The constructor of
 * UpgradeHelperConfig turns each "upgrade" node into an UpgradeConfig, in document order, and the
 * position in that list then serves as the level for lookups and totals. UpgradeConfigsOf gives
 * other code the same list by kind. Missing attributes get defaults, so a sparse node still yields
 * a usable level.
 */
#include "world/upgrades/UpgradeConfig.h"

#include <algorithm>
#include <limits>

#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "core/text/Decimals.h"
#include "engine/Math.h"
#include "world/entity/EntityConfig.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

namespace {

UpgradeConfig::Deltas ReadDeltas(const BXmlNode& level, std::string_view list) {
    return DeltaConfig::GetManyByXml(level.FindChild(list).FindChildren("delta"));
}

// Changes of a maximum stand apart from the others.
void ReadDeltas(const BXmlNode& level, std::string_view list, UpgradeConfig::Deltas& plain,
                UpgradeConfig::Deltas& max) {
    // Moving the deltas out is fine, as the list read here is a temporary that ends with the loop.
    for (DeltaConfig& delta : ReadDeltas(level, list)) (delta.isMax ? max : plain).push_back(std::move(delta));
}

}  // namespace

UpgradeConfig UpgradeConfig::GetFromXml(const BXmlNode& node) {
    UpgradeConfig config;
    config.level = Util::BXmlInt(node, "level", 0);
    config.time(Util::BXmlFloat(node, "time", 0));
    config.numCitizens = Util::BXmlInt(node, "numCitizens", 0);
    // Falls back to numCitizens, which therefore has to be read first.
    config.overrideNumCitizens = Util::BXmlInt(node, "overrideNumCitizens", config.numCitizens);
    config.timeScale(Util::BXmlDouble(node, "timeScale", 1));
    config.persistentCostDeltas = ReadDeltas(node, "persistentCostDeltas");
    // The persistent lists are not split, so changes of a maximum stay among the others here.
    config.persistentPlayerDeltas = ReadDeltas(node, "persistentPlayerDeltas");
    ReadDeltas(node, "nonPersistentPlayerDeltas", config.nonPersistentPlayerDeltas,
               config.nonPersistentMaxPlayerDeltas);
    ReadDeltas(node, "nonPersistentItemDeltas", config.nonPersistentItemDeltas, config.nonPersistentMaxtItemDeltas);
    return config;
}

void UpgradeConfig::time(float minutes) {
    m_minutes = CutToHundredths(minutes);
}

void UpgradeConfig::timeScale(double scale) {
    m_scale = CutToThousandths(scale);
}

UpgradeHelperConfig::UpgradeHelperConfig(const BXmlNode& node)
    : nationSpecific(Util::BXmlBool(node, "nationSpecific", false)),
      nationLevel(Util::BXmlInt(node, "nationLevel", 0)) {
    for (const BXmlNode& level : node.FindChildren("upgrade"))
        upgradeConfigs.push_back(UpgradeConfig::GetFromXml(level));
}

const UpgradeConfig* UpgradeHelperConfig::TryGetUpgradeConfigLevel(int level) const {
    // The range is tested before the cast, which would turn -1 into a huge index. Without levels
    // GetMaxLevel is -1, so any level gives null.
    return level >= 0 && level <= GetMaxLevel() ? &upgradeConfigs[static_cast<size_t>(level)] : nullptr;
}

int UpgradeHelperConfig::GetUpgradeLevelRequirement(TagEnum general) {
    const TagEnum unlock = Util::GetUnlockKey(Tag::GetStringFromTag(general));
    int result = -1;
    // The loop doesn't stop at a match, so the last one wins: an unlock listed at levels 3 and 7
    // gives 7. The number is the level attribute, not the position in the list.
    for (const UpgradeConfig& config : UpgradeConfigsOf(TagEnum::fort))
        if (std::ranges::count(config.nonPersistentItemDeltas, unlock, &DeltaConfig::tag) > 0) result = config.level;
    return result;
}

int UpgradeHelperConfig::GetTotalAmountNonPersistentItemAtLevel(TagEnum tag, int level) const {
    int total = 0;
    // Adds up the levels from 0 to the given one, inclusive. With 2, 3 and 4 at levels 0 to 2,
    // level 1 gives 5, and level 9 is cut to 2 and gives 9. A negative level gives 0. Changes of a
    // maximum are not counted.
    for (int i = 0; i <= std::min(level, GetMaxLevel()); ++i)
        for (const DeltaConfig& delta : upgradeConfigs[static_cast<size_t>(i)].nonPersistentItemDeltas)
            if (delta.tag == tag) total += delta.GetAmount();
    return total;
}

UpgradeManualCostConfig UpgradeManualCostConfig::GetByXml(const BXmlNode& node) {
    UpgradeManualCostConfig cost;
    cost.amount = Util::BXmlInt(node, "amount", 0);
    cost.minLevel = Util::BXmlInt(node, "minLevel", 0);
    // Without the attribute there is no upper limit. A maximum below the minimum is raised to it,
    // so 5 to 3 becomes 5 to 5 and the range holds at least one level.
    cost.maxLevel = std::max(Util::BXmlInt(node, "maxLevel", std::numeric_limits<int>::max()), cost.minLevel);
    return cost;
}

const std::vector<UpgradeConfig>& UpgradeConfigsOf(TagEnum kind) {
    // Static, because the function returns a reference that must outlive the call.
    static const std::vector<UpgradeConfig> NONE;
    const EntityConfig* config = EntityConfig::Get(kind);
    const UpgradeHelperConfig* upgrades = config ? config->upgradeHelperConfig.Get() : nullptr;
    return upgrades ? upgrades->upgradeConfigs : NONE;
}

}  // namespace game
