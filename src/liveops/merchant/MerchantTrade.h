#pragma once

#include <cstdint>

namespace game {

// A trade with the merchant, from the tap to the server's answer: one at a time. It needs neither the window nor the
// visit, which a sync may replace meanwhile.
struct MerchantTrade {
    static void Begin(int32_t slotId);  // tells what is in the way, or offers what is missing, and asks the player
    static bool IsUnderWay();
};

}  // namespace game
