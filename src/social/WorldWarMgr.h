#pragma once

#include "engine/Pending.h"

namespace game {

// War between alliances.
struct WorldWarMgr {
    PENDING("alliances: world war");
    static void Init() {}
    static void Reset() {}
    static bool IsAwayAtWar() { return false; }
    static void StartWorldWarHeartbeat() {}
    static void ServerLoadData() {}
    static void CreateAlliance() {}
    static void LeaveAlliance() {}
};

}  // namespace game
