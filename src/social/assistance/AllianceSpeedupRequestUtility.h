#pragma once

#include <string>

#include "engine/Pending.h"

namespace game {

// Requests that ask the alliance to shorten a job.
struct AllianceSpeedupRequestUtility {
    PENDING("alliances: requests for help with a job");
    enum class SpeedupType { BUILDING };
    static bool CanRequestForType(SpeedupType) { return false; }
    static void CancelCurrentRequest(const std::string&) {}  // for this entity
};

}  // namespace game
