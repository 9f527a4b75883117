#pragma once

#include <cstdint>
#include <vector>

#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;
enum class TagEnum : uint16_t;

// Gold, food and oil stand in the storages of the city that is loaded: a player's total is the sum over them.
namespace Util {

TagEnum GetStorageTag(TagEnum resource);  // NULL_TAG for what has no storages

// Spreads the new total of gold, food or oil over the storages, evenly as far as they have room. Gives what didn't fit.
int32_t RedistributeResources(TagEnum statName, int32_t amount);
// One round of it: equal shares. Gives what is left, and takes full storages off the list.
int32_t Distribute(int32_t amount, TagEnum resource, std::vector<engine::Ref<EntityController>>& containers);
void SetResource(TagEnum key, int32_t newTotal, PlayerModel* pm = nullptr);

}  // namespace Util
}  // namespace game
