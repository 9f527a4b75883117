#pragma once

#include <vector>

#include "liveops/events/EventGoalData.h"

namespace game {

struct EventStageConfig;

// How far a player is with a stage of the live event. It counts nothing before its start.
class EventStageData {
  public:
    EventStageData(EventData& owner, std::shared_ptr<const EventStageConfig> config);
    void LoadData(const JsonValue& record);
    JsonValue GetSaveObject() const;

    void UpdateGoals(TagEnum stat, int32_t amount);

    int32_t GetNumCompletedGoals() const;
    bool IsComplete() const;
    bool HasExpiredIncompleteGoals() const;

    int32_t StageId;
    std::vector<EventGoalData> GoalProgress;  // in the order of the definition
    std::shared_ptr<const EventStageConfig> Config;

    friend std::string ToText(const EventStageData& stage);

  private:
    EventData* m_owner;
};

}  // namespace game
