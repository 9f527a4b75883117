#pragma once

#include <cstdint>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Promotions, and deals that go with a new age.
struct PromoConfig {
    PENDING("promotions");
    static bool IsBuildingInAgeUpDeal(TagEnum) { return false; }
    static void IncrementAllChargeUpSales(int32_t) {}  // what was spent in real money, in cents
};

}  // namespace game
