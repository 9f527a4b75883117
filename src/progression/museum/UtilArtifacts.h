#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "progression/museum/ArtifactEnums.h"

namespace game {

class EntityController;
class PlayerModel;
struct Artifact;
struct ArtifactModifierConfig;
struct ArtifactUpgradingConfig;

// What a player's exhibited artifacts do. Each is a stat of the player's, named after its effect.
namespace Util {

// --- in battle, in percent: what they add to a kind of the player's own, or take from one of the enemy's. The entity
// is needed for buildings. Without a player that is nothing.
float GetArtifactHealthBonus(const PlayerModel* player, TagEnum kind, const EntityController* entity = nullptr);
float GetArtifactHealthReduction(const PlayerModel* player, TagEnum kind, const EntityController* entity = nullptr);
float GetArtifactDamageBonus(const PlayerModel* player, TagEnum kind, const EntityController* entity = nullptr);
float GetArtifactDamageReduction(const PlayerModel* player, TagEnum kind, const EntityController* entity = nullptr);

// --- modifiers
const ArtifactModifierConfig* GetArtifactConfig(int32_t modifierId);  // null: unknown
int32_t GetActiveModifierMaxLevel(TagEnum modifier);                  // among those that are exhibited; 0: none
int32_t GetActiveModifierMaxLevel(TagEnum modifier, const PlayerModel& owner);
// The hall of war makes legendary artifacts of the war wing stronger.
int32_t GetArtifactModifierModifiedAmount(int32_t baseAmount, const Artifact& artifact, int32_t warHallBonus);
int32_t GetArtifactModifierModifiedAmount(int32_t baseAmount, const Artifact& artifact, const PlayerModel& owner);

// --- prices, with the home player's technologies
int32_t GetModifiedArtifactMysteriousFragmentWorth(int32_t baseAmount);
int32_t GetModifiedArtifactBlueprintWorth(int32_t baseAmount);
int32_t GetArtifactModifiedResourceAmount(int32_t originalValue, TagEnum costType, const PlayerModel& player);
// What the home player pays for an upgrade to the next quality, by material.
std::vector<std::pair<TagEnum, int32_t>> GetArtifactUpgradeCosts(const ArtifactUpgradingConfig& upgrade);
SmallerDictionary<ArtifactQuality, ArtifactUpgradingConfig> GetArtifactUpgradesContaining(TagEnum material);

// --- places for artifacts; the museum's and those of technologies
int32_t GetBonusArtifactInventory(bool max);
int32_t GetModifiedArtifactStorageCap();
int32_t GetMaxArtifactInventoryCap();
// Another one like it is exhibited already, apart from the one that it would replace. Only legendary ones count.
bool IsLegendaryDuplicate(const Artifact& artifact, const Artifact* replaced);

// --- research that artifacts have shortened. It keeps the bonus that applied at its start.
void TryTrackTechBoostedByArtifacts(const std::string& techId);
void TryClearTechBoostedByArtifacts(const std::string& techId);
int32_t GetPotentialTechBoostedByArtifacts();

}  // namespace Util
}  // namespace game
