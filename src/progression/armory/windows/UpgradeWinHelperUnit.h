#pragma once

#include "progression/armory/ResearchCategory.h"
#include "server/RequestLock.h"
#include "world/rules/CrownPrice.h"
#include "world/upgrades/windows/UpgradeWinPanel.h"

namespace game {

// Researches the next level of a troop, a general, a tactic or a coalition.
class UpgradeWinHelperUnit final : public UpgradeWinPanel {
  public:
    using UpgradeWinPanel::UpgradeWinPanel;

    void SetSubject(const Subject& subject) override;
    void UpdateUI(bool displayOnly) override;
    void Upgrade() override;
    void Instant() override;
    void UseManuals() override;

  private:
    std::string GetTitle(const ResearchOffer& offer, bool displayOnly) const;
    std::string FindRequirement(const ResearchOffer& offer) const;  // empty when nothing stands in the way
    void ShowFigures(const ResearchOffer& offer);
    void ShowPrices(const ResearchOffer& offer);
    bool ShowManuals(const ResearchOffer& offer);  // whether they are the only way
    bool RefuseBusy(const ResearchOffer& offer) const;
    CrownPrice GetCrownPrice(const ResearchOffer& offer) const;
    void Start();
    void StartInstant(const CrownPrice& agreed);

    engine::Ref<EntityController> m_armory;
    const ResearchCategory* m_category = nullptr;
    TagEnum m_type{};
    RequestLock m_manualRequest;
};

}  // namespace game
