#pragma once

#include <cstdint>
#include <string>

#include "liveops/events/buildings/GiftPick.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class EventSpellFactoryHelperConfig {
  public:
    explicit EventSpellFactoryHelperConfig(const BXmlNode& node);

    TagEnum GetSpell(int32_t buildingLevel) const;  // NULL_TAG, logged, for a tactic that the game doesn't have
    double GetRegenTime() const;                    // seconds

    std::string spell;  // without its level, unless ignoreLevel is set
    TagEnum airTroop;   // in place of a tactic
    int32_t amount;
    int64_t regenTime;
    bool ignoreLevel, isPersistent;
};

// An event building with a tactic or an air unit for the player. Either it fills up what the player has of them once in
// a while, or the player has one for as long as it stands.
class EventSpellFactoryHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void CollectSpellOrTroop();
    void RemovePersistentSpell();  // the building goes
    void ForceToBeReady();
    double GetRegenTimeLeft() const;
    bool OnCooldown() const { return m_isRegenerating && GetRegenTimeLeft() > 0; }

    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { m_pick.Forget(); }
    void SimTick() override;
    void RenderTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void Select() override;
    void Unselect() override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return m_pick.IsShown(); }
    void DoHarvest(HarvestOptions) override { CollectSpellOrTroop(); }
    std::optional<double> GetQueueTimeLeft() const override;
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

  private:
    const EventSpellFactoryHelperConfig& Config() const;
    TagEnum GetSpell() const;
    int32_t GetMissingSpells(TagEnum spell) const;
    std::string GetGiftName() const;
    bool GiveTroop(TagEnum troop);  // false: the player has one already
    bool GiveSpells(TagEnum spell);
    void ProvidePersistentSpell();
    void ProcessGuitarPick();
    void FinishRegenerate();

    double m_startTime = 0;  // of the regeneration, in seconds of game time
    bool m_isRegenerating = false;
    GiftPick m_pick{ec};
};

}  // namespace game
