/*
 * Converts gems at fixed rates: 5 gems give 5 oil, 500 gold or 500 food, and nothing of other
 * resources.
 */
#pragma once

#include <cstdint>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// What crowns buy.
struct BuyoutCalculator {
    PENDING("prices in crowns");
    static int32_t ConvertGemsToBaselineCostResources(TagEnum resource, int32_t gems) {
        if (resource == TagEnum::OIL) return gems;
        return resource == TagEnum::GOLD || resource == TagEnum::FOOD ? gems * 100 : 0;
    }
};

}  // namespace game
