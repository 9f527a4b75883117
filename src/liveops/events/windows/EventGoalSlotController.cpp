/*
 * Shows one goal of an event stage with its reward, progress and state. Init ties the slot to a
 * goal and fills in what doesn't depend on progress; UpdateUI can then be called repeatedly for
 * the rest. Both look the goal up anew through GetData and change nothing on screen if it isn't
 * found. UpdateUI works out whether the goal is done or missed, and ShowHeader builds its text
 * from that and the lock.
 */
#include "liveops/events/windows/EventGoalSlotController.h"

#include <algorithm>
#include <chrono>
#include <string>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventGoalConfig.h"
#include "liveops/events/EventNameUtil.h"
#include "player/PlayerModel.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

const engine::TemplateComponent<EventGoalSlotController> s_eventGoalSlot("EventGoalSlotController");

// Ordinary goals, those of the pass, and those that are done.
constexpr engine::Color BASIC_COLOR{1, 1, 1, 1}, EVENT_PASS_COLOR{1, 0.86f, 0.6f, 1}, DONE_COLOR{0.87f, 1, 0.8f, 1};
constexpr float MISSED_ALPHA = 0.75f;

}  // namespace

// Gives null if there is no event data, the stage is unknown or the index is past the end. The
// pointer leads into the GoalProgress vector, so it is fetched for each use and not stored.
const EventGoalData* EventGoalSlotController::GetData() const {
    const EventData* data = Main::pm()->sm.GetEventData();
    const EventStageData* stage = data ? data->GetStageDataById(m_stageId) : nullptr;
    return stage && m_index < stage->GoalProgress.size() ? &stage->GoalProgress[m_index] : nullptr;
}

void EventGoalSlotController::Init(int32_t stageId, size_t index) {
    m_stageId = stageId;
    m_index = index;
    const EventGoalData* goal = GetData();
    if (!goal) return;
    summaryLabel->SetText(EventNameUtil::GetNameForGoalWithStat(goal->Stat));
    std::string rewards;
    if (goal->Config->xp > 0) rewards = goal->Config->GetXpString();
    // Amounts of zero are left out. The line break is added only after an XP line, so a reward of
    // RP alone doesn't begin with an empty line.
    if (goal->Config->rp > 0)
        rewards += (rewards.empty() ? "" : "\n") + NumericFormatter::ToDelimitedString(goal->Config->rp) +
                   std::string(UIMarkup::eventRPIcon);
    rewardLabel->SetText(rewards);
}

void EventGoalSlotController::UpdateUI() {
    const EventGoalData* goal = GetData();
    if (!goal) return;
    // A locked goal is never done, even if its amount was reached. An unlocked one is done as soon
    // as that happened in time, whether or not IsComplete is set yet.
    const bool isDone = !goal->IsLocked() && (goal->IsComplete || goal->WasProgressCompletedInTime());
    // A goal that was reached in time isn't missed, even if it still needs the pass.
    const bool isMissed =
        !isDone && !goal->WasProgressCompletedInTime() && goal->Config->HasExpired(Main::GetUnwarpedDateTime());
    progressLabel->SetText(NumericFormatter::ToDelimitedString(goal->GetCurrentAmountToDisplay(false)) + " / " +
                           NumericFormatter::ToDelimitedString(goal->GetAmountNeededToDisplay(false)));
    // The bar passes true for both amounts, where the text passes false, so each pair stays on one
    // scale. 30 of 40 fills it to 0.75, and the lower limit of 1 prevents a division by zero.
    progressBar->SetValue(static_cast<float>(goal->GetCurrentAmountToDisplay(true)) /
                          static_cast<float>(std::max(1, goal->GetAmountNeededToDisplay(true))));
    summaryLabel->SetAlpha(isMissed ? MISSED_ALPHA : 1);
    progressLabel->SetAlpha(isMissed ? MISSED_ALPHA : 1);
    completedSprite->SetActive(isDone);
    missedSprite->SetActive(isMissed);
    // A goal that was missed shows the missed mark alone, without the lock.
    lockedIcon->SetActive(goal->IsLocked() && !isMissed);
    // Done comes first, so a finished goal of the pass loses the color of the pass.
    back->SetColor(isDone ? DONE_COLOR : goal->Config->NeedsEventPass() ? EVENT_PASS_COLOR : BASIC_COLOR);
    ShowHeader(*goal, isMissed);
}

// The header of a pass goal names the pass; that of other goals shows the time left.
void EventGoalSlotController::ShowHeader(const EventGoalData& goal, bool isMissed) {
    std::string text;
    // The order matters: a missed goal of the pass reads as expired, not as needing the pass. An
    // ordinary goal that is complete or has no expiry matches no case, and the empty text clears
    // an older header.
    if (isMissed) {
        text = MiscMessageMgr::GetWithLoc("event_goal_expired");
    } else if (goal.Config->NeedsEventPass()) {
        text = MiscMessageMgr::GetWithLoc(goal.IsLocked() ? "event_pass_required_header"
                                                          : "event_pass_required_header_purchased");
    } else if (goal.Config->HasExpiry() && !goal.IsComplete) {
        const std::chrono::duration<double> left = goal.Config->expireTime - Main::GetUnwarpedDateTime();
        // A goal reached in time but not yet marked complete can get here after its expiry; the
        // limit then shows zero instead of a negative time.
        text = MiscMessageMgr::GetWithLoc("timed_quest_ends_in", UIMarkup::GetTimeString(std::max(0.0, left.count())));
    }
    headerLabel->SetText(text);
}

}  // namespace game
