/*
 * Declares the armory's version of ResearchHelper. The public methods start research and answer
 * questions about units and slots, while the private overrides supply the base class with the
 * details of a slot and with the armory's window. Both share the slots, which the base class owns
 * and which are read through GetSlot.
 */
#pragma once

#include <vector>

#include "progression/research/ResearchHelper.h"
#include "services/settings/LocalNotifManager.h"

namespace game {

class ArmoryHelperConfig;

// Raises troops, tactics, generals, vehicles, aircraft and coalitions by a level. A troop's first research unlocks it.
class ArmoryHelper final : public ResearchHelper, public LocalNotifSource {
  public:
    // The entity is handed to the base class together with TRAITS.
    explicit ArmoryHelper(EntityController& entity);
    ~ArmoryHelper() override;
    const ArmoryHelperConfig& Config() const;

    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void LoadObject(const JsonValue& save) override;
    std::vector<LocalNotif> onRetrieveNotif() const override;

    // --- research
    bool StartResearch(TagEnum item);
    // Finishes the research at once. The caller has taken the crowns. deductResearchCost: also take the resources.
    bool StartInstantResearch(TagEnum item, bool deductResearchCost);
    bool IsItemBeingResearched(TagEnum item) const;
    // Also returns an item whose time is over but which hasn't been collected, unlike
    // GetResearchingArmoryTags.
    TagEnum GetItemBeingResearched(bool firstSlot) const { return GetSlot(firstSlot).item; }
    std::vector<TagEnum> GetResearchingArmoryTags() const;  // whose time isn't over
    // StartResearch passes 1 when no scale applies, so only a larger value counts as one.
    bool HasTimeScale(bool firstSlot) const { return GetSlot(firstSlot).timeScale > 1; }
    bool HasTimeScale(TagEnum item) const;
    // Without an argument, the current slot is meant.
    bool HasTimeScale() const override { return HasTimeScale(IsCurrentSlotFirst()); }
    Amount GetSecondSlotPrice() const override;
    bool HasMoreToResearch() const override;
    SpeedableTarget::Ptr MakeSpeedableTarget(bool firstSlot) override;
    void ShowInfo(bool firstSlot) const override;

    // --- the lists
    const std::vector<TagEnum>& GetTroopTypes() const;
    // The numbers here and below are positions in ResearchCategory and must follow its order: if a
    // category were inserted at 2, IsGeneral would ask for the wrong list.
    bool IsTroop(TagEnum type) const { return IsIn(0, type); }
    bool IsSpell(TagEnum type) const { return IsIn(1, type); }
    bool IsGeneral(TagEnum type) const { return IsIn(2, type); }
    bool IsFactory(TagEnum type) const { return IsIn(3, type); }
    bool IsAircraft(TagEnum type) const { return IsIn(4, type); }
    bool IsCoalition(TagEnum type) const { return IsIn(5, type); }

  private:
    // Shared by all armories.
    static const Traits TRAITS;

    bool IsKnown(const ResearchSlot& slot) const override;
    double TimeOf(const ResearchSlot& slot) const override;
    std::string NameOf(const ResearchSlot& slot) const override;
    std::string IconOf(const ResearchSlot& slot) const override;
    Amount CurrentPriceOf(const ResearchSlot& slot) const override;
    int32_t LevelOf(const ResearchSlot& slot) const override;
    std::string_view SpendingOf(const ResearchSlot& slot) const override;
    std::string_view BeginningOf(const ResearchSlot& slot) const override;
    void Collect(const ResearchSlot& done, const Action& next) override;
    bool HasReasonToRemind() const override;
    void OpenWindow() override;
    void RefreshWindow() override;
    bool HideWindow() override;

    // The category must be a valid position for ResearchCategory::At.
    bool IsIn(int32_t category, TagEnum type) const;
    // Does nothing without a player. The two methods below use the player without a test, so they
    // may only be called from here.
    void Raise(TagEnum item);
    void RaiseTroop(TagEnum troop);
    void RaiseCoalition(TagEnum coalition);
};

}  // namespace game
