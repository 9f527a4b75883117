#pragma once

#include "engine/Pending.h"

namespace game {

// Tactics that are cast in battles.
struct SpellMgr {
    PENDING("battles: tactics and projectiles");
    static void Init() {}
    static void Reset() {}
    static void SelectMissileTargets() {}
    static void StopAllProjectiles() {}
};

}  // namespace game
