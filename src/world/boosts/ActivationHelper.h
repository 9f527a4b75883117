#pragma once

#include <cstdint>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
class GuitarPickController;

class ActivationHelperConfig {
  public:
    explicit ActivationHelperConfig(const BXmlNode& node);

    TagEnum resourceKey;
    int minLevel;   // lowest building level at which it can be filled
    TagEnum spell;  // the tactic that a fill brings
    bool hasFillDisplay;
};

// A building that works only after the player has filled it with a resource: an elite tower's charges, a silo's
// missile. A battle spends its own copy of the fill; the saved fill falls only when a charge is lost for good.
class ActivationHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const ActivationHelperConfig& Config() const;

    void Reset() override { m_fillLevel = m_battleFillLevel = 0; }
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { m_guitarPick = nullptr; }
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

    void UpdateSecondaryDisplay() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

    int32_t GetFillLevel() const { return m_fillLevel; }
    int32_t GetBattleFill() const { return m_battleFillLevel; }
    int32_t GetActivationCost() const;  // of a whole fill, with the player's discount
    int32_t GetNextActivationCost() const;
    int32_t CostToFill() const { return GetActivationCost() - m_fillLevel; }
    TagEnum ResourceToFill() const { return Config().resourceKey; }
    int32_t GetUseCost() const;

    void Fill();  // pays, or offers to buy what is missing
    void FreeFill();
    void ChargeUse();
    void ChargeBattleUse();

  private:
    int32_t WithDiscount(int32_t cost) const;
    bool CanBeFilled() const;
    void FillUp();
    InfoBarData MakeFillRow() const;
    void AddTacticRow(std::vector<InfoBarData>& list) const;

    int32_t m_fillLevel = 0, m_battleFillLevel = 0;
    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
