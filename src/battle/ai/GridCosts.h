#pragma once

#include "battle/paths/FloodNode.h"
#include "config/tags/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// The cost of a step into a cell for each kind of unit, in multiples of GlobalVars::BASE_MOVE_COST. These are plain
// values, so a landmark can keep one after its unit is gone.
namespace GridCosts {

// A wall costs more the farther the target is, so that a long march goes round it, and less for each troop that
// attacks it already, so that troops share a breach.
struct Soldier {
    static Soldier Of(const EntityController& unit, float distanceToTarget);
    int32_t operator()(GridCostParameters step) const;
    int32_t GetWallOrGateCost(GridCostParameters step, TagEnum tag) const;

    float detour = 1;  // scales the price of walls
    bool isRanged = false, isLarge = false, sneaksThroughGates = false;
};

// Walls are cheap: it looks for them.
struct BatteringRam {
    int32_t operator()(GridCostParameters step) const;

    engine::Ref<EntityController> currentTarget;
};

// Gates are open to it.
struct Commando {
    int32_t operator()(GridCostParameters step) const;

    engine::Ref<EntityController> currentTarget;
};

int32_t Defender(GridCostParameters step);  // gates are open to it, too
int32_t SupplyWagon(GridCostParameters step);

}  // namespace GridCosts
}  // namespace game
