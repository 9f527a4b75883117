#pragma once

#include "battle/campaign/windows/CampaignWinController.h"
#include "battle/campaign/windows/VictoryChestPanel.h"
#include "battle/campaign/windows/WorldMapWinController.h"
#include "ui/manager/WindowController.h"

namespace game {

class CampaignAdvanceWinController;

// Where every battle begins: the current campaign's map and, from the age in which players attack each other, the
// world map over it. Below both stand the victory chest and the attack on the player's own city.
class CombatSelectWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    Part singlePlayerWin{this, "singlePlayerWin"};
    engine::Bound<CampaignWinController> campaignMap{this, "campaignMap"};
    engine::Bound<WorldMapWinController> worldMapWin{this, "worldMapWin"};
    engine::Bound<VictoryChestPanel> victoryChest{this, "victoryStarButton"};
    Part gotoWorldMapButton{this, "gotoWorldMapButton"}, campaignNextButton{this, "campaignNextButton"};
    Part pagingdotsContainer{this, "pagingdotsContainer"}, pagingDot{this, "pagingDot"};
    Part attackSelfButton{this, "attackSelfButton"};
    engine::Bound<engine::Label> attackSelfCostLabel{this, "attackSelfCostLabel"};

    void Init() override;
    void Close() override;
    void Show();
    void Hide();
    void UpdateUI(bool showAttackWin);  // for the campaign that is current now

  private:
    void ShowWorldMap(bool isShown);
    void CampaignSelected(TagEnum campaign);
    void TurnTo(int32_t level);
    void AttackSelf();
    void OfferAdvance();

    engine::Ref<CampaignAdvanceWinController> campaignAdvanceWin;  // made when it is first needed
};

}  // namespace game
