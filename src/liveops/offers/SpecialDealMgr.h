#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

namespace game {

struct StorePurchase;

// Chooses the special deal that is on offer: at most one, which stays until it ends or no longer suits the player. Then
// the next one in the configuration's order follows. The server counts purchases, and gives what can be placed or
// spent; Main::EnsurePurchases hands out the rest once that count has come.
struct SpecialDealMgr {
    static constexpr int32_t NO_DEAL = -1;

    // The next step looks for a deal. Set whenever what deals require may have changed.
    static inline bool refreshSpecialDealsFlag = true;

    static bool HasSales();  // anything that the HUD's sale button would show
    static void FixedUpdate();
    static void RefreshSpecialDeals();
    static void ResetDeal();  // withdraws the deal without a cooldown
    static int32_t GetCurrentDealID();
    static bool HasMetSpecialDealRequirements(int32_t dealId);

    // While true, no deal is offered or sold, as the client's data may be outdated until the next sync.
    static bool IsWaitingForSync();
    static void SetWaitingForSync();
    static void ResetWaitingForSync();

    // Buildings that were bought with deals and haven't been delivered; one entry for each kind of a package.
    static void AddPendingPurchaseObject(TagEnum kind);
    static int32_t GetNumPendingPurchaseObjects(TagEnum kind);
    static void ClearPendingPurchaseObjects();

    static void HandlePurchaseSuccess(int32_t dealId, const StorePurchase& bought);
};

}  // namespace game
