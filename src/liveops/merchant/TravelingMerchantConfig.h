#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/DateTime.h"
#include "liveops/offers/SaleItem.h"

namespace game {

class JsonValue;

// One of the merchant's trades: so much of one thing for so much of another.
struct TravelingMerchantSaleItem : SaleItem {
    static constexpr const char* ANY = "any";  // a requirement that every trade of the visit counts toward

    int32_t slotId = 0;  // names the trade within the visit
    TagEnum costKey{};   // watch_video: a video is the price
    int32_t costAmount = 0;
    int32_t numPurchased = 0, numAvailable = 0;                 // below 1: as often as the player wants
    bool highlight = false;                                     // chosen for this player
    std::vector<std::pair<std::string, int32_t>> requirements;  // trades that come first: "key!level", or ANY

    // Null, logged, for a record that makes no sense.
    static std::shared_ptr<TravelingMerchantSaleItem> GetFromServer(const JsonValue& record);

    bool IsVideoTrade() const { return costKey == TagEnum::watch_video; }
    bool HasTradesLeft() const { return numAvailable < 1 || numPurchased < numAvailable; }
    std::string GetDisplayNameWithAmount() const;  // "3 Wooden boxes"; of other goods the name alone
};

// A visit of the traveling merchant. Each sync brings it anew, so whoever acts later keeps the trade itself.
struct TravelingMerchantConfig {
    DateTime startDate = MIN_DATE_TIME, endDate = MIN_DATE_TIME;
    std::vector<std::shared_ptr<TravelingMerchantSaleItem>> saleItems;

    static std::shared_ptr<TravelingMerchantConfig> GetByServer(const JsonValue& record);

    std::shared_ptr<TravelingMerchantSaleItem> GetSaleItem(int32_t slotId) const;  // null: there is none
    int32_t GetTotalPurchased() const;
    double GetSecondsLeft() const;
    // How many more trades each requirement needs that isn't met; empty: the trade is open.
    std::vector<std::pair<std::string, int32_t>> GetMissing(const TravelingMerchantSaleItem& trade) const;
};

}  // namespace game
