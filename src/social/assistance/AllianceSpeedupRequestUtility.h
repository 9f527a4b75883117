#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/Pending.h"

namespace game {

struct ConsumableConfig;
class SpeedableTarget;

// Requests that ask the alliance to shorten a job.
struct AllianceSpeedupRequestUtility {
    PENDING("alliances: requests for help with a job");
    enum class SpeedupType { BUILDING, LIBRARY, UNIVERSITY, NONE };
    static bool CanRequestForType(SpeedupType) { return false; }
    static void CancelCurrentRequest(const std::string&) {}  // for this entity

    // For the speed-up window.
    static bool MeetsRequestPrereqs(SpeedupType) { return false; }
    static const ConsumableConfig* GetConsumableConfig(SpeedupType) {
        return nullptr;
    }  // what one ally's help is worth
    static int GetConsumableLevel(SpeedupType) { return 1; }
    static int GetMaxNumAssists(SpeedupType) { return 0; }
    static double GetRequestCooldownTimeRemaining(SpeedupType) { return 0; }
    static bool HasActiveRequestForType(SpeedupType) { return false; }
    static std::string GetDefaultRequestMessage(const SpeedableTarget&) { return {}; }
    static void SendRequest(const SpeedableTarget&, const std::string& /*message*/) {}
    static bool HasLiveRequestForTarget(const std::string& /*targetId*/) { return false; }
    // Applies the help that has arrived, and names the targets whose time it has shortened.
    using Applied = std::function<void(bool success, const std::vector<std::string>& spedUp)>;
    static void ApplyForCurrentUser(const Applied& onComplete) { onComplete(false, {}); }
};

}  // namespace game
