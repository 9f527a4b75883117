#pragma once

#include "liveops/events/EventData.h"

namespace game {

// Tells the home player what they reach in the live event, and does what follows from it in the city.
class EventGreeter final : public EventListener {
  public:
    static EventGreeter& Instance();

    void OnStageGoalCounted(const EventGoalData& goal) override;
    void OnStageGoalComplete(const EventGoalData& goal, const EventStageData& stage) override;
    void OnRewardsEarned() override;
    void OnRequirementMet(EventRequirement token) override;
};

}  // namespace game
