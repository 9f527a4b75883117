#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "server/ServerHVMREST.h"
#include "social/laws/AllianceResearchModel.h"

namespace game {

class AllianceSpeedupRequest;

namespace ServerHVMREST {

// The alliance's laws (ServerLaws.cpp).
struct LawContribution {
    int32_t playerId = -1, age = 0;
    int32_t multiplierSeed = 0, numContributions = 0;  // before this one
    int32_t parliamentId = -1, parliamentLevel = 0;
    AllianceLaw law = AllianceLaw::NONE;
    int32_t pointsContributed = 0, allianceId = -1;
    const JsonValue& spend;
};
// Joins the price in the player's batch. With levelUp all waiting batches leave at once. OnComplete gets what the
// server has changed, also when it has refused the contribution.
void ContributeToAllianceLaw(const LawContribution& contribution, bool levelUp, DataAction OnComplete);
// Takes back the contributions that haven't left yet, the newest first, as their actions' data.
std::vector<JsonValue> DequeuePendingAllianceBatches(int32_t playerId);
void AllianceLawHighlight(int32_t allianceId, AllianceLaw law, std::function<void(AllianceLaw)> OnSuccess,
                          Action OnSuccessOrFail);
void AllianceGetLaws(int32_t allianceId, std::function<void(const std::optional<AllianceLawModels>&)> OnComplete);

// Help with jobs. The callback gets the request as the server stores it, or null.
using SpeedupRequestAction = std::function<void(const std::shared_ptr<AllianceSpeedupRequest>& request)>;
void RequestAllianceSpeedup(int32_t allianceId, const AllianceSpeedupRequest& request, SpeedupRequestAction OnComplete);
struct SpeedupAssist {
    int32_t playerId = -1, allianceId = -1;
    std::string username, requestId;
    const JsonValue& spend;
};
// Joins the price in the player's batch, which leaves at once.
void AssistAllianceSpeedupRequest(const SpeedupAssist& assist, SpeedupRequestAction OnSuccess, DataAction OnFailure);
void ApplyAllianceRequestFulfillments(int32_t requesterId, std::function<void(int32_t status, const JsonValue&)> OnEnd);

// Tells the server that the player got a refused payment back.
void SettleRefusedPayment(int32_t playerId, const std::string& id);

}  // namespace ServerHVMREST
}  // namespace game
