/*
 * Declares the slot for one goal of an event stage, which keeps the stage's id and the goal's
 * index and finds the goal's data through them.
 */
#pragma once

#include <cstddef>
#include <cstdint>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

class EventGoalData;

// A goal of a stage.
class EventGoalSlotController : public engine::Controller {
  public:
    // Has to come before UpdateUI, which finds its goal by the two values stored here.
    void Init(int32_t stageId, size_t index);
    void UpdateUI();

  private:
    // Null if the goal can't be found, so callers have to test the result.
    const EventGoalData* GetData() const;
    void ShowHeader(const EventGoalData& goal, bool isMissed);

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Text summaryLabel{this, "summaryLabel"}, progressLabel{this, "progressLabel"}, rewardLabel{this, "rewardLabel"};
    Text headerLabel{this, "headerLabel"};
    engine::Bound<engine::ProgressBar> progressBar{this, "goalBar"};
    Part completedSprite{this, "completedSprite"}, missedSprite{this, "missedSprite"}, lockedIcon{this, "lockedIcon"};
    engine::Bound<engine::Image> back{this, "goalBack"};
    int32_t m_stageId = -1;
    size_t m_index = 0;
};

}  // namespace game
