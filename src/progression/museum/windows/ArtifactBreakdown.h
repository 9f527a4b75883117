#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "progression/museum/Artifact.h"

// Breaking artifacts down, from whichever window: what they give, the questions before it, and the request.
namespace game::ArtifactBreakdown {

using ArtifactList = std::vector<ArtifactPtr>;

Artifact::Payout SumOf(const ArtifactList& artifacts);
std::string PrintPayout(const Artifact::Payout& payout, std::string_view prefix = "+",
                        std::string_view separator = " ");
std::string GetButtonText(const Artifact::Payout& payout);  // "Break down +20 +1"

// Why an artifact can't be broken down now, as a banner; false when it can.
bool SayIfLocked(const Artifact& artifact);

// Each ends with onEnd once the server has answered, whatever it said.
void TryBreakArtifact(const ArtifactPtr& artifact, std::function<void()> onEnd);
void TryBreakArtifacts(ArtifactList artifacts, std::function<void()> onEnd);

}  // namespace game::ArtifactBreakdown
