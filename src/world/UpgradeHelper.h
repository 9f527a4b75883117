#pragma once

#include <memory>

#include "engine/Pending.h"
#include "world/EntityHelper.h"

namespace game {

class UpgradeConfig;

// How an upgrade, or the building of a new entity, is to begin.
struct UpgradeStart {
    bool fromStash = false;
    bool shouldLevel = true;
    int previouslyAddedThisUpdate = 0;  // of a line that is laid at once
    bool roadPurchase = false;
    bool instantOverride = false;
    bool savePlayerState = true;
    bool saveEntity = true;
    int numCoalesced = 0;  // how long that line is
    bool specialDeal = false;
    bool useAlternateResource = false;
    bool doRebate = true;
    bool ignoreSelection = false;
};

// An entity with levels: what each costs, and the job that leads to the next.
class UpgradeHelper : public EntityHelper {
  public:
    PENDING("upgrades: levels, costs and the job");
    using EntityHelper::EntityHelper;
    int GetMaxLevel() const { return 0; }
    bool HasNextUpgradeLevel() const { return false; }
    TagEnum GetUpgradeType() const { return {}; }  // of the next level's cost
    int GetUpgradeAmount() const { return 0; }
    float GetUpgradeTime() const { return 0; }
    bool CanBuyThrough() const { return false; }
    int GetJobBuyThroughCost() const { return 0; }
    void DoBuyThrough() {}
    void LevelUp(bool, bool, bool) {}
    void AgeUp() {}
    void InstantUpgrade() {}
    void StartUpgrade(const UpgradeStart&) {}
    void StartUpgrade_WithPay(const UpgradeStart&) {}
    void StartUpgrade_WithoutPay(const UpgradeStart&) {}
    void CancelUpgrade() {}
    std::pair<TagEnum, int> GetRebate(bool, int, bool) const { return {}; }
    bool CanDoRebate() const { return false; }
    void UpdateNonPersistentStats(bool) {}
    void RemoveNonPersistentStats() {}
    void SetNonPersistentItemStats(int) {}
    void FillActionIconDataListTownHall(std::vector<ActionIconData>&) {}
};

}  // namespace game
