#pragma once

#include <cstdint>
#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;

class VaultHelperConfig {};  // a marker

// Locks one load of food, gold or oil away. After some time it comes back with interest; before that it costs crowns.
class VaultHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    // --- the load: always a full one, or none
    void Deposit(TagEnum resourceKey, int resourceAmount);
    void Withdraw();                     // nothing happens when it wouldn't fit
    int GetAmountAfterInterest() const;  // what it would be now
    int GetInterestPercent() const;      // at the end of its time
    TagEnum GetStoredKey() const { return m_storedKey; }
    int GetStoredAmount(TagEnum resourceKey) const { return resourceKey == m_storedKey ? GetAmountAfterInterest() : 0; }
    double GetDepositTime() const { return static_cast<double>(m_depositTime); }
    double GetTimeLeft() const;  // seconds, until it can be taken for nothing
    bool IsEmpty() const { return m_storedKey == TagEnum::NULL_TAG; }
    bool IsBoosted() const;  // a technology adds interest
    bool CanDepositFoodGold() const { return IsEmpty(); }
    bool CanDepositOil() const { return GetOilCapacity() >= 1 && IsEmpty(); }
    bool CanHarvest() const override;

    // --- what it holds. Bonuses that were there at the deposit count until the withdrawal.
    int GetFoodGoldCapacity() const;
    int GetOilCapacity() const;
    int GetPotentialOilCapacity() const;  // once oil can be kept here

    void SetHideGuitarPick(bool hide) override { m_hideGuitarPick = hide; }
    void SetHideDisabledPick(bool hide) override { m_hideDisabledPick = hide; }
    void DoDoubleTapAction() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    int GetVaultCapBonusPercent(bool forceCurrentAmount) const;
    int LevelStat(TagEnum stat) const;
    void ShowPick();

    int m_storedAmount = 0;
    TagEnum m_storedKey{};
    int64_t m_depositTime = 0;
    int m_wonderBonusAmount = 0, m_artifactBonusAmount = 0;  // at the deposit; 0: none
    engine::Ref<GuitarPickController> m_guitarPick;
    bool m_hideDisabledPick = false, m_hideGuitarPick = false;
};

}  // namespace game
