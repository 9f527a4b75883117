#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "core/DateTime.h"
#include "liveops/offers/SaleItem.h"

namespace game {

// A treasure pass that the player owns: one shipment a day for some days. Missed ones lapse.
class DailyLoginBonusData {
  public:
    std::string id, passId, title, slotSprite;
    DateTime nextClaimTime = MIN_DATE_TIME;  // before 1970: none will come
    std::vector<SaleItem> dailyRewards;      // of each shipment
    int32_t numDaysLeft = 0;
    int32_t priority = 0;           // a lower one comes first
    std::vector<bool> claimedDays;  // of each day
    bool isFinished = false;        // nothing is left to claim, which the player may not have been told

    static DailyLoginBonusData LoadData(const JsonValue& record);
    void UpdateFromServer(const JsonValue& record);  // what it doesn't tell stays
    void UpdateClaimTimeFromServer(const JsonValue& record);

    bool HasClaimsRemaining() const;
    int64_t CountClaimedDays() const;
    int32_t GetCurrentDay() const;  // of the next shipment, from 0 on
};

}  // namespace game
