#pragma once

#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

struct BoostEffectConfig;
class EntityController;
class PlayerModel;

// Finds the boosts that stand in the city, and turns the player's stats into the bonuses that other rules apply.
// Bonuses are percentages unless a comment says otherwise.
namespace Util {

// --- boosts that have one of the effects on their first level. Without boosterTypes, kinds tagged boost or
// player_boost count.
using Boosters = std::vector<engine::Ref<EntityController>>;
Boosters GetBoostersWithEffectType(TagEnum effectType, std::span<const TagEnum> boosterTypes = {});
// Allocates nothing once the list has grown, so rules may call it in every step.
void GetBoostersWithAnyEffectType(Boosters& listToFill, std::span<const TagEnum> effectTypes,
                                  std::span<const TagEnum> boosterTypes = {});
Boosters GetBoosters();  // all of them, each once

// --- event boosts
int32_t GetFunkyBoostAmount(TagEnum boostType, bool getFromConfig = false);  // the event pass's part of a stat
// Returns an effect of the event building that strengthens blessings; 0 while it doesn't stand.
int32_t GetMayanBoostAmount(TagEnum effect);

// --- blessings
int32_t GetBoostBlessingAmount(const PlayerModel& pm);
int32_t GetBoostBlessingDuration(const PlayerModel& pm);
int32_t GetBlessingTechBonus(const PlayerModel& pm, TagEnum effectType);           // added to the amount of that effect
int32_t GetBlessedAmount(const PlayerModel& pm, const BoostEffectConfig& effect);  // with both bonuses
int32_t GetTotalAttackBlessingsAvailable();  // for sale in the temple now, or in the inventory
int32_t GetTotalAttackBlessings();           // the same, and those already placed in the city
void ApplyTrapBlessing();  // spends one use of the rearm blessing on the traps that the last attack set off

// --- the buildings that a boost works on light up
void ShowBuffEffectInRange(const EntityController& source, TagEnum buildingTag);  // those in its range
void HideBuffEffectInRange(TagEnum buildingTag);

// A burst on a blessing that was just bought, in the colour of what it is good for.
void ShowOnPurchaseBuildingBuffEffect(EntityController& building, TagEnum kind);

// --- bonuses
int32_t GetTechTacticDurationBonus(const PlayerModel& pm, TagEnum spellName,
                                   bool onlyConsiderAllTacticDurationBonus = false);
int32_t GetCitizenBonus(const PlayerModel& pm);  // citizens for each home
int32_t GetExpansionCostDiscountBonus(const PlayerModel& pm);
int32_t GetDebrisCostDiscountBonus(const PlayerModel& pm);  // the percentage of price and time that remains
int32_t GetBuildingRebateAmount(const PlayerModel& pm);
int32_t GetResourceRefund(const PlayerModel& pm);
int32_t GetRewardBoost(const PlayerModel& pm, TagEnum bonusType);

}  // namespace Util
}  // namespace game
