#pragma once

#include <cstdint>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

// The leader has confirmed who takes part.
class WarEvent : public AnalyticsEventOf<"om_war"> {
  public:
    void StartWar();
};

class WarUserEvent : public AnalyticsEventOf<"om_war_user"> {
  public:
    void LeaderOptIn(int32_t playerId);
    void PlayerOptIn();
    void PlayerOptOut();
};

}  // namespace game
