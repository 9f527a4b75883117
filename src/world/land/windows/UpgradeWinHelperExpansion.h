#pragma once

#include <string>

#include "engine/Ref.h"
#include "world/upgrades/windows/UpgradeOffer.h"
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
    UpgradeOffer MakeOffer() const;
    void ShowCount();                     // of the cleared plots
    std::string FindRequirement() const;  // empty while the age allows more land
    bool RefuseBlocked() const;
    void StartExpansion();
    void StartInstantExpansionClear(const UpgradeOffer& offer);

    engine::Ref<EntityController> ec;
};

}  // namespace game
