#pragma once

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {
class EntityController;
}  // namespace game

// Trained troops as visible units in the home city.
namespace game::Util {

bool IsEventHangar(TagEnum building);  // shows its aircraft in its own picture, not as units

struct TroopArrival {
    bool joinsFormation = true;                    // the camp moves the unit to its place
    bool addToTroopCamp = true;                    // false: only shows the unit, without counting a new troop
    const EntityController* spawnPoint = nullptr;  // null: the barracks
};
// Returns the new unit; null for a full camp, a hangar, and kinds that never stand in a camp.
EntityController* AddTroopToSimulation(EntityController& barracks, TagEnum kind, const TroopArrival& arrival = {});
// Creates a visible unit beside the barracks, without checking the room or the kind. Null if the kind isn't a unit.
EntityController* CreateFigure(EntityController& barracks, TagEnum kind, engine::Vector3 place);
bool CanTrainAt(const EntityController& factory, TagEnum kind);
EntityController* GetInstantFactory(TagEnum kind);  // the first with room, else the last that trains the kind
void InstantAddTroopToHomeBase(TagEnum kind);
bool WalkOffMap(EntityController& entity);  // false: there is no way out
void UpdateTroopDisplay(TagEnum kind, bool invalidateCache);

}  // namespace game::Util
