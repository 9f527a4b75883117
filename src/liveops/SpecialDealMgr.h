#pragma once

#include "engine/Pending.h"

namespace game {

// Offers made to one player for a while.
struct SpecialDealMgr {
    PENDING("special deals");
    static void FixedUpdate() {}
    static void ResetDeal() {}
    static inline bool refreshSpecialDealsFlag = false;  // they are to be found anew
};

}  // namespace game
