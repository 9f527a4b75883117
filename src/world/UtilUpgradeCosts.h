#pragma once

#include "config/TagEnum.h"

namespace game {

class EntityConfig;
class PlayerModel;

namespace Util {

// The game's way to apply a bonus: the value changed by so many percent, rounded half to even, never below 0.
int ModifyByPercent(float originalValue, float percent);

// What reaching a level costs, by the definition and the player's reductions; 0 without such a cost. `original`: before
// a sale. `alternate`: in the other resource.
int GetUpgradeResourceAmount(int level, const EntityConfig& config, const PlayerModel& pm, bool original,
                             bool alternate);
int GetNumCitizensConsumed(TagEnum kind, int level);
int GetOriginalNumCitizens(TagEnum kind, int level);
int GetCitizenDiscount(TagEnum kind);  // of the home player, in citizens

}  // namespace Util
}  // namespace game
