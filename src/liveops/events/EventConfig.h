#pragma once

#include "core/DateTime.h"
#include "engine/Pending.h"

namespace game {

// The live event that runs or comes, as the server defines it.
struct EventConfig {
    PENDING("live events: their definition, with its stages and its times");
    DateTime startDate = MIN_DATE_TIME;
    static bool DoesValidEventExist() { return false; }
    static bool HasEventStarted() { return false; }
    static bool HasStartedInActive() { return false; }  // and players still make progress in it
};

}  // namespace game
