#pragma once

#include <functional>
#include <string>
#include <vector>

namespace game {

// Shortens the player's jobs by the help that allies have given. The server works out the new times; one application
// is under way at a time, and meanwhile the jobs show that they wait.
namespace AllianceRequestFulfillmentApplier {

using ApplyCompleteCallback = std::function<void(bool requestSuccess, const std::vector<std::string>& spedUpTargetIds)>;

void ApplyForCurrentUser(ApplyCompleteCallback onComplete);
bool ApplicationInFlight();

}  // namespace AllianceRequestFulfillmentApplier
}  // namespace game
