#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

// Crowns that each new age brings to who has bought them once.
struct AdvancementRewardsConfig {
    PENDING("offers: rewards for each new age");
    static bool HasPurchasedAdvancementReward() { return false; }
    static bool HasActiveAdvancementRewardsSale() { return false; }
    static int32_t GetAgeUpBonus(int32_t) { return 0; }  // crowns that this age brings
    static void ShowSale() {}
};

}  // namespace game
