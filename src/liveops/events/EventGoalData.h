#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/DateTime.h"
#include "player/server/ServerAuthStat.h"

namespace game {

class EventData;
class JsonValue;
struct EventGoalConfig;

// How far a player is with one goal of the live event.
//
// Reports of the goal's stat count until the amount is reached. A goal with requirements then waits for them, and
// completes when they are met. A stage's goal is done for good. An XP modifier pays for each
// multiple of its amount and goes on with the rest.
class EventGoalData {
  public:
    EventGoalData(EventData& owner, std::shared_ptr<const EventGoalConfig> config, bool resetOnComplete,
                  int32_t stageId);
    void LoadData(const JsonValue& record);  // what it doesn't hold stays
    JsonValue GetSaveObject() const;         // in the same form
    void KeepProgressOf(const EventGoalData& former);

    void Update(TagEnum stat, int32_t amount);

    int32_t GetProgress() const;  // in the present cycle
    bool HasRequiredAmount() const;
    bool WasProgressCompletedInTime() const;
    bool IsLocked() const;  // the player lacks what it requires
    bool CountsOtherGoals() const { return Stat == TagEnum::event_complete_all_goals; }

    // The amounts as windows show them. Texts may show minutes as hours; bars never do.
    int32_t GetCurrentAmountToDisplay(bool forProgressBar) const;
    int32_t GetAmountNeededToDisplay(bool forProgressBar) const;

    TagEnum Stat{};
    int32_t GoalId = 0;
    int32_t StartAmount = 0;  // what was counted when the present cycle began
    ServerAuthStat CurrentAmount;
    bool IsComplete = false;
    std::optional<DateTime> completeTime;  // when the amount was reached
    std::shared_ptr<const EventGoalConfig> Config;

    friend std::string ToText(const EventGoalData& goal);

  private:
    void Count(int32_t amount);
    void StartNextCycle(int32_t timesCompleted);

    EventData* m_owner;
    int32_t m_stageId;  // -1 of an XP modifier
    bool m_resetOnComplete;
};

}  // namespace game
