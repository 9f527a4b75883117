#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace game {

struct ScheduledAction {
    ScheduledAction(float seconds, std::function<void()> onComplete);
    ScheduledAction(int32_t count, bool isInSteps, std::function<void()> onComplete);

    int32_t stepsBeforeComplete;
    std::function<void()> onComplete;
};

// Runs callbacks after a number of fixed steps; its owner ticks it once per step. What falls due in the same step runs
// from the most recently scheduled to the earliest.
class ActionScheduler {
  public:
    void WaitForSeconds(float time, std::function<void()> action);
    void WaitForNumFrames(int32_t frames, std::function<void()> action);
    void Reset();  // what was pending never runs
    void Tick();

  private:
    std::vector<ScheduledAction> actions;
    uint32_t m_resets = 0;
};

}  // namespace game
