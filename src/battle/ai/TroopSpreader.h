#pragma once

#include "engine/Math.h"

namespace game {

class EntityController;

// Spreads the units that attack one target around it. Each request takes the target's next slot; slots lie
// alternately left and right of the line from the target to the unit, each a little further round.
struct TroopSpreader {
    // `range` from the target's edge. Draws one number from the battle stream.
    static engine::Vector2 RequestPosition(const EntityController& source, const EntityController& target,
                                           engine::Vector3 fromPosition, float range);
    // `range` from the target's centre.
    static engine::Vector2 RequestPositionAirHover(const EntityController& target, engine::Vector3 fromPosition,
                                                   float range);
    static void ReleasePosition(const EntityController& target);  // the next request gets the last slot again
    static void FreeTarget(const EntityController& target);
    static void Reset();  // before a new world
};

}  // namespace game
