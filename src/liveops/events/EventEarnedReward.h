#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "liveops/events/EventRewardSource.h"

namespace game {

class JsonValue;

// A reward that a player has earned in the live event. While a claim is on its way it counts as claimed.
struct EventEarnedReward {
    EventRewardSource Source = EventRewardSource::NONE;
    int32_t RewardSourceId = 0;  // of the track's step, or of the stage
    bool IsClaimed = false;
    int64_t EarnedTime = 0;  // milliseconds since 1970, by the server
    bool IsClaimInProgress = false;

    static std::optional<EventEarnedReward> LoadData(const JsonValue& record);  // none for an unknown source
    JsonValue GetSaveObject() const;

    void OnClaimStarted() { IsClaimed = IsClaimInProgress = true; }
    void OnClaimFinished(bool success);
    void OnClaimSuccess() const;  // tells the player, and adds what this client keeps itself (EventRewardClaims.cpp)

    friend std::string ToText(const EventEarnedReward& reward);
};

}  // namespace game
