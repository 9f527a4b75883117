#pragma once

#include "engine/Pending.h"

namespace game {

class EntityController;

// The city's roads.
struct RoadMgr {
    PENDING("roads");
    static void Reset() {}
    static EntityController* GetHelperEntity() { return nullptr; }
};

}  // namespace game
