#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/windows/EventGoalSlotController.h"
#include "liveops/events/windows/EventRewardSlotController.h"

namespace game {

class EventStageData;

// A stage of the event: closed until its time comes, then its goals, and once they are all reached its reward.
class EventStageSlotController : public engine::Controller {
  public:
    void Init(int32_t stageId, std::function<void(EventStageSlotController&)> onSelectStage);
    void UpdateUI();
    void SetFaded(bool isFaded);

  private:
    const EventStageData* GetData() const;  // looked up anew: a sync may replace the player's progress
    void ShowState(const EventStageData& stage);

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Text m_title{this, "stageTitle"}, m_count{this, "stageCount"}, m_timer{this, "stageTimer"};
    Part m_redCross{this, "stageExpired"}, m_infoButton{this, "stageInfo"}, m_fade{this, "stageFade"};
    Part m_activePanel{this, "stageActive"}, m_lockedPanel{this, "stageLocked"}, m_rewardsPanel{this, "stageRewards"};
    Part m_goalsTable{this, "goalsTable"};
    engine::Bound<EventGoalSlotController> m_goalSlot{this, "goalSlot"};
    engine::Bound<EventRewardSlotController> m_rewardSlot{this, "stageReward"};
    int32_t m_stageId = -1;
    std::function<void(EventStageSlotController&)> m_onSelectStage;
    std::vector<engine::Ref<EventGoalSlotController>> m_goals;
};

}  // namespace game
