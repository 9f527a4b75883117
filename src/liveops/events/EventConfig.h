#pragma once

#include <functional>
#include <memory>
#include "core/DateTime.h"
#include "engine/Pending.h"

namespace engine {
class Texture;
}

namespace game {

// The live event that runs or comes, as the server defines it.
struct EventConfig {
    PENDING("live events: their definition, with its stages and its times");
    DateTime startDate = MIN_DATE_TIME;
    static bool HasLoaded() { return false; }  // the server has said whether there is an event
    static bool DoesValidEventExist() { return false; }
    static bool HasEventStarted() { return false; }
    static bool HasStartedInActive() { return false; }  // and players still make progress in it
    static bool HasStartedInCountdown() { return false; }
    static bool HasStartedInSummary() { return false; }
    static double GetSecondsUntilEnd() { return 0; }  // below 0 once it has ended

    // For the HUD's button.
    static inline bool hasSeenEvent = false;  // its window was opened in this session
    static int32_t GetNumUnclaimedEventRewardsAll() { return 0; }
    static int32_t GetNumUnclaimedEventPassRewards() { return 0; }
    // Downloads the event's pictures and hands over "hud_icon".
    static void LoadHudIcon(const std::function<void(std::shared_ptr<engine::Texture>)>&) {}
};

}  // namespace game
