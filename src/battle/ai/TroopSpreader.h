#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// Spreads the troops that attack one target around it.
struct TroopSpreader {
    PENDING("battles: the places around a target");
    static void FreeTarget(EntityController&) {}
};

}  // namespace game
