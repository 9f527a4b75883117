#pragma once

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
class GuitarPickController;

class ServerHarvestHelperConfig {
  public:
    explicit ServerHarvestHelperConfig(const BXmlNode& node);
    TagEnum resourceKey{};     // MYSTERIOUS_FRAGMENT
    TagEnum maxResourceKey{};  // the entity's stat that says how much it can hold
    TagEnum resourceRate{};    // and how much it makes in an hour
};

// A generator whose product the server holds: the museum's fragments. They gather since the last collection, a time
// that the server keeps with the museum's record; it also decides how many a collection brings.
class ServerHarvestHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnRemovedFromSimulation() override { m_guitarPick = nullptr; }
    void SimTick() override;
    void OnStartUpgrade() override;
    void OnLevelUp(bool instantUpgrade) override;
    void SetHideGuitarPick(bool hide) override { m_hideGuitarPick = hide; }
    void SetHideDisabledPick(bool hide) override { m_hideDisabledPick = hide; }

    TagEnum GetHarvestResourceType() const override { return Config().resourceKey; }
    double GetHarvestDeltaTime() const;  // seconds since the last collection
    int GetHarvestResourceAvailable() const { return GetAmountMadeAt(GetMaxResourceRate()); }
    int GetBaseHarvestResourceAvailable() const {  // without bonuses
        return GetAmountMadeAt(static_cast<float>(GetBaseMaxResourceRate()));
    }
    float GetMaxResourceRate() const;  // in an hour, with bonuses
    int GetBaseMaxResourceRate() const;
    int GetMaxResourceAmount() const;
    int GetMaxResourceAmountUnBoosted() const;
    double GetTimeUntilCap() const;  // seconds
    int GetBonusResourceRatePercent() const;
    int GetHarvestAmount() const override { return GetHarvestResourceAvailable(); }
    int GetHarvestCapUnBoosted() const override { return GetMaxResourceAmountUnBoosted(); }
    float GetHarvestTime() const override { return static_cast<float>(GetHarvestDeltaTime()); }

    bool AtHarvestIconThreshold() const;  // it is full
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override;
    void DoHarvest(HarvestOptions options) override;

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    const ServerHarvestHelperConfig& Config() const;
    int GetAmountMadeAt(float ratePerHour) const;
    void ShowPick();
    void CollectByIcon();
    void ShowHarvested(int amount) const;

    engine::Ref<GuitarPickController> m_guitarPick;
    bool m_hideGuitarPick = false, m_hideDisabledPick = false;
};

}  // namespace game
