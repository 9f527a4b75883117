#pragma once

#include <functional>
#include <string>
#include <vector>

#include "progression/museum/ArtifactEnums.h"
#include "server/ServerHVMREST.h"

// The museum; see docs/protocol/museum.md.
namespace game::ServerHVMREST {

// Artifacts packed in integers, eight each; none on failure.
using ArtifactsAction = std::function<void(const std::vector<int32_t>& artifacts)>;
inline constexpr int32_t NO_ARTIFACT = -1;

// --- requests that cost only what the server itself holds
void HarvestMuseumFragments(SuccessAction OnComplete);
void CraftArtifact(int32_t quantity, ArtifactsAction OnComplete);
// Makes the artifacts of guided sequences or, with fromInventory, of an item. The server knows what that item makes.
void CraftArtifact(const std::string& category, int32_t level, int32_t quality, int32_t quantity,
                   const std::string& museumWing, ArtifactsAction OnComplete, bool fromInventory);
void ClaimArtifact(const std::string& item, ArtifactsAction OnComplete);  // a legendary one, once its item is claimed
void CraftVideoArtifact(int64_t periodEnd, ArtifactsAction OnComplete);   // the end of the period of free videos
void BreakdownArtifact(const std::vector<int32_t>& artifactIds, SuccessAction OnComplete);
void StartUpgradeArtifact(int32_t artifactId, std::function<void(double endTime)> OnComplete);  // 0: refused
void CancelUpgradeArtifact(int32_t artifactId, SuccessAction OnComplete);
void AssignArtifact(int32_t artifactId, int32_t replacedId, ArtifactCategory exhibitCategory, SuccessAction OnComplete);
void UnassignArtifact(int32_t artifactId, ArtifactCategory exhibitCategory, SuccessAction OnComplete);
void UnequipWing(MuseumWing wing, SuccessAction OnComplete);

// --- changes that travel in one batch with the player's save, which pays for them. They flush it. What the server
// refuses, it owes (RefusedPayments.h).
// A credit for the next CraftArtifact.
void CraftArtifactWithGems(int32_t quantity, const JsonValue& spend, SuccessAction OnComplete);
void LevelUpArtifactMod(int32_t artifactId, int32_t modifier, int32_t blueprints, const JsonValue& spend,
                        ArtifactsAction OnComplete);
// 0: refused.
void RerollArtifactMod(int32_t artifactId, int32_t modifier, const JsonValue& spend,
                       std::function<void(int32_t modifierId)> OnComplete);
void IncreaseArtifactCap(const JsonValue& spend, SuccessAction OnComplete);
void FinishArtifactUpgrade(int32_t artifactId, const JsonValue& spend, SuccessAction OnComplete);
void UpgradeMuseum(int32_t level, double since);  // when the level was due

}  // namespace game::ServerHVMREST
