#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Promotions, and deals that go with a new age.
struct PromoConfig {
    PENDING("promotions");
    static bool IsBuildingInAgeUpDeal(TagEnum) { return false; }
    static bool CanBeginAgeUpDeal() { return false; }            // there is one, and it doesn't run yet
    static void BeginAgeUpDeal(const std::function<void()>&) {}  // shows it; the action runs when it is closed
    static void ShowAgeUpDeal() {}
    static std::string GetAgeUpDealTitle() { return {}; }
    static bool HasChargeUpSale() { return false; }  // one that adds crowns to packages by what was spent
    static std::string DisplayChargeUpAmountForCost(int32_t) { return {}; }
    static void IncrementAllChargeUpSales(int32_t) {}  // what was spent in real money, in cents
};

}  // namespace game
