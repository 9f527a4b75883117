#pragma once

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// Congratulates on a finished campaign and offers the next one (the template CampaignAdvanceWin).
class CampaignAdvanceWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"}, rewardLabel{this, "rewardLabel"};
    engine::Bound<engine::Button> advanceButton{this, "advanceButton"}, dontButton{this, "dontButton"};

    void OnEnable() override;
    void UpdateUI();
    void AdvanceToNextCampaign();  // pays the current campaign's rewards; refused unless it was just finished
    void CloseAll();
};

}  // namespace game
