#pragma once

#include <functional>
#include <vector>

#include "server/requests/ServerMatchmaking.h"
#include "ui/manager/WindowController.h"

namespace game {

// Lets the player pick one of several rewards.
class ChooseRewardWinController : public WindowController {
  public:
    using Choice = std::function<void(size_t index)>;

    engine::Bound<engine::SceneObject> rewardGrid{this, "rewardGrid"}, rewardSlot{this, "rewardSlot"};
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"};

    void UpdateUI(Choice OnComplete, const std::vector<VictoryReward>& rewards);
    void UpdateLeagueUI(Choice OnComplete, const std::vector<VictoryReward>& rewards);

  private:
    void AddSlot(const VictoryReward& reward, size_t index);
    void Choose(const std::string& key, size_t index);

    Choice m_onChosen;
};

namespace WinMgr {
void ShowVictoryStarBonusWin(ChooseRewardWinController::Choice OnComplete, const std::vector<VictoryReward>& rewards);
// Without rewards it explains how to enter the leagues.
void ShowLeagueBonusWin(ChooseRewardWinController::Choice OnComplete, const std::vector<VictoryReward>& rewards);
}  // namespace WinMgr

}  // namespace game
