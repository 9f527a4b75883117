#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "battle/defences/GarrisonedDefenderHelper.h"
#include "battle/defences/GeneralDefence.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"
#include "liveops/events/buildings/GiftPick.h"
#include "progression/wonders/WonderBonus.h"

namespace game {

struct BXmlNode;
using EventGeneralBonus = WonderBonus;

class EventGeneralBuildingHelperConfig : public GeneralDefenceConfig {
  public:
    explicit EventGeneralBuildingHelperConfig(const BXmlNode& node);

    TagEnum generalType;
    std::string description;
    SmallerDictionary<TagEnum, std::vector<EventGeneralBonus>> eventGeneralBonuses;  // by their type
    GarrisonedDefenderHelperConfig::PlacementsByLevel placements;
};

// An event building in which a general of the event lives. At home the general stands on it and, from time to time, has
// tactics for the player. In a battle the general comes out to defend the city.
class EventGeneralBuildingHelper final : public GeneralDefence {
  public:
    using GeneralDefence::GeneralDefence;

    void HideDefenders();
    void ShowDefenders();
    void CollectGeneralPowerSpell();
    bool ShouldGeneralDefend() const { return m_shouldDefend; }
    void SetGeneralDefend(bool shouldDefend);

    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void Select() override;
    void Unselect() override;
    void OnMoveStart(bool) override { HideDefenders(); }
    void OnMoveComplete(const MoveEnd&) override { ShowDefenders(); }
    void OnDeath() override { HideDefenders(); }
    bool CanHarvest() const override { return m_pick.IsShown(); }
    bool ShouldHarvestOnTap() const override { return m_pick.IsShown(); }
    void DoHarvest(HarvestOptions) override { CollectGeneralPowerSpell(); }
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

  private:
    const EventGeneralBuildingHelperConfig& Config() const;
    const GeneralDefenceConfig& DefenceConfig() const override { return Config(); }
    bool DefendsNow() const override { return m_shouldDefend; }
    bool IsEnemy(const EntityController& unit) const override;
    void OnGeneralSent(TagEnum) override { HideDefenders(); }
    void TickAtHome() override;

    void StationGeneral();
    const EventGeneralBonus* GetPower() const;  // null: the general has no tactics
    TagEnum GetSpellTagWithLevel(const EventGeneralBonus& power) const;
    int32_t GetFreeSpells() const;  // that the player may still take
    double GetElapsed() const;
    bool OnCooldown() const;

    bool m_shouldDefend = true;
    double m_bonusStartTime = 0;      // of the last collection, in seconds of game time
    bool m_hideDisabledPick = false;  // the player has been told that there is no room
    engine::Ref<EntityController> m_stationedGeneral;
    GiftPick m_pick{ec};
};

}  // namespace game
