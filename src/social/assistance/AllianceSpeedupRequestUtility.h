#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "social/assistance/AllianceSpeedupType.h"
#include "social/laws/AllianceLaw.h"

namespace game {

class AllianceSpeedupRequest;
class SpeedableTarget;
struct ConsumableConfig;

// Requests that ask the alliance to shorten a job. A law for each type of job says how many allies may help, what the
// help of one is worth, and how long the player then waits before asking again.
struct AllianceSpeedupRequestUtility {
    using SpeedupType = AllianceSpeedupType;
    static constexpr int32_t REQUEST_DURATION_HOURS = 23;

    // --- what the laws say: as they are now, or as they were at that level. -1: nothing is known of the type.
    static int32_t GetMaxNumAssists(SpeedupType type, std::optional<int32_t> lawLevel = {});
    static int32_t GetConsumableLevel(SpeedupType type, std::optional<int32_t> lawLevel = {});
    static int32_t GetRequestCooldownDurationSeconds(SpeedupType type);
    static const ConsumableConfig* GetConsumableConfig(SpeedupType type);  // the help of one ally
    static AllianceLaw GetLawForSpeedupType(SpeedupType type);

    // --- whether the player may ask
    static bool MeetsRequestPrereqs(SpeedupType type);  // at all
    static bool CanRequestForType(SpeedupType type);    // now
    static bool HasActiveRequestForType(SpeedupType type);
    static double GetRequestCooldownTimeRemaining(SpeedupType type);
    static bool IsRequestAlive(const AllianceSpeedupRequest& request);

    // --- the player's requests, by type and id of their jobs
    static std::shared_ptr<AllianceSpeedupRequest> GetRequestForTarget(SpeedupType type, const std::string& targetId);
    static void CancelCurrentRequest(const std::string& targetId, SpeedupType type = SpeedupType::BUILDING);

    // --- asking
    static std::string GetDefaultRequestMessage(const SpeedableTarget& target);
    static void SendRequest(const SpeedableTarget& target, const std::string& message);
    static void ShowResearchSelectionPopup();
};

}  // namespace game
