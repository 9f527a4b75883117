#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Pending.h"

namespace game {

// Offers made to one player for a while.
struct SpecialDealMgr {
    PENDING("special deals");
    static void FixedUpdate() {}
    static void ResetDeal() {}
    static void ResetWaitingForSync() {}
    static void HandlePurchaseSuccess(const std::string&) {}
    static int32_t GetNumPendingPurchaseObjects(TagEnum) { return 0; }  // bought, and not placed yet
    static inline bool refreshSpecialDealsFlag = false;                 // they are to be found anew
};

}  // namespace game
