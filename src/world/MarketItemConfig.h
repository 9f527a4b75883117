#pragma once

#include <string>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// What the build market offers.
class MarketItemConfig {
  public:
    struct RampingCost {
        TagEnum resource{};
        int amount = 0;
        int originalAmount = 0;  // before a sale
    };
    PENDING("the items of the build market");
    static const MarketItemConfig* GetByName(TagEnum) { return nullptr; }
    static bool HasRampingCosts(TagEnum) { return false; }
    static RampingCost GetRampingCost(TagEnum, int) { return {}; }  // of the so-manieth of its kind, from 1
    static bool HasRampingBuildTimes(TagEnum) { return false; }
    static int GetRampingBuildTime(TagEnum, int) { return 0; }  // seconds
    static std::string GetCategory(TagEnum) { return {}; }      // empty for a kind that isn't sold
    std::string GetDisplayName() const { return {}; }
};

}  // namespace game
