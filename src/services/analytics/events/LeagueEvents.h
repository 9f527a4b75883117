#pragma once

#include <cstdint>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

struct LeagueObj;

// Stays open, and knows the league that was last seen.
class LeagueEvent : public AnalyticsEventOf<"om_league"> {
  public:
    void Update();  // the league may have changed
    void ClaimReward(TagEnum reward, int32_t amount);

  private:
    void SetPrevious(const LeagueObj& league);
    void SetLeagueInfo(const LeagueObj& league);

    bool HasInitialData = false;
    int32_t PreviousID = -1, PreviousDivision = -1;
};

}  // namespace game
