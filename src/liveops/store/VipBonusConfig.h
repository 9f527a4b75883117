#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// The stat bonuses of the VIP levels, and the player's progress.
struct VipBonusConfig {
    PENDING("the store for valued customers: its levels");
    static int32_t CurrentLevel() { return 0; }
    static float Progress() { return 0; }  // 0 to 1, on the way to the next level
    static std::string ProgressDisplay() { return "0/0"; }
    static float GetLevelBonus(TagEnum) { return 0; }  // percent at the present level
};

}  // namespace game
