#pragma once

#include <cstdint>
#include <string>

#include "engine/Ref.h"
#include "world/rules/CrownPrice.h"
#include "world/upgrades/windows/UpgradeWinPanel.h"

namespace game {

class UniversityHelper;
struct InfoBarData;

// The next level of a skill that a master teaches; or how far another player has got with it, without any button.
class UpgradeWinHelperMastery final : public UpgradeWinPanel {
  public:
    using UpgradeWinPanel::UpgradeWinPanel;

    void SetSubject(const Subject& subject) override;
    void UpdateUI(bool displayOnly) override;
    void UpdateReadOnlyUI(const MasterySkills& masterySkills) override;
    void Upgrade() override { UpgradeMasterySkillCallBack(); }
    void Instant() override { InstantMasterySkillCallBack(); }
    void UpgradeMasterySkillCallBack();
    void InstantMasterySkillCallBack();

  private:
    struct Offer {
        CrownPrice price;
        int citizens = 0;
        double time = 0;
    };

    UniversityHelper* University() const;  // null for another player's, and once it is gone
    Offer MakeOffer() const;
    void ShowDescription();
    void ShowRows(std::vector<InfoBarData> rows) const;
    void ShowMasterySkillFinishNowPopup();
    void StartMasterySkillResearch();
    void StartInstantMasterySkillResearch(const CrownPrice& agreed);

    engine::Ref<EntityController> ec;
    const MasterySkillConfig* m_masterySkill = nullptr;
};

}  // namespace game
