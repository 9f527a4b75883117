#pragma once

#include <array>
#include <cstdint>
#include <vector>

#include "engine/Ref.h"
#include "services/settings/LocalNotifManager.h"
#include "world/boosts/BoostsInRange.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
struct EarnRecord;
class GuitarPickController;

class HarvestHelperConfig {
  public:
    explicit HarvestHelperConfig(const BXmlNode& node);
    TagEnum resourceKey{};     // GOLD, FOOD or OIL
    TagEnum maxResourceKey{};  // the entity's stat that says how much it can hold
    TagEnum resourceRate{};    // and how much it makes in an hour
};

// Farms, caravans and oil wells: they make a resource all the time, as much as they can hold, until the player collects
// it. What finds no room in the storages stays. While it is upgraded, a building makes nothing.
class HarvestHelper final : public EntityHelper, public LocalNotifSource {
  public:
    using EntityHelper::EntityHelper;
    ~HarvestHelper() override { LocalNotifManager::UnregisterNotifSource(*this); }

    void Reset() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    std::vector<LocalNotif> onRetrieveNotif() const override;
    void OnStartUpgrade() override { DoHarvest({.single = true}); }
    void OnLevelUp(bool) override { ResetHarvestTime(); }

    // --- what waits (HarvestHelperAmounts.cpp)
    TagEnum GetHarvestResourceType() const override { return Config().resourceKey; }
    double GetHarvestDeltaTime() const;  // seconds since it began to fill
    int GetHarvestResourceAvailable() const;
    float GetMaxResourceRate() const;  // in an hour, with bonuses
    int GetBaseMaxResourceRate() const;
    int GetMaxResourceAmount() const;
    int GetMaxResourceAmountUnBoosted() const;
    double GetTimeUntilCap() const;  // seconds; below 0 once it is full, infinite without production
    int GetFillPercent() const;
    int GetBonusPercent() const;
    bool HasBonus() const { return GetBonusPercent() > 0; }
    const BoostsInRange& GetBoostHarvestAmounts() const;
    int GetHarvestAmount() const override { return GetHarvestResourceAvailable(); }
    int GetHarvestCapUnBoosted() const override { return GetMaxResourceAmountUnBoosted(); }
    float GetHarvestTime() const override { return static_cast<float>(GetHarvestDeltaTime()); }

    // --- collecting
    bool AtHarvestIconThreshold() const;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override;
    void DoHarvest(HarvestOptions options) override;  // one touch collects all of the resource
    void OnHarvested();                               // shows what was collected
    void ResetHarvestTime();
    void BeginHarvestAt(double time) { m_lastTimeHarvested = time; }
    static void ResetCollections() { isCollectingResource = {}; }
    void SetHideGuitarPick(bool hide) override { m_hideGuitarPick = hide; }
    void SetHideDisabledPick(bool hide) override { m_hideDisabledPick = hide; }

    // --- what the player reads (HarvestHelperInfo.cpp)
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

    // --- battles (HarvestHelperLoot.cpp)
    void InitLootableFood(int amount) { InitLootable(TagEnum::FOOD, amount); }
    void InitLootableGold(int amount) { InitLootable(TagEnum::GOLD, amount); }
    void InitLootableOil(int amount) { InitLootable(TagEnum::OIL, amount); }
    int GetInitialBattleResourcesAvailable(TagEnum resource) const override;
    int GetAvailableBattleResources(TagEnum resource) const override;
    void StealResource(TagEnum resource, int amount) override;
    void DoDamageEffect(int damageAmount) const;

  private:
    struct Bonuses {
        int law = 0, artifact = 0, tech = 0, vip = 0;  // percent
    };
    struct Origins {
        int base = 0, tech = 0, artifact = 0, boost = 0;  // amounts
    };

    const HarvestHelperConfig& Config() const;
    Bonuses GetBonuses() const;
    Origins GetOrigins() const;
    void ReportHarvest(EarnRecord record, int moved) const;
    void RollTradeGood(int amount, int moved) const;
    void HarvestSingle(bool showParticles);
    void HarvestMultiple();
    void ShowPick();
    void CollectByIcon();
    void InitLootable(TagEnum resource, int amount);

    static inline std::array<bool, 4> isCollectingResource{};

    double m_lastTimeHarvested = 0;
    int m_storedResources = 0;  // carried over from before
    int m_transferred = 0;      // collected, and not yet shown
    engine::Ref<GuitarPickController> m_guitarPick;
    bool m_hideDisabledPick = false, m_hideGuitarPick = false, m_isNotifSource = false;
    int m_lootableResources = 0, m_initialResourcesAvailable = 0;
    mutable BoostsInRange m_boosts;  // cached for the fixed step m_boostsStep
    mutable int m_boostsStep = -1;
};

}  // namespace game
