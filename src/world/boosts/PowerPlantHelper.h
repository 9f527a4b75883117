#pragma once

#include <cstdint>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class PowerPlantHelperConfig {
  public:
    using EffectsByKind = SmallerDictionary<TagEnum, std::vector<TagEnum>>;

    explicit PowerPlantHelperConfig(const BXmlNode& node);

    TagEnum resourceCostKey;
    int32_t maxDefenseUses;  // below 1 a boost never ends
    float aoeDamagePercent;  // of the plant's full health, dealt to its neighbours when it falls
    EffectsByKind buildingEffects, buildingBoostedEffects;
};

// The power plant strengthens the defences in its range, which ask it for their share. The player can pay to boost it
// for a few defences. Paying counts as the first use.
class PowerPlantHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const PowerPlantHelperConfig& Config() const;

    void Reset() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    float GetRange() const override;
    void OnDeath() override;

    void Select() override;
    void Unselect() override;
    void UpdateSecondaryDisplay() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    bool IsBoosted() const { return m_isBoosted; }
    int32_t GetMaxDefenseUses() const { return Config().maxDefenseUses; }
    int32_t GetPowerPlantDamageBoost() const;  // percent
    // Both return 0 for a kind of building that doesn't get that effect.
    int32_t GetBaseAmount(TagEnum building, TagEnum effect) const;
    int32_t GetBoostedAmount(TagEnum building, TagEnum effect) const;

    void DoBoost();  // pays, or offers to buy what is missing
    void UpdateDefenseUses();
    void RemovePowerPlantBoost();

  private:
    void AddDefenderRows(std::vector<InfoBarData>& list) const;

    bool m_isBoosted = false;
    int32_t m_defenseUses = 0;
};

}  // namespace game
