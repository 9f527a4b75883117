#pragma once

#include <cstdint>

#include "engine/Pending.h"
#include "social/WorldWarDotData.h"

namespace game {

struct Clan2;

enum class WorldWarMap : uint8_t { TWENTY, FIFTY, HUNDRED, NONE };

// War between alliances.
struct WorldWarMgr {
    PENDING("alliances: world war");
    static void Init() {}
    static void Reset() {}
    static bool IsAwayAtWar() { return false; }
    static bool IsDebugMode() { return false; }  // its configuration makes the war a trial, without the server
    static const WorldWarDotData* GetDot(int32_t /*playerId*/) { return nullptr; }
    static const Clan2* GetGoodAlliance() { return nullptr; }  // the player's, once the war's data names it
    static const Clan2* GetBadAlliance() { return nullptr; }
    static WorldWarMap GetMap() { return WorldWarMap::NONE; }
    static void StartWorldWarHeartbeat() {}
    static void ServerLoadData() {}
    static void CreateAlliance() {}
    static void LeaveAlliance() {}
};

}  // namespace game
