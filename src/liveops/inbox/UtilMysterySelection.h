#pragma once

#include <span>
#include <vector>

#include "engine/Math.h"
#include "world/items/LootTable.h"

namespace game {
class EntityController;
struct RampingReward;
}  // namespace game

// Rewards that a hut or a workshop picks at random from a list of candidates.
namespace game::Util {

// Gives one of the candidates, the first picked that can be given now. Null, logged: none could.
const RampingReward* GiveMysteryReward(EntityController& source, std::span<const RampingReward> candidates,
                                       bool hasWeights, bool isGoodyHut);
// Saves a new entity on a free place, as near as there is one. False: the city is full, and it is back in its pool.
bool PlaceGift(EntityController& gift, engine::Vector3 nearTo, bool isExactPlace = false);

// By roll, and within a roll the rarest first.
std::vector<LootItem>& GetSortedLootItemsByRollNum(std::vector<LootItem>& loot);

}  // namespace game::Util
