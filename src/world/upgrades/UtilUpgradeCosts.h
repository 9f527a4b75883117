#pragma once

#include <functional>
#include <optional>
#include <span>
#include <string>
#include <utility>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "world/items/Consumable.h"

namespace game {

class EntityConfig;
class EntityController;
class PlayerModel;

namespace Util {

// The game's way to apply a bonus: the value changed by so many percent, rounded half to even, never below 0.
int ModifyByPercent(float originalValue, float percent);

// Apply the owner's bonuses to the price and the time of an upgrade from `level`. Building something is its upgrade
// from level 0.
int GetAmountWithBonuses(int amount, TagEnum resource, int level, const EntityConfig& kind, const PlayerModel* owner);
float GetTimeWithBonuses(float seconds, const EntityConfig& kind, const PlayerModel* owner);
// The cost of a level, from the definition and the player's reductions; 0 without such a cost. `original`: before
// a sale. `alternate`: in the other resource.
int GetUpgradeResourceAmount(int level, const EntityConfig& config, const PlayerModel& pm, bool original,
                             bool alternate);
int GetNumCitizensConsumed(TagEnum kind, int level);
int GetOriginalNumCitizens(TagEnum kind, int level);
int GetCitizenDiscount(TagEnum kind);  // of the home player, in citizens
// Whether a job offers the window of speed-ups in the place of its price in crowns.
bool CanShowSpeedUpActionForJob(int buythroughCost, AllianceSpeedupRequestUtility::SpeedupType speedupType);

// Manuals of the archive raise a building or a troop by a level without a normal upgrade. A ManualCost is the kind of
// manual and how many it takes, or nothing if no manual works.
using ManualCost = std::optional<std::pair<Consumable, int>>;
ManualCost GetManualUpgradeCostForLevel(TagEnum kind, int nextLevel);
ManualCost GetManualUpgradeCost(std::span<const engine::Ref<EntityController>> entities);  // one level for each entity
bool HasManuals(const ManualCost& cost);  // false also if the archive doesn't allow their use yet
ManualCost GetSingleUpgradeManualCost(const EntityController& entity, const Consumable& manual);  // of one more level
// Uses them up. The server says which level the target has now. The target is a building's unique id, or a troop's name
// with "_level".
void ApplyUpgradeManual(TagEnum targetType, const std::string& targetId, const Consumable::Counts& consumablesUsed,
                        std::function<void(int newLevel)> onComplete, std::function<void()> onFailure);

}  // namespace Util
}  // namespace game
