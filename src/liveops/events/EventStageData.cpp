/*
 * Keeps a player's progress in one stage, with one EventGoalData for each goal of the definition.
 * The constructor makes the goals, LoadData fills them from a saved record, UpdateGoals passes on
 * what the player does, and the other methods sum up the goals. The time comes from the owner,
 * which is held by plain pointer, so the EventData must outlive the stage and stay at its address.
 */
#include "liveops/events/EventStageData.h"

#include <algorithm>

#include "core/io/JsonValue.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventStageConfig.h"

namespace game {

// StageId is declared before Config and so is set first, while config still holds the stage. In
// the other order it would read through a pointer that was already moved away.
EventStageData::EventStageData(EventData& owner, std::shared_ptr<const EventStageConfig> config)
    : StageId(config->id), Config(std::move(config)), m_owner(&owner) {
    for (const auto& goal : Config->goals) GoalProgress.emplace_back(owner, goal, false, StageId);
}

void EventStageData::LoadData(const JsonValue& record) {
    for (const JsonValue& progress : record["goalProgress"].Items()) {
        // Goals are matched by id, not by position. Saved goals that the definition lacks are
        // ignored, and goals without a record keep what they have.
        const auto goal = std::ranges::find(GoalProgress, progress["goalID"].ToInt(-1), &EventGoalData::GoalId);
        if (goal != GoalProgress.end()) goal->LoadData(progress);
    }
}

JsonValue EventStageData::GetSaveObject() const {
    JsonValue goals = JsonValue::MakeList();
    for (const EventGoalData& goal : GoalProgress) goals.Append(goal.GetSaveObject());
    return JsonValue::MakeMap({{"stageID", StageId}, {"goalProgress", std::move(goals)}});
}

// Goals that count completed goals are updated last, so that they see what this report has completed.
void EventStageData::UpdateGoals(TagEnum stat, int32_t amount) {
    // At the exact moment of the start nothing counts yet.
    if (Config->startTime >= m_owner->Now()) return;
    for (EventGoalData& goal : GoalProgress)
        if (!goal.CountsOtherGoals()) goal.Update(stat, amount);
    for (EventGoalData& goal : GoalProgress)
        if (goal.CountsOtherGoals()) goal.Update(TagEnum::event_complete_all_goals, amount);
}

int32_t EventStageData::GetNumCompletedGoals() const {
    return static_cast<int32_t>(std::ranges::count(GoalProgress, true, &EventGoalData::IsComplete));
}

bool EventStageData::IsComplete() const {
    // A stage without goals is complete, since all_of is true for an empty list.
    return std::ranges::all_of(GoalProgress, &EventGoalData::IsComplete);
}

bool EventStageData::HasExpiredIncompleteGoals() const {
    const DateTime now = m_owner->Now();
    return std::ranges::any_of(GoalProgress, [now](const EventGoalData& goal) {
        return !goal.IsComplete && !goal.CountsOtherGoals() && goal.Config && goal.Config->HasExpired(now);
    });
}

std::string ToText(const EventStageData& stage) {
    std::string text = "StageId: " + std::to_string(stage.StageId) + "\n----- Event Goal Data -----\n";
    for (const EventGoalData& goal : stage.GoalProgress) text += ToText(goal) + ", ";
    text.pop_back();
    return text + "\n-------------------------\n";
}

}  // namespace game
