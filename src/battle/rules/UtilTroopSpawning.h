#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

namespace game {
class EntityController;
class PlayerModel;
}  // namespace game

// Trained troops as visible units in the home city.
namespace game::Util {

// Returns the new unit; null for a full camp, a hangar, and kinds that never stand in a camp. With joinsFormation the
// camp moves the unit to its place.
EntityController* AddTroopToSimulation(EntityController& barracks, TagEnum kind, bool joinsFormation,
                                       bool addToTroopCamp, const EntityController* spawnPoint);
bool CanTrainAt(const EntityController& factory, TagEnum kind);
EntityController* GetInstantFactory(TagEnum kind);  // the first with room, else the last that trains the kind
void InstantAddTroopToHomeBase(TagEnum kind);
bool WalkOffMap(EntityController& entity);  // false: there is no way out
void UpdateTroopDisplay(TagEnum kind, bool invalidateCache);

int32_t GetExpeditionBlessingLevel(TagEnum blessing);
int32_t GetTollBonus(const PlayerModel& player);

}  // namespace game::Util
