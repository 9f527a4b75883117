#pragma once

#include <cstdint>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "server/RequestLock.h"

namespace game {

struct Recruit;

// The tab of recruited friends in the window of past battles: a place for each friend, and his rewards by age.
class RecruitPage final : public engine::Controller {
  public:
    void UpdateUI();

  private:
    void Init();
    void ShowPlaces();
    void ShowRewards(const Recruit* recruit);
    void Claim(int32_t userId, int32_t age);
    engine::Task FreePlace();
    void AskForCode();
    static void Share();
    void Teach();

    engine::Bound<engine::SceneObject> recruitGrid{this, "recruitGrid"}, recruitSlot{this, "recruitSlot"};
    engine::Bound<engine::SceneObject> rewardGrid{this, "recruitRewardGrid"}, rewardSlot{this, "recruitRewardSlot"};
    engine::Bound<engine::Label> recruitCountLabel{this, "recruitCountLabel"}, codeLabel{this, "recruitCodeLabel"};
    engine::Bound<engine::Label> recruitNameLabel{this, "recruitNameLabel"};
    engine::Bound<engine::Button> shareButton{this, "recruitShareButton"}, codeButton{this, "recruitCodeButton"};
    engine::Bound<engine::Button> infoButton{this, "recruitInfoButton"};

    int32_t m_position = 0;    // of the selected place
    int32_t m_claimedAge = 0;  // whose reward has just been claimed
    bool m_isInitialized = false, m_showsInfo = false;
    RequestLock m_claim;
};

}  // namespace game
