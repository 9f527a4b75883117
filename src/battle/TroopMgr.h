#pragma once

#include <cstdint>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class PlayerModel;

// The player's army.
struct TroopMgr {
    PENDING("army: the troop manager");
    static void Init() {}
    static void Reset() {}
    static void CleanupWorldWarOffensiveCoalitionArmySpells(PlayerModel&) {}
    // How many are housed, and how many can be: of the units that count for a stat, or of mercenaries.
    static int32_t GetTotalTroopPopulation(TagEnum) { return 0; }
    static int32_t GetTroopCapacity(TagEnum) { return INT32_MAX; }
    static int32_t GetTotalMercenaryPopulation() { return 0; }
};

}  // namespace game
