#pragma once

#include <cstdint>
#include <memory>

namespace game {

class AllianceSpeedupRequest;

// Helping another member with a job, for a price in the resource that the job costs.
struct AllianceRequestAssistUtility {
    static bool HasAlreadyAssisted(const AllianceSpeedupRequest& request, int32_t userId);
    // Asks whether the player wants to pay. A refusal is told in a banner, and returns false.
    static bool TryAssistSpeedupRequest(const std::shared_ptr<AllianceSpeedupRequest>& request, bool skipPopupConfirm);
};

}  // namespace game
