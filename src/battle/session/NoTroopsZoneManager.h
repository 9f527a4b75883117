#pragma once

#include "engine/Pending.h"

namespace game {

// Where an attacker may not deploy.
struct NoTroopsZoneManager {
    PENDING("battles: the zone around buildings without deployment");
    static void Reset() {}
    static void Hide() {}
    static void RebuildMesh() {}
    static void Pulse() {}
};

}  // namespace game
