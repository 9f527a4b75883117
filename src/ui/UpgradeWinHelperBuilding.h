#pragma once

#include <string>

#include "ui/UpgradeWinController.h"
#include "world/UtilUpgradeCosts.h"

namespace game {

class ExpandSelectionHelper;
class UpgradeHelper;

// Upgrades a building, or several walls or roads at once.
class UpgradeWinHelperBuilding final : public UpgradeWinPanel {
  public:
    using Entities = UpgradeWinController::Entities;
    using UpgradeWinPanel::UpgradeWinPanel;

    void SetBuilding(EntityController& target, bool useAlternateResource);
    void SetBuildings(const Entities& ecs, EntityController& target, bool useAlternateResource);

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
    // What the next level takes, in resources, citizens and time, and what crowns would make of it.
    struct Offer {
        TagEnum resource{};
        int amount = 0, undiscounted = 0, missing = 0;
        int citizens = 0, undiscountedCitizens = 0, available = 0;
        float time = 0;  // seconds
        int resourceCrowns = 0, timeCrowns = 0;
        int Crowns() const { return resourceCrowns + timeCrowns; }
        int ShownAmount() const { return missing >= 1 ? amount - missing : amount; }  // beside the crowns
    };

    UpgradeHelper* Levels() const;         // of the shown building; null once it is gone
    ExpandSelectionHelper* Group() const;  // null for one alone
    void ShowBuilding(EntityController& target, bool useAlternateResource, const std::string& title, int level);
    Offer MakeOffer() const;
    std::string FindRequirement() const;  // empty when nothing stands in the way
    std::string AgeRequirement() const;
    void ShowOffer(const Offer& offer, bool displayOnly);
    void ShowManuals(const Offer& offer);
    bool HasUpgradeItem() const;
    static void ApplyUpgradeManual(EntityController& entity, const Util::ManualCost& cost, EntityController& main);
    void ShowStats();
    bool RefuseBusy() const;
    void OfferWhatIsMissing(const Offer& offer);
    void StartBuildingUpgrade();
    void StartInstantBuildingUpgrade(const Offer& offer);

    // --- what the next level unlocks (UpgradeWinUnlocks.cpp)
    void AddUnlockSlots();
    engine::SceneObject& AddSlot(const std::string& spriteId, const std::string& text);
    void AddUnlockSlot(TagEnum kind, const std::string& text);
    void AddQuantitySlots();
    void AddRecipeSlots(const std::string& isNew);
    void SetupAgeUpRewards();

    engine::Ref<EntityController> ec;
    bool m_expandSelection = false;  // several, of which ec was selected
    bool m_useAlternateResource = false;
};

}  // namespace game
