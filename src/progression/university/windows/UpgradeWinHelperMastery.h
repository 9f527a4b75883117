#pragma once

#include <cstdint>
#include <string>

#include "engine/Ref.h"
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
        TagEnum resource{};
        int amount = 0, missing = 0;
        int citizens = 0;
        double time = 0;
        int resourceCrowns = 0, timeCrowns = 0;
        int Crowns() const { return resourceCrowns + timeCrowns; }
        int ShownAmount() const { return missing > 0 ? amount - missing : amount; }  // beside the crowns
    };

    UniversityHelper* University() const;  // null for another player's, and once it is gone
    Offer MakeOffer() const;
    void ShowDescription();
    void ShowRows(std::vector<InfoBarData> rows) const;
    void ShowMasterySkillFinishNowPopup();
    void StartMasterySkillResearch();
    void StartInstantMasterySkillResearch(const Offer& agreed);

    engine::Ref<EntityController> ec;
    const MasterySkillConfig* m_masterySkill = nullptr;
};

}  // namespace game
