#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

struct BXmlNode;

// The cost, the duration and the effects of one level of a kind.
class UpgradeConfig {
  public:
    using Deltas = std::vector<DeltaConfig>;

    static UpgradeConfig GetFromXml(const BXmlNode& node);

    float time() const { return m_minutes; }  // minutes, to a hundredth
    void time(float minutes);
    double timeScale() const { return m_scale; }  // to a thousandth
    void timeScale(double scale);

    int level = 0;
    int numCitizens = 0;
    int overrideNumCitizens = 0;  // replaces numCitizens while GlobalVars::TimeCitizenConfigEnabled
    Deltas persistentCostDeltas;  // the cost, and maybe the same in another resource
    Deltas persistentPlayerDeltas;
    Deltas nonPersistentPlayerDeltas, nonPersistentMaxPlayerDeltas;
    Deltas nonPersistentItemDeltas, nonPersistentMaxtItemDeltas;

  private:
    float m_minutes = 0;
    double m_scale = 1;
};

// All levels of a kind; the first one is the unbuilt state.
class UpgradeHelperConfig {
  public:
    explicit UpgradeHelperConfig(const BXmlNode& node);

    const UpgradeConfig* TryGetUpgradeConfigLevel(int level) const;  // null past the end
    int GetMaxLevel() const { return static_cast<int>(upgradeConfigs.size()) - 1; }
    static int GetUpgradeLevelRequirement(TagEnum general);  // the fort's level that unlocks it, or -1
    int GetTotalAmountNonPersistentItemAtLevel(TagEnum tag, int level) const;

    std::vector<UpgradeConfig> upgradeConfigs;
    bool nationSpecific = false;
    int nationLevel = 0;
};

// How many manuals raise an entity from one of these levels to the next.
struct UpgradeManualCostConfig {
    int amount = 0;
    int minLevel = 0, maxLevel = 0;  // both inclusive

    static UpgradeManualCostConfig GetByXml(const BXmlNode& node);
    bool Holds(int level) const { return minLevel <= level && level <= maxLevel; }
};

// The levels of a kind; empty for a kind without levels.
const std::vector<UpgradeConfig>& UpgradeConfigsOf(TagEnum kind);

}  // namespace game
