#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/DateTime.h"
#include "liveops/offers/SaleItem.h"

namespace game {

// A treasure pass on offer, as the server sends it. Once bought, the player owns a pass of the same id.
struct TreasurePassEventConfig {
    std::string id, title, slotSprite;
    std::string passId;  // of the package, for analytics
    std::string iapAndroid, iapIOS, storedToken;
    std::vector<SaleItem> initialRewards, dailyRewards;  // at once; of each shipment
    int32_t priority = 0;                                // a lower one comes first
    int32_t numDays = 0;
    int32_t purchaseCost = 0;  // US cents
    DateTime startDate = MIN_DATE_TIME, endDate = MIN_DATE_TIME;
    std::string dataHash;

    static TreasurePassEventConfig GetByServer(const JsonValue& record);
    int GetStoreId() const;        // -1: it can't be bought
    std::string GetToken() const;  // for the purchase; empty while the newer kind of purchase is off
};

}  // namespace game
