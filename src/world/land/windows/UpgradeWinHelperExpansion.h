#pragma once

#include <string>

#include "engine/Ref.h"
#include "world/upgrades/windows/UpgradeWinPanel.h"

namespace game {

// The upgrade window's offer to clear a plot of forest.
class UpgradeWinHelperExpansion final : public UpgradeWinPanel {
  public:
    using UpgradeWinPanel::UpgradeWinPanel;

    void SetSubject(const Subject& subject) override;
    void UpdateUI(bool displayOnly) override;
    void Upgrade() override { UpgradeExpansionCallBack(); }
    void Instant() override { InstantExpansionCallBack(); }
    void UpgradeExpansionCallBack();
    void InstantExpansionCallBack();

  private:
    struct Offer {
        TagEnum resource{};
        int price = 0, undiscounted = 0, missing = 0;
        int citizens = 0, undiscountedCitizens = 0, available = 0;
        int resourceCrowns = 0, timeCrowns = 0;
        int Crowns() const { return resourceCrowns + timeCrowns; }
        int ShownPrice() const { return missing > 0 ? price - missing : price; }  // beside the crowns
    };

    Offer MakeOffer() const;
    std::string FindRequirement() const;  // empty while the age allows more land
    void ShowOffer(const Offer& offer, bool displayOnly);
    bool RefuseBlocked() const;
    void StartExpansion();
    void StartInstantExpansionClear(const Offer& offer);

    engine::Ref<EntityController> ec;
};

}  // namespace game
