#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventRewardSlotController.h"

namespace game {

struct EventRewardConfig;

// A position of the reward track, with its part of the bars that lead there from the one before.
class EventRewardTrackSlotController : public engine::Controller {
  public:
    // No rewards: null.
    void Init(int32_t rpBefore, int32_t rpNeeded, const std::vector<std::shared_ptr<const EventRewardConfig>>* rewards);
    void SetIsLastSlot(bool isLastSlot) { progressBarMarker->SetActive(!isLastSlot); }
    void UpdateUI(int32_t points, int32_t pointsWithPass);
    bool HasUnclaimedReward() const;
    int32_t GetPoints() const { return m_rp; }

  private:
    engine::Bound<EventRewardSlotController> regularReward{this, "regularReward"};
    engine::Bound<EventRewardSlotController> eventPassReward{this, "eventPassReward"};
    engine::Bound<engine::Label> rpLabel{this, "rpLabel"};
    engine::Bound<engine::SceneObject> progressBarMarker{this, "progressBarMarker"};
    engine::Bound<engine::ProgressBar> m_bar{this, "rpBar"}, m_passBar{this, "passRpBar"};
    int32_t m_rpBefore = 0, m_rp = 0;
};

}  // namespace game
