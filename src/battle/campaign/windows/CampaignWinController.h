#pragma once

#include <vector>

#include "battle/campaign/windows/CampaignDotController.h"

namespace game {

// The map of the current campaign, inside the combat choice window. A tap on a dot opens the panel that attacks it.
class CampaignWinController : public engine::Controller {
  public:
    engine::Bound<engine::Image> mapSprite{this, "mapSprite"};
    engine::Bound<engine::SceneObject> dotsWin{this, "dotsWin"}, dotSlot{this, "CampaignDot"};
    engine::Bound<engine::SceneObject> edgesWin{this, "edgesWin"}, edgeSlot{this, "CampaignEdge"};
    engine::Bound<engine::Label> titleLabel{this, "campaignTitleLabel"}, rewardLabel{this, "rewardLabel"};
    engine::Bound<engine::SceneObject> rewardRow{this, "rewardRow"}, claimButton{this, "campaignClaimButton"};
    engine::Bound<engine::Label> claimLabel{this, "campaignClaimLabel"};
    engine::Bound<engine::Widget> attackWin{this, "attackWin"};
    engine::Bound<engine::SceneObject> attackButton{this, "attackButton"}, rewardsContainer{this, "rewardsContainer"};
    engine::Bound<engine::Label> dotNameLabel{this, "dotNameLabel"}, descriptionLabel{this, "descriptionLabel"};
    engine::Bound<engine::Label> rewardsLabel{this, "rewardsLabel"};

    void Init();  // makes the dots of the current campaign
    void UpdateUI(bool showAttackWin);

  private:
    CampaignDotController* FindDot(int32_t dotId) const;
    void AddDot(const CampaignDotConfig& dot);
    void ShowAttackPanel(const CampaignDotConfig& dot);
    void Attack();
    static void StartAttack(const CampaignDotConfig& dot);
    void Claim();

    std::vector<engine::Ref<CampaignDotController>> m_campaignDotControllers;
    engine::Ref<CampaignDotController> selectedDotController;
};

}  // namespace game
