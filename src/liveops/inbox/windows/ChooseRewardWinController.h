/*
 * Declares the window that offers rewards and its two openers, which pass on a callback that
 * receives the position of the picked reward in the given list.
 */
#pragma once

#include <functional>
#include <vector>

#include "server/requests/ServerMatchmaking.h"
#include "ui/manager/WindowController.h"

namespace game {

// Lets the player pick one of several rewards. Who is in no league learns here how to enter one.
class ChooseRewardWinController : public WindowController {
  public:
    using Choice = std::function<void(size_t index)>;

    // The slot is the template that AddSlot copies into the grid, once for each reward.
    engine::Bound<engine::SceneObject> rewardGrid{this, "rewardGrid"}, rewardSlot{this, "rewardSlot"};
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"}, joinLeagueLabel{this, "joinLeagueLabel"};
    engine::Bound<engine::Image> leagueSprite{this, "leagueSprite"}, notInLeagueSprite{this, "notInLeagueSprite"};
    engine::Bound<engine::SceneObject> notInLeaguePanel{this, "notInLeaguePanel"}, battleButton{this, "battleButton"};

    void Init() override;
    void UpdateUI(Choice OnComplete, const std::vector<VictoryReward>& rewards);
    // Builds on UpdateUI, so a change to the plain fill shows here too unless this method
    // overrides it.
    void UpdateLeagueUI(Choice OnComplete, const std::vector<VictoryReward>& rewards);

  private:
    void AddSlot(const VictoryReward& reward, size_t index);
    void Choose(const std::string& key, size_t index);

    // Set by each fill and emptied by the first accepted choice, so one fill leads to at most one
    // call.
    Choice m_onChosen;
};

namespace WinMgr {
void ShowVictoryStarBonusWin(ChooseRewardWinController::Choice OnComplete, const std::vector<VictoryReward>& rewards);
void ShowLeagueBonusWin(ChooseRewardWinController::Choice OnComplete, const std::vector<VictoryReward>& rewards);
}  // namespace WinMgr

}  // namespace game
