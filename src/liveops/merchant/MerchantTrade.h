#pragma once

#include <cstdint>

namespace game {

// A trade with the merchant, from the tap to the server's answer: one at a time. It needs neither the window nor the
// visit, which a sync may replace meanwhile.
struct MerchantTrade {
    static void Begin(int32_t slotId);  // checks the trade, offers missing goods, and asks to confirm
    static bool IsUnderWay();
};

}  // namespace game
