/*
 * Declares a window with a row of video rewards, and the controller for a single reward in that
 * row. A slot gets its content through Fill and its standing through Show, which takes one of
 * three states. The window keeps plain pointers to its slots and offers UpdateUI and ShowReward to
 * callers.
 */
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

struct VideoRewardConfig;

// The reward of one of the day's videos.
class DailyVideoSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> nameLabel{this, "nameLabel"}, amountLabel{this, "amountLabel"};
    engine::Bound<engine::Image> picture{this, "picture"};
    engine::Bound<engine::SceneObject> watchButton{this, "watchButton"}, lock{this, "lock"};
    engine::Bound<engine::SceneObject> collectedMark{this, "collectedMark"};

    enum class State : uint8_t { Collected, Next, Later };
    void Fill(const VideoRewardConfig& reward);
    void Show(State state);
};

// The day's videos: each brings the next reward.
class DailyVideoWinController : public WindowController {
  public:
    engine::Bound<engine::Label> infoLabel{this, "infoLabel"}, rewardLabel{this, "rewardLabel"};
    engine::Bound<engine::Arrangement> rewardRow{this, "rewardRow"};
    engine::Bound<DailyVideoSlotController> videoSlot{this, "videoSlot"};  // the template of the rewards

    void Init() override;
    void OnEnable() override;
    // Runs on every fixed step, apart from UpdateUI, so the time does not depend on a refresh of
    // the rewards.
    void FixedUpdate() override { ShowTimeLeft(); }
    void UpdateUI();
    void ShowReward(const std::string& item, int32_t amount);

  private:
    void Watch();
    void ShowTimeLeft();

    // Plain pointers: clearing this vector would not delete the slots.
    std::vector<DailyVideoSlotController*> m_slots;
};

}  // namespace game
