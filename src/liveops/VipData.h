#pragma once

#include <cstdint>
#include <string>

#include "engine/Pending.h"

namespace game {

// The player's standing as a valued customer.
struct VipData {
    PENDING("the store for valued customers");
    static void Update() {}
    static int32_t GetLevel() { return 0; }
    static std::string GetCrownPurchaseVipTooltipText() { return {}; }  // the points that each package of crowns brings
    static bool HasNews() { return false; }  // its store has changed since the player last saw it
};

}  // namespace game
