/*
 * Counts pending callbacks down by one step per Tick and runs those that fall due: a count of 3
 * runs on the third Tick, and 1 or less on the next.
 */
#include "core/flow/ActionScheduler.h"

#include "core/flow/UtilSteps.h"
#include "core/log/RunGuarded.h"

namespace game {

ScheduledAction::ScheduledAction(float seconds, std::function<void()> onComplete)
    : stepsBeforeComplete(Util::FixedStepsFor(seconds)), onComplete(std::move(onComplete)) {}

ScheduledAction::ScheduledAction(int32_t count, bool isInSteps, std::function<void()> onComplete)
    : stepsBeforeComplete(isInSteps ? count : Util::FixedStepsFor(static_cast<float>(count))),
      onComplete(std::move(onComplete)) {}

void ActionScheduler::WaitForSeconds(float time, std::function<void()> action) {
    actions.emplace_back(time, std::move(action));
}
void ActionScheduler::WaitForNumFrames(int32_t frames, std::function<void()> action) {
    actions.emplace_back(frames, true, std::move(action));
}

void ActionScheduler::Reset() {
    actions.clear();
    ++m_resets;
}

void ActionScheduler::Tick() {
    const uint32_t resets = m_resets;
    // Backwards, so that erasing an entry leaves the lower indexes right, and what a callback
    // appends is not visited until the next Tick.
    for (size_t i = actions.size(); i-- > 0;) {
        if (actions[i].stepsBeforeComplete > 1) {
            --actions[i].stepsBeforeComplete;
            continue;
        }
        // Moved out of the list before it runs, because it may schedule others or reset the list.
        const std::function<void()> due = std::move(actions[i].onComplete);
        actions.erase(actions.begin() + static_cast<ptrdiff_t>(i));
        RunGuarded("a scheduled action", due);
        // After a Reset in the callback, i no longer fits the list. The counter shows this even if
        // new actions were added since.
        if (m_resets != resets) return;
    }
}

}  // namespace game
