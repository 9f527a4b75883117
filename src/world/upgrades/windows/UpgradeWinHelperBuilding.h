#pragma once

#include <string>

#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/UpgradeOffer.h"
#include "world/upgrades/windows/UpgradeWinController.h"

namespace game {

class ExpandSelectionHelper;
class InfoWinTroopController;
class UpgradeHelper;
struct LootItem;

// Upgrades a building, or several walls or roads at once.
class UpgradeWinHelperBuilding final : public UpgradeWinPanel {
  public:
    using UpgradeWinPanel::UpgradeWinPanel;

    void SetSubject(const Subject& subject) override;
    void Show(bool isGroup, bool useAlternateResource);  // of those that are selected with it

    void UpdateUI(bool displayOnly) override;
    void Upgrade() override { UpgradeBuildingCallBack(); }
    void Instant() override { InstantBuildingCallBack(); }
    void UseManuals() override { UseUpgradeManualsCallback(); }
    void ClaimUpgrade() override { ClaimUpgradeCallback(); }
    void UpgradeBuildingCallBack();
    void InstantBuildingCallBack();
    void UseUpgradeManualsCallback();
    void ClaimUpgradeCallback();
    Util::ManualCost GetUpgradeManualCost() const;
    bool HasEnoughUpgradeManuals() const { return Util::HasManuals(GetUpgradeManualCost()); }

  private:
    UpgradeHelper* Levels() const;         // of the shown building; null once it is gone
    ExpandSelectionHelper* Group() const;  // null for one alone
    void ShowHeading() const;
    UpgradeOffer MakeOffer() const;
    std::string FindRequirement() const;  // empty when nothing stands in the way
    std::string AgeRequirement() const;
    void ShowOffer(const UpgradeOffer& offer, bool displayOnly);
    void ShowManuals(const UpgradeOffer& offer);
    static void ApplyUpgradeManual(EntityController& entity, const Util::ManualCost& cost, EntityController& main);
    void ShowStats();
    bool RefuseBusy() const;
    void OfferCitizens(const UpgradeOffer& offer) const;
    void OfferWhatIsMissing(const UpgradeOffer& offer);
    void StartBuildingUpgrade();
    void StartInstantBuildingUpgrade(const UpgradeOffer& offer);

    // --- what the next level unlocks (UpgradeWinUnlocks.cpp)
    void AddUnlockSlots() const;
    InfoWinTroopController& AddSlot(const engine::SceneObject& slotTemplate, const std::string& spriteId) const;
    InfoWinTroopController& AddNewSlot(const std::string& spriteId, bool isTech = false) const;  // it says "New"
    void AddTroopSlot(TagEnum unit, int level) const;
    void AddArmoryUpgradeUnlocksSlots(int next) const;
    void AddBarrackUpgradeUnlocksSlots(int next) const;
    void AddFortUpgradeUnlocksSlots(int next) const;
    void AddSpellFactoryUpgradeUnlocksSlots(int next) const;
    void AddLibraryUpgradeUnlocksSlots(int next) const;
    void AddArchiveUnlockSlots() const;
    void AddQuantitySlots(int next) const;
    void AddRecipeSlots(int next) const;
    void SetupAgeUpRewards() const;
    void AddRewardSlot(const LootItem& reward) const;

    engine::Ref<EntityController> ec;
    bool m_expandSelection = false;  // several, of which ec was selected, as long as they are
    bool m_useAlternateResource = false;
};

}  // namespace game
